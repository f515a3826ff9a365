#pragma once

#include <vector>

#include "engine/object/Event.h"
#include "engine/render/Camera.h"
#include "engine/render/Frustum.h"

namespace Qel {

// Tells its owner when spheres come into a camera's view or leave it, and when they cross given distances. It is an
// Object for an Own to hold, and looks once a frame, after the cameras have moved; also where nothing is drawn.
class CullingGroup : public Object {
 public:
  struct State {
    int band = 0;  // how many of the distances the sphere's nearest point has reached
    bool visible = false;

    bool operator==(const State&) const = default;
  };

  CullingGroup();

  // Returns its index. A new sphere is reported once, whatever its state.
  size_t Add(const Sphere& sphere);
  void Set(size_t index, const Sphere& sphere) { members.at(index).sphere = sphere; }
  // The last one takes its index.
  void RemoveBySwapBack(size_t index);
  size_t Count() const { return members.size(); }

  void Update();

  std::vector<float> distances;  // rising
  Ref<Camera> camera;            // empty: the main one. Without any, nothing is reported
  Ref<SceneObject> reference;    // distances count from here; empty: from the camera
  Event<size_t, State> stateChanged;

 private:
  struct Member {
    Sphere sphere;
    std::optional<State> reported;
  };

  std::vector<Member> members;
};

}  // namespace Qel
