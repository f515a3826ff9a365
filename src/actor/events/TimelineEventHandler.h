#pragma once

#include "actor/BoneDictionary.h"
#include "actor/events/EventPlacement.h"
#include "actor/events/EventReceivers.h"
#include "engine/object/Event.h"
#include "engine/scene/Component.h"
#include "render/fx/EffectOrder.h"

namespace Qel {

class Actor;
class CharacterVoicePlayer;
class IActorOwner;

// Carries out what the detector on its object fires: it makes effects, plays sounds and voices, scales bones, and
// raises the events that drive the player's weapons. The battle adds one of the subclasses in SideHandlers.h to each
// actor's object; the lobby uses this class.
class TimelineEventHandler : public Component,
                             public AiBattleHeroAnimationEventReceiver,
                             public AiBattleHeroCustomEventReceiver {
 public:
  // After the detectors, so that a bone is scaled in the frame of its event.
  static constexpr int StepOrder = 1;

  void AfterAnimationStep() override;
  void RegisterSelfToBattleHeroAnimation();

  // --- Bones ---

  // Without `forceRegister`, only an empty dictionary is filled.
  void RegisterBones(bool forceRegister);
  void UnregisterBones() { bones.Clear(); }
  // The first of this name that still exists; empty if there is none.
  Ref<SceneObject> TryGetBoneByName(std::string_view name) const { return bones.Find(name); }

  // --- Placement and effects ---

  // Relative to the bone that the event names, or to the given one.
  EventPlacement GetEventWorldPosition(const HeroPosEvent& event) const;
  EventPlacement GetEventWorldPosition(Ref<SceneObject> bone, const HeroPosEvent& event) const;
  // The event's own effect, or another in its place. Empty if none was made.
  Ref<SceneObject> CreateEffect(const HeroAttackEvent& event) { return CreateEffect(event, event.name); }
  Ref<SceneObject> CreateEffect(const HeroAttackEvent& event, std::string_view assetName);
  // The suffixes of the effect variants that the owner's status effects ask for, or else one empty suffix. The list is
  // valid until the next call.
  std::span<const std::string> FxSuffixes();
  // The same, if the event's effect has such variants.
  std::span<const std::string> FxSuffixes(const TimelineEvent& event);

  // --- What the detector sends ---

  void SendSkill(const HeroAttackEvent& event) override { onSkill(event); }
  void SendSpecialSkill(int index, float atkRate, int attr) override { onSpecialSkill(index, atkRate, attr); }
  void SendCancelable(int cancelAttr) override { onCancelable(cancelAttr); }
  void SendAttack(float atkRate, int attr) { onAttack(atkRate, attr); }
  void SendCustom(std::string_view command, std::span<const std::string> strs, std::span<const int> nums,
                  std::span<const float> values) override {
    onCustomEvent(command, strs, nums, values);
  }
  void SendColor(const Color& color, float duration, bool isReset) override;
  Ref<SceneObject> SendEffect(Ref<SceneObject> base, std::string_view baseName, const HeroPosEvent& event) override;
  virtual void SendSE(std::string_view name);
  void SendSE(Ref<SceneObject> bone, const HeroSoundEvent& event) override;
  void SendVoice(Ref<SceneObject> bone, const HeroSoundEvent& event) override;
  // The bones of this name keep the scale from now on, whatever the clips say.
  void SendBoneScale(std::string_view boneName, const Vec3& scale) override;
  // Scales the bones once. Returns the scale that the last of them had; nothing if there is none.
  std::optional<Vec3> SendBoneScaleContinue(std::string_view boneName, const Vec3& scale);
  void SendAnimatorStateChanged(int32_t prevStateHash, int32_t nextStateHash, int layer) override;

  Event<float, int> onAttack;  // power rate and attributes; no motion event raises it
  Event<const HeroAttackEvent&> onSkill;
  Event<int, float, int> onSpecialSkill;  // index, power rate and attributes
  Event<int> onCancelable;
  Event<std::string_view, std::span<const std::string>, std::span<const int>, std::span<const float>> onCustomEvent;

  Ref<CharacterVoicePlayer> voicePlayer;  // on clients

 protected:
  // A looping sound, which ends with the state that has started it.
  struct LoopSeOutro {
    std::string filePath;
    std::string outroFilePath;
    int32_t stateHash = 0;
    int layer = 0;
    int slotIndex = -1;
  };

  void OnCreate() override;
  void OnStart() override;
  void OnDisable() override;
  // Empty outside a battle.
  virtual Ref<IActorOwner> Owner() const;
  virtual bool HasVoice() const { return true; }
  virtual Ref<SceneObject> CreateEffect(const EffectOrder& order);
  Ref<SceneObject> CreateEffect(Ref<SceneObject> base, std::string_view baseName, const HeroPosEvent& event,
                                std::string_view assetName);
  // The event is only for the player with the cockpit, and the owner is another.
  bool IsMuted(const TimelineEvent& event) const;

  std::vector<LoopSeOutro> loopSeOutroList;

 private:
  Ref<SceneObject> BoneOf(const HeroPosEvent& event) const;
  std::string_view FootstepFile(int variant) const;

  Ref<Actor> actor;
  BoneDictionary bones;
  TextMap<Vec3> boneScales;
  std::vector<std::string> fxAdditionalNames;
};

}  // namespace Qel
