#pragma once

#include "engine/animation/Animator.h"
#include "engine/object/Event.h"

namespace Qel {

class Actor;
class InOutEffect;
class MotionEffectAsset;
class Template;
struct MotionEffectSettings;

// Keeps effects on a character's bones, and shows each only during certain animations: a trail on a fist, the lines
// of a dash. It stands beside the Actor. The effects are made once, when the model is ready.
class MotionEffect : public Component {
 public:
  enum class VisibilityType { All, ManualOnly, NonManualOnly };
  enum class UniqueTag : uint8_t { None, DashLine };
  enum class CreationGroup : uint8_t { None, DashLine };

  // One effect of the asset on this character.
  struct EffectWrapper {
    bool IsDashEffect() const;

    const MotionEffectSettings* data = nullptr;
    Ref<SceneObject> EffectObject;  // empty until it is made
    Ref<SceneObject> BoneTransform;
    Ref<InOutEffect> inOutEffect;
    Event<> CustomUpdateEvent;  // each frame while it is active, after it has been placed
    bool isWanted = false;      // its group has been asked for, and it is still to be made
    bool isShown = false;
    std::vector<int32_t> AnimationTagHashes;
    std::vector<int32_t> AnimationHashes;
  };

  static constexpr float DashSpeedRatioThreshold = 0.4f;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void AfterAnimationStep() override;

  // Asks for the effects that belong to no group. Starting does that, too.
  void Initialize();
  // Asks for the effects of `group`, and creates them from these templates instead of the effect manager's. The first
  // template whose root has the effect's name is used; an effect without one is skipped.
  void Initialize(std::vector<AssetRef<Template>> effectTemplates, CreationGroup group);
  void CreateEffectsGroup(CreationGroup group);
  // Null if the asset has none. It is there before its effect is made, and lives as long as this component.
  EffectWrapper* GetUniqueEffect(UniqueTag tag);

  // Of layer 0; during a cross-fade, of the state that is being entered.
  int32_t GetStateHash() const { return State().shortNameHash; }
  int32_t GetStateTagHash() const { return State().tagHash; }
  float GetAnimationNormalizedTime() const { return State().normalizedTime; }
  bool IsName(int32_t hash) const { return GetStateHash() == hash; }
  bool IsTag(int32_t hash) const { return GetStateTagHash() == hash; }
  bool GetAnimatorEnabled() const { return animator && animator->IsEnabled(); }
  bool IsDamaging() const { return animator && animator->LayerWeight(2) > 0; }
  std::string GetCurrentClipName() const;

  // Against the last frame.
  int32_t GetPreStateHash() const { return preState.shortNameHash; }
  int32_t GetPreStateTagHash() const { return preState.tagHash; }
  bool IsChangeState() const { return animator && animator->IsInTransition() && !isPreInTransition; }
  bool TrigChangeState() const { return GetStateHash() != GetPreStateHash() || IsChangeState(); }
  bool TrigChangeStateTag() const { return GetStateTagHash() != GetPreStateTagHash(); }

  AssetRef<MotionEffectAsset> motionEffectAsset;

 private:
  // All that decides which effects show.
  struct Inputs {
    bool operator==(const Inputs&) const = default;

    int32_t tagHash = 0;
    int32_t stateHash = 0;
    Ref<const AnimationClip> clip;
    bool isFastEnough = false;
    bool isAnimatorEnabled = false;
  };

  void OnStart() override { Initialize(); }
  void OnDestroy() override;
  AnimatorStateInfo State() const;
  Task<> CreateWhenReady();
  void Create(EffectWrapper& effect);
  Ref<SceneObject> CreateFromTemplate(const MotionEffectSettings& data, Ref<SceneObject> parent) const;
  bool IsShown(const EffectWrapper& effect, const Inputs& inputs) const;
  void Show(EffectWrapper& effect);
  void Hide(EffectWrapper& effect);
  void Place(const EffectWrapper& effect) const;

  Ref<Animator> animator;
  Ref<Actor> actor;
  Ref<SceneObject> parentTransform;
  std::vector<std::unique_ptr<EffectWrapper>> effects;
  std::optional<std::vector<AssetRef<Template>>> templates;
  bool isInited = false;
  std::optional<Inputs> lastInputs;
  AnimatorStateInfo preState;
  bool isPreInTransition = false;
  std::vector<AnimatorClipInfo> animatorClipInfoBuffer;
};

// One effect of a MotionEffectAsset: when it shows, and how it sits on its bone.
struct MotionEffectSettings {
  void Fields(FieldVisitor& f);

  std::string EffectName;
  MotionEffect::UniqueTag UniqueTag = MotionEffect::UniqueTag::None;
  MotionEffect::CreationGroup CreationGroup = MotionEffect::CreationGroup::None;
  std::string BoneName;  // or "Camera", or "CanvasBattle"
  // It shows while the state has one of these tags or names, or plays one of these clips.
  std::vector<std::string> AnimationTagNames;
  std::vector<std::string> AnimationNames;
  std::vector<std::string> MotionNames;
  bool IsExclusive = false;       // it shows at all other times instead
  bool UpdateBackground = false;  // it keeps running while it is hidden
  MotionEffect::VisibilityType VisibilityType = MotionEffect::VisibilityType::All;
  bool DoNotUpdateTransform = false;
  Vec3 Position;
  bool FixPosition = false;  // the offset is in the character's axes, not the bone's
  bool NotUseRootRotationForPosition = false;
  Vec3 Rotation;
  bool FixRotation = false;  // it turns with the character, not with the bone
  bool NotUseRootRotationForRotation = false;
  Vec3 Scale{1, 1, 1};
  bool FixScale = false;
  bool UseEffectScale = false;
};

// The motion effects of one character.
class MotionEffectAsset : public Asset {
 public:
  using EffectSettings = MotionEffectSettings;
  void Fields(FieldVisitor& f);

  std::vector<EffectSettings> Effects;
};

}  // namespace Qel
