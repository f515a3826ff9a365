#pragma once

#include "battle/cockpit/IUIBattle.h"
#include "battle/hud/HudParts.h"
#include "core/StepOrder.h"
#include "engine/object/Event.h"
#include "engine/ui/layout/UiComponent.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class EventTrigger;
class FillableGraphic;
class Graphic;
class PlayerShared;
class UIBattleDeckCardItem;
class UIBattleVirtualPad;
struct PointerEvent;

// The player's cards, and the buttons of the gang action and the special skill. It decides at each touch whether a use
// is allowed, and raises events, which the cockpit turns into keys. The gang action's finger is handed to the pad.
// A press on any of them cancels a press on the others.
class UIBattleDeck final : public UiComponent, public IUIBattle {
 public:
  static constexpr int StepOrder = StepPlace::Hud;
  static constexpr int32_t NoSlot = -1;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void Setup(Ref<PlayerShared> player, Ref<UIBattleVirtualPad> pad);
  void Dispose() override;

  // Each part shows while it has no reason to hide.
  void SetEnable(bool enable, UI::DisableFlag reason);
  void SetEnableGAGS(bool enable, UI::DisableFlag reason);
  void SetEnableBullets(bool enable, UI::DisableFlag reason);
  // The cards are locked during a long touch on the pad (InputSettings' deckDisableLongTouchTime).
  void SetBulletDeckByTouch(bool isTouch) { isPadLongTouching = isTouch; }

  // Whether the delay after a card's use still locks all cards.
  bool IsDelay() const { return delayTime > 0; }
  int32_t LastUseSlotIndex() const { return lastUseSlotIndex; }

  Event<int32_t> onUseCard;
  // A press on a card or a button was accepted, so what the range indicator shows is out of date.
  Event<> onPressAccepted;
  // A card is held, and its range is to be drawn; NoSlot once that is over.
  Event<int32_t> onCardRangeChanged;
  Event<> onPointerDownGangSkill;
  Event<bool> onDragGangSkill;       // whether letting go there would use it
  Event<bool> onPointerUpGangSkill;  // whether it is used

 private:
  // The finger on one of the two buttons.
  struct ButtonPress {
    int pointerId = 0;
    bool isInside = true;
  };

  void OnCreate() override;
  void OnDisable() override { CancelPresses(); }
  void CancelPresses();
  void AcceptPress();
  // Whether the finger is still on the button, or near its press. It vibrates when that changes.
  bool Track(ButtonPress& press, const PointerEvent& event, const EventTrigger& button, float cancelDistance) const;

  void StepCards();
  void OnUseCard(int32_t slot);

  void StepGangAction();
  void OnPointerDownGangAction(const PointerEvent& event);
  void OnDragGangAction(const PointerEvent& event);
  void OnPointerUpGangAction(const PointerEvent& event);
  void CancelGangAction();

  void StepGangSkill();
  bool CanUseGangSkillNow() const;
  void OnPointerDownGangSkill(const PointerEvent& event);
  void OnDragGangSkill(const PointerEvent& event);
  void OnPointerUpGangSkill(const PointerEvent& event);
  void CancelGangSkill();

  Ref<SceneObject> rootBullets;
  std::vector<Ref<UIBattleDeckCardItem>> cardItems;
  std::vector<Ref<FillableGraphic>> imagesUnusableBulletProgress;

  Ref<EventTrigger> buttonGangAction;
  PictureSlot gangActionIcon;
  Ref<SceneObject> lockGangAction;
  Ref<FillableGraphic> imageStaminaGauge;
  Ref<FillableGraphic> imageStaminaGaugeAnimation;  // behind it: what a charging gang action will cost
  Ref<SceneObject> rootStaminaCostScale;            // turned to the cost
  float staminaAnimationDuration = 0.2f;
  Color colorDefaultStaminaGauge;
  Color colorFewStaminaGauge;

  Ref<EventTrigger> buttonGangSkill;
  PictureSlot faceIcon;
  Ref<FillableGraphic> imageGangSkillGauge;
  Ref<SceneObject> animGangSkillGaugeMax;
  Color colorGangSkillUnusable;  // of the face

  Ref<PlayerShared> targetPlayer;
  Ref<UIBattleVirtualPad> uiBattleVirtualPad;
  UI::DisableFlag disableFlagGAGS = UI::DisableFlag::None;
  UI::DisableFlag disableFlagBullets = UI::DisableFlag::None;
  bool isPadLongTouching = false;
  float delayTime = 0;  // seconds left
  int32_t lastUseSlotIndex = NoSlot;
  int32_t rangeSlotIndex = NoSlot;
  AnimationValue staminaAnimation;
  std::optional<ButtonPress> gangActionPress;
  std::optional<ButtonPress> gangSkillPress;
};

}  // namespace Qel
