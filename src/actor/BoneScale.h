#pragma once

#include "engine/animation/Animator.h"

namespace Qel {

// The scales that bones have during certain motions.
struct BoneScaleAsset : Asset {
  // Applies while layer 0 plays one of these states, tags or clips.
  struct AnimScale {
    void Fields(FieldVisitor& f);
    void AfterRead();
    bool Matches(const AnimatorStateInfo& state, const AnimationClip* clip) const;

    Vec3 scale{1, 1, 1};
    std::vector<std::string> animationNames;
    std::vector<std::string> animationTagNames;
    std::vector<std::string> motionNames;

    std::vector<int32_t> runtimeAnimationHashes;
    std::vector<int32_t> runtimeAnimationTagHashes;
  };
  struct BoneScaleSettings {
    void Fields(FieldVisitor& f);

    std::string boneName;
    std::vector<AnimScale> animScale;  // the first that matches counts
  };

  void Fields(FieldVisitor& f);

  std::vector<BoneScaleSettings> boneScales;
};

// Scales a character's bones after the animation, by the rules of its asset. A bone that no rule matches is left alone.
// During a cross-fade, the state that is being left counts.
class BoneScale : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void AfterAnimationStep() override { UpdateBonesTransform(); }
  // Looks the bones up, once the parts are combined. A second call does nothing.
  void Initialize();

  AssetRef<BoneScaleAsset> boneScaleAsset;

 private:
  void UpdateBonesTransform();

  Ref<Animator> animator;               // empty before Initialize
  std::vector<Ref<SceneObject>> bones;  // by the asset's entries
  bool hasMotionNameConditionCache = false;
  std::vector<AnimatorClipInfo> animatorClipInfoBuffer;
};

}  // namespace Qel
