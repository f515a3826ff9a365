#pragma once

#include "engine/animation/Animator.h"
#include "render/fx/FxBone.h"

namespace Qel {

class Actor;

// Holds effects at half an actor's height while its parts are being combined, and then moves them to their bones.
class DummyHipBone : public Component {
 public:
  void Setup(Ref<Actor> owner) { actor = owner; }
  void AddFxToBone(SceneObject& fx, const std::string& boneName, Game::FxBone::AttachType attachType);
  void FrameStep() override;

 private:
  struct RealBoneInfo {
    Ref<SceneObject> fx;
    std::string boneName;
    Game::FxBone::AttachType attachType;
  };

  Ref<Actor> actor;
  std::vector<RealBoneInfo> realFxBoneSet;
};

// Starts an animation at a random time and speed, so that copies of one object don't move in step.
class RandomizeAnimation : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Animator> animator;  // the one on its own object, if empty
  float randomStartRange = 0;
  float randomSpeedMin = 0;
  float randomSpeedMax = 1;

 private:
  void OnStart() override;
};

namespace AnimatorExtension {

// The first of the heaviest; null if there is none.
const AnimationClip* GetMostWeightedClip(std::span<const AnimatorClipInfo> clips);
// Of the current state of layer 0.
const AnimationClip* GetMostWeightedClip(Animator& animator, std::vector<AnimatorClipInfo>& buffer);
std::string GetMostWeightedClipName(Animator& animator);
// During a cross-fade the state that is being entered, else the current one.
AnimatorStateInfo EnteredState(Animator& animator, size_t layer = 0);
// How far that state has played. It grows past the length of a loop.
float SecondsInState(Animator& animator, size_t layer = 0);

}  // namespace AnimatorExtension

// Returns the animator hashes of these names. Empty names are skipped.
std::vector<int32_t> HashesOf(const std::vector<std::string>& names);

}  // namespace Qel
