#include "battle/hud/deck/UIBattleDeck.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/deck/UIBattleDeckCardItem.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "core/game/CharacterRecord.h"
#include "core/helpers/Numbers.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "shell/settings/InputSettings.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<UIBattleDeck> registered;

constexpr float NoticeableGain = 0.005f;  // of the special skill's power; its trickle over time is less
constexpr double CardRequestPatience = 0.5;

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
  f("textGangSkillPercent", textGangSkillPercent.text);
  f("animGangSkillGaugeMax", animGangSkillGaugeMax);
  f("animGangSkillGain", animGangSkillGain);
  f("animGangSkillStolen", animGangSkillStolen);
  f("rootGangSkillCharging", rootGangSkillCharging);
  f("animGangSkillStopped", animGangSkillStopped);
  f("tip", tip);
  f("tipHoldTime", tipHoldTime);
  f("colorGangSkillCharging", colorGangSkillCharging);
  f("colorGangSkillGauge", colorGangSkillGauge);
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
    cardItems[slot]->onUseRequested.Add(
        this, [this, slot] { cardRequests.push_back({slot, Time::Now() + CardRequestPatience}); });
  }
}

void UIBattleDeck::Setup(Ref<PlayerShared> player, Ref<UIBattleVirtualPad> pad) {
  Dispose();
  targetPlayer = player;
  uiBattleVirtualPad = pad;
  staminaAnimation.StartAt(0);
  tip->Restart();
  for (int32_t slot = 0; slot < std::ssize(cardItems); ++slot) cardItems[slot]->Setup(player->GetCard(slot));

  const auto& gang = player->userData.characterCustomData;
  if (const Game::CharacterRecord* record = gang ? gang->Record() : nullptr) {
    gangActionIcon.Load(record->GangActionIconImagePath());
    faceIcon.Load(gang->FaceIconImagePath());
  }
}

void UIBattleDeck::Dispose() {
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
  cardRequests.clear();
  CancelGangAction();
  CancelGangSkill();
  for (const Ref<UIBattleDeckCardItem>& item : cardItems) {
    if (item) item->CancelPress();
  }
  if (std::exchange(rangeSlotIndex, NoSlot) != NoSlot) onCardRangeChanged(NoSlot);
}

void UIBattleDeck::AcceptPress() {
  CancelGangAction();
  CancelGangSkill();
  // Quick taps on several cards may overlap, and all of them count.
  for (const Ref<UIBattleDeckCardItem>& item : cardItems) {
    if (item->IsHeldFor(InputSettings::Current().virtualPad.cardEffectDrawLongTouchTime)) item->CancelPress();
  }
  if (std::exchange(rangeSlotIndex, NoSlot) != NoSlot) onCardRangeChanged(NoSlot);
  onPressAccepted();
}

bool UIBattleDeck::Track(ButtonPress& press, const PointerEvent& event, const EventTrigger& button,
                         float cancelDistance) const {
  const float distance = glm::distance(Rectangle().ScreenToLocal(event.position).value_or(Vec2()),
                                       Rectangle().ScreenToLocal(event.pressPosition).value_or(Vec2()));
  const bool isInside = event.hovered == button.object || distance < cancelDistance;
  if (std::exchange(press.isInside, isInside) != isInside)
    UIManager::I()->PlayVibration(UIManager::VibrationKind::VeryShort);
  return isInside;
}

void UIBattleDeck::FrameStep() {
  if (!targetPlayer || !targetPlayer->battle->rule) return;
  StepCards();
  StepGangAction();
  StepGangSkill();
  StepTip();
}

// --- The cards ---

void UIBattleDeck::StepCards() {
  delayTime = std::max(delayTime - Time::Delta(), 0.0f);
  const float delayRate = IsDelay() ? delayTime / std::ranges::max(BattleParams().card.delayTimes) : 0;
  for (const Ref<FillableGraphic>& progress : imagesUnusableBulletProgress) progress->SetFillAmount(delayRate);

  const bool isLocked = IsDelay() || isPadLongTouching || gangActionPress || !targetPlayer->CanUseBullet();
  int32_t heldSlot = NoSlot;
  for (int32_t slot = 0; slot < std::ssize(cardItems); ++slot) {
    cardItems[slot]->SetLocked(isLocked);
    if (cardItems[slot]->IsHeldFor(InputSettings::Current().virtualPad.cardEffectDrawLongTouchTime)) heldSlot = slot;
  }
  if (std::exchange(rangeSlotIndex, heldSlot) != heldSlot) onCardRangeChanged(heldSlot);
  StepCardRequests();
}

void UIBattleDeck::StepCardRequests() {
  const auto next =
      std::ranges::find_if(cardRequests, [this](const CardRequest& request) { return CanUseCardNow(request.slot); });
  if (next != cardRequests.end()) {
    const int32_t slot = next->slot;
    cardRequests.erase(next);
    OnUseCard(slot);
    // The delay of this card must not cost those that wait behind it their turn.
    for (CardRequest& request : cardRequests) request.lapseTime = Time::Now() + delayTime + CardRequestPatience;
  }
  std::erase_if(cardRequests, [](const CardRequest& request) { return Time::Now() >= request.lapseTime; });
}

bool UIBattleDeck::CanUseCardNow(int32_t slot) const {
  return cardItems[slot]->CanUse() && targetPlayer->CanUseCard() && targetPlayer->battle->rule->CanUseCard();
}

void UIBattleDeck::OnUseCard(int32_t slot) {
  if (!cardItems[slot]->OnUse()) return;
  lastUseSlotIndex = slot;
  delayTime = BulletDataExt::DelayTime(*cardItems[slot]->GetCard()->data, BattleParams().card.delayTimes);
  onUseCard(slot);
}

// --- The gang action ---

void UIBattleDeck::StepGangAction() {
  const PlayerStatus& status = targetPlayer->status;
  const float maxStamina = float(std::max(status.maxStamina.Value(), 1));
  const float rate =
      staminaAnimation.Advance(status.stamina.Value(), staminaAnimationDuration, Time::Delta()) / maxStamina;
  const float costRate = targetPlayer->GangActionCost().value_or(0) / maxStamina;
  const bool isAffordable = targetPlayer->CanSpendGangActionCost();
  const bool showsCost = isAffordable && targetPlayer->GetState() == PlayerStateId::GangActionCharging;

  lockGangAction->SetActive(!isAffordable || !targetPlayer->CanUseGangAction());
  const bool spendsAll = status.gangAction && status.gangAction->GetType() == WeaponType::ExplosionBall;
  imageStaminaGauge->SetFillAmount(!showsCost ? rate : spendsAll ? 0 : rate - costRate);
  imageStaminaGauge->SetColor(isAffordable ? colorDefaultStaminaGauge : colorFewStaminaGauge);
  imageStaminaGaugeAnimation->object->SetActive(showsCost);
  imageStaminaGaugeAnimation->SetFillAmount(rate);
  const Quat costRotation = FromEuler({0, 0, -360 * costRate});
  if (rootStaminaCostScale->LocalRotation() != costRotation) rootStaminaCostScale->SetLocalRotation(costRotation);
}

void UIBattleDeck::OnPointerDownGangAction(const PointerEvent& event) {
  if (gangActionPress || !targetPlayer || !targetPlayer->CanUseGangAction()) return;
  AcceptPress();
  gangActionPress = ButtonPress{event.pointerId, Time::Now()};
  uiBattleVirtualPad->isInGangActionCancelArea = false;
  uiBattleVirtualPad->OnPointerDownActorPad(event, UIBattleVirtualPad::TouchKind::GangAction);
}

void UIBattleDeck::OnDragGangAction(const PointerEvent& event) {
  if (!gangActionPress || gangActionPress->pointerId != event.pointerId) return;
  uiBattleVirtualPad->isInGangActionCancelArea =
      !Track(*gangActionPress, event, *buttonGangAction, InputSettings::Current().deck.gaCancelDragDistance);
  uiBattleVirtualPad->OnDragActorPad(event);
}

void UIBattleDeck::OnPointerUpGangAction(const PointerEvent& event) {
  if (!gangActionPress || gangActionPress->pointerId != event.pointerId) return;
  if (event.isCancelled || !targetPlayer || !targetPlayer->CanUseGangAction()) return CancelGangAction();
  if (Time::Now() - gangActionPress->time < tipHoldTime) gangActionTapTime = Time::Now();
  isGangActionTapTooShort = !IsGangActionCharged();
  gangActionPress.reset();
  uiBattleVirtualPad->OnPointerUpActorPad(event);
}

// Whether letting go now uses it, or has an effect on the one in use.
bool UIBattleDeck::IsGangActionCharged() const {
  const PlayerStateId state = targetPlayer->GetState();
  return state == PlayerStateId::GangAction ||
         (state == PlayerStateId::GangActionCharging && targetPlayer->status.gangAction->chargeLevel.value > 0);
}

void UIBattleDeck::CancelGangAction() {
  if (!std::exchange(gangActionPress, std::nullopt) || !uiBattleVirtualPad) return;
  uiBattleVirtualPad->isInGangActionCancelArea = true;
  if (uiBattleVirtualPad->IsGangActionTouchMode()) uiBattleVirtualPad->CancelActorPad();
}

// --- The special skill ---

bool UIBattleDeck::CanUseGangSkillNow() const {
  return targetPlayer && targetPlayer->CanUseGangSkill() && targetPlayer->status.GangSkillPowerRate() >= 1;
}

void UIBattleDeck::StepGangSkill() {
  const float rate = targetPlayer->status.GangSkillPowerRate();
  const bool isUsable = CanUseGangSkillNow();
  if (rate - std::exchange(lastGangSkillRate, rate) >= NoticeableGain) animGangSkillGain->Play();
  const bool isCharging = rate < 1 && targetPlayer->battle->rule->CanGetGold();
  const bool hasStopped = isCharging && tip->HasChargeStopped();
  rootGangSkillCharging->SetActive(isCharging);
  animGangSkillStopped->SetActive(hasStopped);
  imageGangSkillGauge->SetFillAmount(rate);
  imageGangSkillGauge->SetColor(hasStopped ? colorGangSkillCharging : colorGangSkillGauge);
  textGangSkillPercent.text->SetColor(hasStopped ? colorGangSkillCharging : Color());
  textGangSkillPercent.text->object->SetActive(rate < 1);
  textGangSkillPercent.Set(Floor(Percentage(rate)), "0'%'");
  faceIcon.image->SetColor(isUsable ? Color() : colorGangSkillCharging);
  animGangSkillGaugeMax->SetActive(isUsable);
  if (!isUsable) CancelGangSkill();
}

void UIBattleDeck::ShowStolenCharge() const { animGangSkillStolen->Play(); }

void UIBattleDeck::OnPointerDownGangSkill(const PointerEvent& event) {
  if (targetPlayer && targetPlayer->status.GangSkillPowerRate() < 1) gangSkillRefusalTime = Time::Now();
  if (gangSkillPress || !CanUseGangSkillNow()) return;
  AcceptPress();
  gangSkillPress = ButtonPress{event.pointerId, Time::Now()};
  onPointerDownGangSkill();
}

void UIBattleDeck::OnDragGangSkill(const PointerEvent& event) {
  if (!gangSkillPress || gangSkillPress->pointerId != event.pointerId) return;
  onDragGangSkill(Track(*gangSkillPress, event, *buttonGangSkill, InputSettings::Current().deck.gsCancelDragDistance));
}

void UIBattleDeck::OnPointerUpGangSkill(const PointerEvent& event) {
  if (!gangSkillPress || gangSkillPress->pointerId != event.pointerId) return;
  const bool isUsed = gangSkillPress->isInside && !event.isCancelled && CanUseGangSkillNow();
  gangSkillPress.reset();
  onPointerUpGangSkill(isUsed);
}

void UIBattleDeck::CancelGangSkill() {
  if (std::exchange(gangSkillPress, std::nullopt)) onPointerUpGangSkill(false);
}

// --- What they do ---

UIBattleDeckTip::Subject UIBattleDeck::TipSubject() const {
  using Kind = UIBattleDeckTip::Subject::Kind;
  const auto isHeld = [this](const std::optional<ButtonPress>& press) {
    return press && Time::Now() - press->time >= tipHoldTime;
  };
  constexpr double SecondsAfterTap = 2;
  const auto isRecent = [](const std::optional<double>& time) { return time && Time::Now() - *time < SecondsAfterTap; };
  if (targetPlayer->GetState() == PlayerStateId::Stun) return {Kind::Stun};
  if (isHeld(gangActionPress)) return {Kind::GangAction};
  if (isRecent(gangActionTapTime)) return {isGangActionTapTooShort ? Kind::ShortPress : Kind::GangAction};
  if (isHeld(gangSkillPress) || isRecent(gangSkillRefusalTime)) return {Kind::GangSkill};
  const auto card = std::ranges::find_if(cardItems, [this](const auto& item) { return item->IsHeldFor(tipHoldTime); });
  if (card == cardItems.end()) return {};
  return {Kind::Card, int32_t(card - cardItems.begin())};
}

void UIBattleDeck::StepTip() {
  const StateBattle& battle = *targetPlayer->battle;
  const bool areButtonsShown = buttonGangAction->object->IsActive();
  const bool hasLessons = battle.regulation.rule == Battle::Rule::Tutorial;
  const bool isInPlay = areButtonsShown && !hasLessons && battle.rule->CanGetGold();
  // The game caller speaks in the same place.
  const Ref<UIBattleAnnounce>& announce = battle.cockpit->uiBattleAnnounce;
  const bool isPlaceFree = !announce || !announce->IsShowing(UIBattleAnnounce::Type::LiveGang);
  const bool isTooLate = announce && announce->IsTooLateToExplain();
  const bool isQuiet = !isTooLate && targetPlayer->GetState() != PlayerStateId::Aim && !battle.cockpit->IsInFight();
  tip->object->SetActive(areButtonsShown && isPlaceFree);
  tip->Step(*targetPlayer, TipSubject(), isInPlay && isPlaceFree && isQuiet);
}

}  // namespace Qel
