/*
 * Scales chosen bones of a model to suit the animation that is playing. The asset gives each bone
 * an ordered list of rules, whose names are hashed once after reading; Initialize finds the
 * animator and the bones, and UpdateBonesTransform then applies the rules to the current state.
 * `bones[i]` belongs to `boneScales[i]`, so the asset's list must keep its size and order after
 * Initialize.
 */
#include "actor/BoneScale.h"

#include "actor/ActorHelpers.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<BoneScale> registered;
const RegisteredSettings<BoneScaleAsset> registeredAsset;

}  // namespace

void BoneScaleAsset::AnimScale::Fields(FieldVisitor& f) {
  f("scale", scale);
  f("animationNames", animationNames);
  f("animationTagNames", animationTagNames);
  f("motionNames", motionNames);
}

void BoneScaleAsset::AnimScale::AfterRead() {
  runtimeAnimationHashes = HashesOf(animationNames);
  runtimeAnimationTagHashes = HashesOf(animationTagNames);
}

// One hit in any of the three lists is enough; a rule whose lists are all empty never matches.
bool BoneScaleAsset::AnimScale::Matches(const AnimatorStateInfo& state, const AnimationClip* clip) const {
  return std::ranges::count(runtimeAnimationHashes, state.shortNameHash) > 0 ||
         std::ranges::count(runtimeAnimationTagHashes, state.tagHash) > 0 ||
         (clip && !clip->name.empty() && std::ranges::count(motionNames, clip->name) > 0);
}

void BoneScaleAsset::BoneScaleSettings::Fields(FieldVisitor& f) {
  f("boneName", boneName);
  f("animScale", animScale);
}

void BoneScaleAsset::Fields(FieldVisitor& f) { f("boneScales", boneScales); }

void BoneScale::Fields(FieldVisitor& f) { f("boneScaleAsset", boneScaleAsset); }

void BoneScale::Initialize() {
  if (animator || !boneScaleAsset) return;
  animator = object->Get<Animator>();
  bones.clear();
  for (const auto& [boneName, rules] : boneScaleAsset->boneScales) {
    // Added whatever the search gives, to keep the indexes in step with `boneScales`; a null entry
    // is passed over when scaling.
    bones.push_back(object->FindDeepChild(boneName));
    for (const BoneScaleAsset::AnimScale& rule : rules) hasMotionNameConditionCache |= !rule.motionNames.empty();
  }
  UpdateBonesTransform();
}

void BoneScale::UpdateBonesTransform() {
  if (!animator) return;
  const AnimatorStateInfo state = animator->CurrentState();
  const AnimationClip* clip =
      hasMotionNameConditionCache ? AnimatorExtension::GetMostWeightedClip(*animator, animatorClipInfoBuffer) : nullptr;
  for (size_t i = 0; i < bones.size(); ++i) {
    const std::vector<BoneScaleAsset::AnimScale>& rules = boneScaleAsset->boneScales[i].animScale;
    // The first matching rule wins, so order matters; without a match the bone keeps its present
    // scale.
    const auto rule = std::ranges::find_if(rules, [&](const auto& each) { return each.Matches(state, clip); });
    if (bones[i] && rule != rules.end()) bones[i]->SetLocalScale(rule->scale);
  }
}

}  // namespace Qel
