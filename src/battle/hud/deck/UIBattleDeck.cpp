/*
 * Turns presses on the cards, the gang action and the gang skill into calls on the virtual pad and
 * into callbacks, and draws what the player can use right now. Setup binds a player, and FrameStep
 * then refreshes the three parts from that player's state. Each of the two buttons keeps a
 * ButtonPress that belongs to the finger that began it, and an accepted press first cancels the
 * others through AcceptPress. The gang action is played through the pad, while the gang skill and
 * the cards report to callbacks.
 */
#include "battle/hud/deck/UIBattleDeck.h"

#include "battle/hud/deck/UIBattleDeckCardItem.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "core/game/CharacterRecord.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "shell/settings/InputSettings.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<UIBattleDeck> registered;

}  // namespace

void UIBattleDeck::Fields(FieldVisitor& f) {
  f("rootBullets", rootBullets);
  f("cardItems", cardItems);
  f("imagesUnusableBulletProgress", imagesUnusableBulletProgress);
  f("buttonGangAction", buttonGangAction);
  f("imageGangAction", gangActionIcon.image);
  f("lockGangAction", lockGangAction);
  f("imageStaminaGauge", imageStaminaGauge);
  f("imageStaminaGaugeAnimation", imageStaminaGaugeAnimation);
  f("rootStaminaCostScale", rootStaminaCostScale);
  f("staminaAnimationDuration", staminaAnimationDuration);
  f("colorDefaultStaminaGauge", colorDefaultStaminaGauge);
  f("colorFewStaminaGauge", colorFewStaminaGauge);
  f("buttonGangSkill", buttonGangSkill);
  f("imageGangSkill", faceIcon.image);
  f("imageGangSkillGauge", imageGangSkillGauge);
  f("animGangSkillGaugeMax", animGangSkillGaugeMax);
  f("colorGangSkillUnusable", colorGangSkillUnusable);
}

void UIBattleDeck::OnCreate() {
  buttonGangAction->onPointerDown.Add(this, &UIBattleDeck::OnPointerDownGangAction);
  buttonGangAction->onDrag.Add(this, &UIBattleDeck::OnDragGangAction);
  buttonGangAction->onPointerUp.Add(this, &UIBattleDeck::OnPointerUpGangAction);
  buttonGangSkill->onPointerDown.Add(this, &UIBattleDeck::OnPointerDownGangSkill);
  buttonGangSkill->onDrag.Add(this, &UIBattleDeck::OnDragGangSkill);
  buttonGangSkill->onPointerUp.Add(this, &UIBattleDeck::OnPointerUpGangSkill);
  for (int32_t slot = 0; slot < std::ssize(cardItems); ++slot) {
    cardItems[slot]->onPointerDown.Add(this, &UIBattleDeck::AcceptPress);
    // The slot is captured by value, so each handler keeps its own index after the loop has moved
    // on.
    cardItems[slot]->onUseRequested.Add(this, [this, slot] { OnUseCard(slot); });
  }
}

void UIBattleDeck::Setup(Ref<PlayerShared> player, Ref<UIBattleVirtualPad> pad) {
  // Comes before the new player and pad are stored, so that a press still held is cancelled on the
  // old pad.
  Dispose();
  targetPlayer = player;
  uiBattleVirtualPad = pad;
  staminaAnimation.StartAt(0);
  for (int32_t slot = 0; slot < std::ssize(cardItems); ++slot) cardItems[slot]->Setup(player->GetCard(slot));

  const auto& gang = player->userData.characterCustomData;
  if (const Game::CharacterRecord* record = gang ? gang->Record() : nullptr) {
    gangActionIcon.Load(record->GangActionIconImagePath());
    faceIcon.Load(gang->FaceIconImagePath());
  }
}

void UIBattleDeck::Dispose() {
  // Runs while targetPlayer is still set, so the callbacks for the cancelled presses come before
  // the player is gone.
  CancelPresses();
  for (const Ref<UIBattleDeckCardItem>& item : cardItems) item->Setup(nullptr);
  targetPlayer = nullptr;
}

void UIBattleDeck::SetEnable(bool enable, UI::DisableFlag reason) {
  SetEnableGAGS(enable, reason);
  SetEnableBullets(enable, reason);
}

// A finger on a button that is hidden gets its release at once, as a cancelled one.
void UIBattleDeck::SetEnableGAGS(bool enable, UI::DisableFlag reason) {
  const bool isShown = Allow(disableFlagGAGS, enable, reason);
  buttonGangAction->object->SetActive(isShown);
  buttonGangSkill->object->SetActive(isShown);
}

void UIBattleDeck::SetEnableBullets(bool enable, UI::DisableFlag reason) {
  rootBullets->SetActive(Allow(disableFlagBullets, enable, reason));
}

void UIBattleDeck::CancelPresses() {
  CancelGangAction();
  CancelGangSkill();
  for (const Ref<UIBattleDeckCardItem>& item : cardItems) {
    if (item) item->CancelPress();
  }
  // The index is cleared before the callback, and the callback runs only if a range was shown.
  if (std::exchange(rangeSlotIndex, NoSlot) != NoSlot) onCardRangeChanged(NoSlot);
}

void UIBattleDeck::AcceptPress() {
  CancelGangAction();
  CancelGangSkill();
  for (const Ref<UIBattleDeckCardItem>& item : cardItems) item->CancelPress();
  if (std::exchange(rangeSlotIndex, NoSlot) != NoSlot) onCardRangeChanged(NoSlot);
  onPressAccepted();
}

bool UIBattleDeck::Track(ButtonPress& press, const PointerEvent& event, const EventTrigger& button,
                         float cancelDistance) const {
  // Both points are taken into the deck's local space, so cancelDistance counts in its units and
  // not in screen pixels.
  const float distance = glm::distance(Rectangle().ScreenToLocal(event.position).value_or(Vec2()),
                                       Rectangle().ScreenToLocal(event.pressPosition).value_or(Vec2()));
  // With a cancelDistance of 100, a finger 80 away from where it went down still counts as inside,
  // even off the button.
  const bool isInside = event.hovered == button.object || distance < cancelDistance;
  // Vibrates only when the finger crosses the border, in either direction, and not on each drag
  // event.
  if (std::exchange(press.isInside, isInside) != isInside)
    UIManager::I()->PlayVibration(UIManager::VibrationKind::VeryShort);
  return isInside;
}

void UIBattleDeck::FrameStep() {
  // The steps below use the player without a check of their own, and rely on this one.
  if (!targetPlayer || !targetPlayer->battle->rule) return;
  StepCards();
  StepGangAction();
  StepGangSkill();
}

// --- The cards ---

void UIBattleDeck::StepCards() {
  delayTime = std::max(delayTime - Time::Delta(), 0.0f);
  // Measured against the longest delay of all, so the cover shrinks at the same speed for each
  // card: a delay of 1 second, where the longest is 4, starts at 0.25.
  const float delayRate = IsDelay() ? delayTime / std::ranges::max(BattleParams().card.delayTimes) : 0;
  for (const Ref<FillableGraphic>& progress : imagesUnusableBulletProgress) progress->SetFillAmount(delayRate);

  const bool isLocked = IsDelay() || isPadLongTouching || gangActionPress || !targetPlayer->CanUseBullet();
  int32_t heldSlot = NoSlot;
  for (int32_t slot = 0; slot < std::ssize(cardItems); ++slot) {
    cardItems[slot]->SetLocked(isLocked);
    // If more than one card were held long enough, the last slot would win.
    if (cardItems[slot]->IsHeldFor(InputSettings::Current().virtualPad.cardEffectDrawLongTouchTime)) heldSlot = slot;
  }
  if (std::exchange(rangeSlotIndex, heldSlot) != heldSlot) onCardRangeChanged(heldSlot);
}

void UIBattleDeck::OnUseCard(int32_t slot) {
  // OnUse is asked last, so a card isn't touched when the player or the rule refuses. If it
  // refuses too, no delay begins.
  if (!targetPlayer->CanUseCard() || !targetPlayer->battle->rule->CanUseCard() || !cardItems[slot]->OnUse()) return;
  lastUseSlotIndex = slot;
  delayTime = BulletDataExt::DelayTime(*cardItems[slot]->GetCard()->data, BattleParams().card.delayTimes);
  // Called last, so that listeners already find the new slot and delay in place.
  onUseCard(slot);
}

// --- The gang action ---

void UIBattleDeck::StepGangAction() {
  const PlayerStatus& status = targetPlayer->status;
  // At least 1, as the rates below divide by it.
  const float maxStamina = float(std::max(status.maxStamina.Value(), 1));
  const float rate =
      staminaAnimation.Advance(status.stamina.Value(), staminaAnimationDuration, Time::Delta()) / maxStamina;
  const float costRate = targetPlayer->GangActionCost().value_or(0) / maxStamina;
  const bool isAffordable = targetPlayer->CanSpendGangActionCost();
  const bool showsCost = isAffordable && targetPlayer->GetState() == PlayerStateId::GangActionCharging;

  lockGangAction->SetActive(!isAffordable || !targetPlayer->CanUseGangAction());
  const bool spendsAll = status.gangAction && status.gangAction->GetType() == WeaponType::ExplosionBall;
  // With 80 of 100 stamina and a cost of 30, this gauge drops to 0.5 while the animated one stays
  // at 0.8, and the difference shows the cost. An ExplosionBall spends everything, so nothing
  // remains here.
  imageStaminaGauge->SetFillAmount(!showsCost ? rate : spendsAll ? 0 : rate - costRate);
  imageStaminaGauge->SetColor(isAffordable ? colorDefaultStaminaGauge : colorFewStaminaGauge);
  imageStaminaGaugeAnimation->object->SetActive(showsCost);
  imageStaminaGaugeAnimation->SetFillAmount(rate);
  // The share of the cost becomes an angle: a quarter of the full stamina turns the scale by -90
  // degrees.
  const Quat costRotation = FromEuler({0, 0, -360 * costRate});
  if (rootStaminaCostScale->LocalRotation() != costRotation) rootStaminaCostScale->SetLocalRotation(costRotation);
}

void UIBattleDeck::OnPointerDownGangAction(const PointerEvent& event) {
  if (gangActionPress || !targetPlayer || !targetPlayer->CanUseGangAction()) return;
  // Has to come before the press is stored, because it clears gangActionPress.
  AcceptPress();
  gangActionPress = ButtonPress{event.pointerId};
  uiBattleVirtualPad->isInGangActionCancelArea = false;
  uiBattleVirtualPad->OnPointerDownActorPad(event, UIBattleVirtualPad::TouchKind::GangAction);
}

void UIBattleDeck::OnDragGangAction(const PointerEvent& event) {
  if (!gangActionPress || gangActionPress->pointerId != event.pointerId) return;
  // Set before the drag is passed on, so the pad handles the drag with the flag up to date.
  uiBattleVirtualPad->isInGangActionCancelArea =
      !Track(*gangActionPress, event, *buttonGangAction, InputSettings::Current().deck.gaCancelDragDistance);
  uiBattleVirtualPad->OnDragActorPad(event);
}

void UIBattleDeck::OnPointerUpGangAction(const PointerEvent& event) {
  if (!gangActionPress || gangActionPress->pointerId != event.pointerId) return;
  // The press must still be stored here, since CancelGangAction does nothing without one. A
  // release in the cancel area doesn't take this way: it goes on to the pad, with the flag set.
  if (event.isCancelled || !targetPlayer || !targetPlayer->CanUseGangAction()) return CancelGangAction();
  gangActionPress.reset();
  uiBattleVirtualPad->OnPointerUpActorPad(event);
}

void UIBattleDeck::CancelGangAction() {
  // The press is taken out first, so a second call, or one from within the pad, ends here.
  if (!std::exchange(gangActionPress, std::nullopt) || !uiBattleVirtualPad) return;
  uiBattleVirtualPad->isInGangActionCancelArea = true;
  // The pad may be serving another kind of touch by now, and that one is left alone.
  if (uiBattleVirtualPad->IsGangActionTouchMode()) uiBattleVirtualPad->CancelActorPad();
}

// --- The special skill ---

bool UIBattleDeck::CanUseGangSkillNow() const {
  // The check for a player matters to the pointer handlers, which can run after Dispose.
  return targetPlayer && targetPlayer->status.GangSkillPowerRate() >= 1 && targetPlayer->CanUseGangSkill();
}

void UIBattleDeck::StepGangSkill() {
  const bool isUsable = CanUseGangSkillNow();
  imageGangSkillGauge->SetFillAmount(targetPlayer->status.GangSkillPowerRate());
  faceIcon.image->SetColor(isUsable ? Color() : colorGangSkillUnusable);
  animGangSkillGaugeMax->SetActive(isUsable);
  // A press doesn't outlast the right to use the skill: the listeners hear of an unused release at
  // once, while the finger is still down.
  if (!isUsable) CancelGangSkill();
}

void UIBattleDeck::OnPointerDownGangSkill(const PointerEvent& event) {
  if (gangSkillPress || !CanUseGangSkillNow()) return;
  AcceptPress();
  gangSkillPress = ButtonPress{event.pointerId};
  onPointerDownGangSkill();
}

void UIBattleDeck::OnDragGangSkill(const PointerEvent& event) {
  if (!gangSkillPress || gangSkillPress->pointerId != event.pointerId) return;
  onDragGangSkill(Track(*gangSkillPress, event, *buttonGangSkill, InputSettings::Current().deck.gsCancelDragDistance));
}

void UIBattleDeck::OnPointerUpGangSkill(const PointerEvent& event) {
  if (!gangSkillPress || gangSkillPress->pointerId != event.pointerId) return;
  // Read before the reset below, which clears isInside. The skill counts as used only if the
  // finger ends inside, the release is a real one and the skill is still usable.
  const bool isUsed = gangSkillPress->isInside && !event.isCancelled && CanUseGangSkillNow();
  // Cleared before the callback, so a listener that cancels all presses doesn't cause a second
  // report.
  gangSkillPress.reset();
  onPointerUpGangSkill(isUsed);
}

void UIBattleDeck::CancelGangSkill() {
  // Reports only a press that was there, which lets StepGangSkill call this in every frame.
  if (std::exchange(gangSkillPress, std::nullopt)) onPointerUpGangSkill(false);
}

}  // namespace Qel
