#pragma once

#include "core/game/Character.h"
#include "engine/scene/Component.h"
#include "home/stage/HomeGangSettings.h"
#include "proto/Forward.h"

namespace Qel {

class ActorPlayer;
class Camera;

// How a model stands in its picture.
struct ModelPose {
  bool operator==(const ModelPose&) const = default;

  Vec2 position;        // to the right and up, in metres
  float rotationY = 0;  // in degrees
  float scale = 1;
  int poseId = 0;  // 1 to 6: this still of the poster's motion. 0: the model moves
};

// The live picture of a gang within a screen: a component beside a RawImage, which it fills. The model stands out of
// sight, with a camera of its own.
class ModelView final : public Component {
 public:
  // Ends when the gang is to be seen. The newest call wins. Returns whether this call has replaced the model.
  Task<bool> Show(const ::common::Character& character);
  // Counts for the present gang, and for those that follow.
  void SetPose(const ModelPose& newPose);
  const ModelPose& Pose() const { return pose; }
  void SetCamera(const HomeGangSettings::MenuCamera& settings);
  // Null while there is none to see.
  Ref<ActorPlayer> Actor() const { return actor; }

  void LateStep() override;

 private:
  void OnCreate() override;
  void OnDestroy() override;
  Task<bool> Replace(Game::Character character);
  void ApplyPose();
  // The picture has as many pixels as the image on the screen.
  void FitTarget() const;

  Ref<SceneObject> stage;
  Ref<Camera> camera;
  Ref<ActorPlayer> actor;
  int showCount = 0;
  ModelPose pose;
  int framesToDraw = 0;
};

}  // namespace Qel
