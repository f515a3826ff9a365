#pragma once

#include <string>
#include <vector>

#include "engine/animation/AnimationClip.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class IAnimatedFields;

// The one thing in a scene that a track writes: a part of an object's pose, a switch, or a stored field. It does
// nothing once that has gone.
class AnimatedProperty {
 public:
  // Throws std::runtime_error if `object` has no such property, or the track's values don't fit it.
  AnimatedProperty(SceneObject& object, const AnimationClip::Track& track);

  bool IsRotation() const { return kind == Kind::Rotation; }
  bool IsSwitched() const { return isSwitched; }
  std::string Describe() const { return (object ? object->Path() : std::string()) + ":" + name; }

  // For a property that is blended.
  Vec4 Read() const;
  void Write(const Vec4& value) const;

  // For one that is switched. `findAsset` tells what an "@path" means.
  Json ReadSwitched() const;
  void WriteSwitched(const Json& value, const FieldReader::AssetFinder& findAsset) const;

 private:
  enum class Kind { Position, Rotation, Scale, Active, Enabled, Field };

  void BindPose(std::string_view property);
  void BindField(std::string_view property);
  FieldPlace Place() const;
  Vec4 ReadWhole() const;
  void WriteField(const Vec4& value) const;
  void WriteThroughJson(FieldPlace place, const Json& value, const FieldReader::AssetFinder& findAsset) const;

  Ref<SceneObject> object;
  Kind kind = Kind::Field;
  int lane = -1;  // 0 ... 3 where only this part of a vector or a colour is meant
  int laneCount;
  bool isSwitched;

  std::string name;
  Ref<Component> component;
  IAnimatedFields* watcher = nullptr;  // the component's
  FieldPlace outermost;
  std::vector<std::string> members;  // the way in from there. It is walked anew each time, as lists move
};

}  // namespace Qel
