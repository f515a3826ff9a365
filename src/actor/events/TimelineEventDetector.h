#pragma once

#include "actor/BoneDictionary.h"
#include "actor/events/EventReceivers.h"
#include "engine/animation/Animator.h"

namespace Qel {

class Actor;
class TimelineEventWeaponController;

// Watches the animator on its object after each frame's animation, and fires the events of its asset whose time has
// passed: once for each pass of a clip, at any frame rate, across loops, state changes and cross-fades. It runs on the
// server, where the events make the hits, and on the client.
class TimelineEventDetector : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void AfterAnimationStep() override;

  void SetEventReceiver(Ref<AiBattleHeroAnimationEventReceiver> receiver) { eventReceiver = receiver; }
  void SetFacialReceiver(Ref<AiBattleHeroFacialEventReceiver> receiver) { facialReceiver = receiver; }
  void SetCustomReceiver(Ref<AiBattleHeroCustomEventReceiver> receiver) { customReceiver = receiver; }
  void AddWeaponController(Ref<TimelineEventWeaponController> controller) { weaponControllers.push_back(controller); }
  void ResetWeaponControllers() { weaponControllers.clear(); }

  // Events fire from the first registration on. Without `forceRegister`, only an empty dictionary is filled.
  void RegisterBones(bool forceRegister);
  void UnregisterBones() { bones.Clear(); }
  // Also knows "Camera" and "CanvasBattle".
  Ref<SceneObject> FindTransform(std::string_view name) const;
  Ref<SceneObject> FindTransformOrDefaultHead(std::string_view name) const;

  // Takes the place of "{variation}" in the names of effects, as two digits.
  void SetHeroVariation(int variation) { heroVariation = variation; }
  int HeroVariation() const { return heroVariation; }
  std::string GetCurrentClipName() const;
  // Seconds into the state of layer 0.
  float CurrentAnimationTime() const;
  bool IsReady() const { return isBoneReady; }
  Ref<Animator> AnimatorLink() const { return animator; }

  AssetRef<TimelineEventAsset> timelineEventAsset;

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnDisable() override { wasDisabled = true; }

  Ref<Animator> animator;

 private:
  // How far the events of a state have fired.
  struct Progress {
    int32_t stateHash = 0;
    uint32_t entry = 0;
    std::optional<float> time;  // normalised; empty before its first frame
  };
  // One layer at the end of the last frame.
  struct LayerMemory {
    Progress current;
    Progress next;
    bool wasInterrupted = false;  // its transition came from any state
    AnimatorStateInfo info;
    Ref<const AnimationClip> clip;
  };
  // A stretch of a state's normalised time: after `from`, up to and with `to`. Without `from` it includes the start.
  struct Window {
    std::optional<float> from;
    float to = 0;
  };

  void UpdateLayer(size_t layer, float deltaTime);
  void ChangeState(size_t layer, const AnimatorStateInfo& current, float deltaTime);
  void FollowTransition(size_t layer, const AnimatorStateInfo& current);
  void FireWindow(const AnimatorStateInfo& state, const AnimationClip& clip, const Window& window, size_t layer);
  void Fire(const TimelineEvent& event, const AnimatorStateInfo& state, size_t layer);
  void FireEffect(const HeroPosEvent& event);
  void FireFacial(const HeroFacialEvent& event);
  void FireCommand(const HeroParamEvent& event);

  Ref<AiBattleHeroAnimationEventReceiver> eventReceiver;
  Ref<AiBattleHeroFacialEventReceiver> facialReceiver;
  Ref<AiBattleHeroCustomEventReceiver> customReceiver;
  std::vector<Ref<TimelineEventWeaponController>> weaponControllers;
  BoneDictionary bones;
  bool isBoneReady = false;
  bool wasDisabled = false;
  int heroVariation = -1;
  std::vector<LayerMemory> layers;
  std::vector<AnimatorClipInfo> clipsBuffer;
  // The copies that receivers get. They keep their memory from one event to the next.
  HeroPosEvent effectCopy;
  HeroSoundEvent soundCopy;
};

enum class WeaponEventType { None, PlayTimeline, Stop };

// Plays a weapon model's own animator when the character's events say so, and fires the events of the weapon's clips.
class TimelineEventWeaponController : public TimelineEventDetector {
 public:
  void SetAnimator(WeaponEventType type, int32_t stateHash);
  void StopAnimation();

 private:
  void OnCreate() override;
};

}  // namespace Qel
