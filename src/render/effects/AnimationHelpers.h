#pragma once

#include <string>

#include "engine/scene/Component.h"

// Small components that drive a timeline or an animator of an effect.
namespace Qel {

class Animator;

// Starts the timeline on its object at the time of the oldest running timeline that has the same key.
class PlayableDirectorSync : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  std::string key;

 private:
  void OnEnable() override { isSynced = false; }
  void FrameStep() override;

  bool isSynced = false;
};

// Applies an animator's pose in the frame in which its object is switched on.
class UpdateAnimatorOnEnable : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Animator> animator;

 private:
  void OnEnable() override;
};

}  // namespace Qel
