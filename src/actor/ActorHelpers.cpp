/*
 * Hangs effects on an actor's bones, varies how animations start, and reads clips and times from
 * an animator. AddFxToBone only queues an effect and enables the component; FrameStep works
 * through the queue once the actor's parts are combined and then disables the component again. The
 * animator functions share one rule, set by EnteredState: during a transition the state being
 * entered is the one that counts.
 */
#include "actor/ActorHelpers.h"

#include "actor/Actor.h"
#include "engine/base/Random.h"
#include "engine/rig/FollowTransform.h"

namespace Qel {
namespace {

const Registered<DummyHipBone, RandomizeAnimation> registered;

}  // namespace

void DummyHipBone::AddFxToBone(SceneObject& fx, const std::string& boneName, Game::FxBone::AttachType attachType) {
  // An effect that is already waiting keeps its first bone and attach type.
  if (std::ranges::find(realFxBoneSet, Ref(&fx), &RealBoneInfo::fx) != realFxBoneSet.end()) return;
  realFxBoneSet.push_back({&fx, boneName, attachType});
  SetEnabled(true);
}

void DummyHipBone::FrameStep() {
  if (actor && !actor->isPartsCombined) return;
  // The whole queue is taken at once: an entry whose bone is missing or whose effect is gone or
  // inactive is dropped, not tried again.
  for (const auto& [fx, boneName, attachType] : std::exchange(realFxBoneSet, {})) {
    const Ref<SceneObject> bone = actor ? actor->GetBoneByName(boneName) : nullptr;
    if (!bone || !fx || !fx->IsActive()) continue;
    const Ref<FollowTransformAfterIK> follower = fx->Get<FollowTransformAfterIK>();
    // An effect with a follower keeps its own parent and only gets a target, unless Hierarchy asks
    // for real parenting.
    if (follower && attachType != Game::FxBone::AttachType::Hierarchy) {
      follower->target = bone;
    } else {
      fx->SetParent(bone, Keep::WorldPose);
    }
  }
  SetEnabled(false);
}

void RandomizeAnimation::Fields(FieldVisitor& f) {
  f("animator", animator);
  f("randomStartRange", randomStartRange);
  f("randomSpeedMin", randomSpeedMin);
  f("randomSpeedMax", randomSpeedMax);
}

void RandomizeAnimation::OnStart() {
  if (!animator) animator = object->Get<Animator>();
  if (!animator) return;
  // It only changes the picture, so it leaves the game's generator alone.
  Random random(Identity().slot);
  animator->Play("", 0, random.Range(0.0f, randomStartRange));
  animator->speed = random.Range(randomSpeedMin, randomSpeedMax);
}

namespace AnimatorExtension {

const AnimationClip* GetMostWeightedClip(std::span<const AnimatorClipInfo> clips) {
  // Of equal weights the first clip wins, and an empty list gives null.
  const auto heaviest = std::ranges::max_element(clips, {}, &AnimatorClipInfo::weight);
  return heaviest == clips.end() ? nullptr : heaviest->clip;
}

const AnimationClip* GetMostWeightedClip(Animator& animator, std::vector<AnimatorClipInfo>& buffer) {
  animator.CurrentClips(0, buffer);
  return GetMostWeightedClip(buffer);
}

std::string GetMostWeightedClipName(Animator& animator) {
  std::vector<AnimatorClipInfo> buffer;
  const AnimationClip* clip = GetMostWeightedClip(animator, buffer);
  return clip ? clip->name : std::string();
}

AnimatorStateInfo EnteredState(Animator& animator, size_t layer) {
  return animator.IsInTransition(layer) ? animator.NextState(layer) : animator.CurrentState(layer);
}

float SecondsInState(Animator& animator, size_t layer) {
  const AnimatorStateInfo state = EnteredState(animator, layer);
  // Finished loops count too: a normalized time of 1.5 in a state of 2 seconds gives 3.
  if (std::isfinite(state.length)) return state.normalizedTime * state.length;
  // At speed 0 a state lasts for ever, but its clip doesn't.
  std::vector<AnimatorClipInfo> clips;
  // The clips must come from the same state that EnteredState chose, hence the same test.
  animator.IsInTransition(layer) ? animator.NextClips(layer, clips) : animator.CurrentClips(layer, clips);
  return clips.empty() ? 0 : state.normalizedTime * clips.front().clip->length;
}

}  // namespace AnimatorExtension

std::vector<int32_t> HashesOf(const std::vector<std::string>& names) {
  std::vector<int32_t> hashes;
  for (const std::string& name : names) {
    // Empty names are skipped, so the result can be shorter than the input and their indices need
    // not match.
    if (!name.empty()) hashes.push_back(NameHash(name));
  }
  return hashes;
}

}  // namespace Qel
