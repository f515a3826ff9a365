/*
 * Redraws a deck slot from its card once a frame, and keeps two records of its own: the finger
 * that is on it, and whether a use is under way. A release that counts ends in onUseRequested and
 * starts nothing by itself. The use is marked by OnUse, which can be called from outside and also
 * runs when the card's state turns to InUse; the first call for a use gives the feedback. A change
 * to another state clears the mark, and so does a wait in Standby that lasts too long.
 */
#include "battle/hud/deck/UIBattleDeckCardItem.h"

#include "audio/SoundManager.h"
#include "battle/hud/deck/BulletIcon.h"
#include "battle/status/Card.h"
#include "core/helpers/Numbers.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/tween/Tweener.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<UIBattleDeckCardItem> registered;

// A use that the server has not answered for this long was lost or refused, and the card may be tried again.
constexpr float UseTimeout = 3;

}  // namespace

void UIBattleDeckCardItem::Fields(FieldVisitor& f) {
  f("icon", icon);
  f("bulletGrp", bulletGrp);
  f("lockedAlpha", lockedAlpha);
  f("rootSkillCoolTime", rootSkillCoolTime);
  f("imageSkillCoolTime", imageSkillCoolTime);
  f("textSkillCoolTime", textSkillCoolTime);
  f("rootSkillInUse", rootSkillInUse);
  f("imageSkillInUse", imageSkillInUse);
  f("rootSkillCanUse", rootSkillCanUse);
  f("imageSkillSealed", imageSkillSealed);
  f("useUpDownAnimation", useUpDownAnimation);
}

void UIBattleDeckCardItem::Setup(Ref<Battle::Card> shown) {
  // Without this the old card would go on calling the slot, and a second Setup with the same card
  // would register the handler twice.
  if (card) card->state.ValueChangedWithPrevious.Remove(this);
  card = shown;
  isUsing = false;
  CancelPress();
  object->SetActive(card && card->data);
  if (!card) return;
  card->state.ValueChangedWithPrevious.Add(this, &UIBattleDeckCardItem::OnCardStateChanged);
  icon->Setup(card->data);
  // FrameStep compares this with the card's copied id, so a card that has already copied another
  // gets its picture there, in the next step.
  shownCopiedCardId = Battle::Card::InvalidCardId;
}

// A copy card shows the picture of the card that it has copied, but keeps its own name and frame.
void UIBattleDeckCardItem::ShowPicture() {
  shownCopiedCardId = card->copiedCardId;
  const ::BulletData::Item* copied = BulletDataCatalog::I()->FindById(shownCopiedCardId);
  icon->ShowPictureOf(copied ? *copied : *card->data);
}

void UIBattleDeckCardItem::SetLocked(bool locked) {
  if (std::exchange(isLocked, locked) == locked) return;
  bulletGrp->SetAlpha(locked ? lockedAlpha : 1);
}

void UIBattleDeckCardItem::FrameStep() {
  if (!card || !card->data) return;
  if (card->copiedCardId != shownCopiedCardId) ShowPicture();
  const CardState state = card->state.Value();
  const float rate = card->EnergyRate();
  const bool isCooling = state == CardState::CoolTime;
  rootSkillInUse->SetActive(state == CardState::InUse);
  rootSkillCoolTime->SetActive(isCooling);
  rootSkillCanUse->SetActive(card->IsAvailable() && !card->isSealed);
  imageSkillSealed->SetActive(state == CardState::Standby && (card->isSealed || !card->IsCopyEmittable()));
  imageSkillInUse->SetFillAmount(rate);
  imageSkillCoolTime->SetFillAmount(1 - rate);

  // The time left, in tenths of a second: with a charge time of 5 and a rate of 0.5 it is 25,
  // shown as "2.5". The text is built again only when this number changes during a cooldown.
  const int32_t tenths = Round((1 - rate) * float(card->data->chargetime()) * 10);
  if (isCooling && std::exchange(shownTenths, tenths) != tenths) {
    textSkillCoolTime->SetText(fmt::format("{}.{}", tenths / 10, tenths % 10));
  }

  // Counts only while a use is marked and the card still waits in Standby. Any other state sets it
  // back to 0, so a long use can't run into the timeout.
  unansweredTime = isUsing && state == CardState::Standby ? unansweredTime + Time::Delta() : 0;
  if (unansweredTime > UseTimeout) isUsing = false;
}

void UIBattleDeckCardItem::OnCardStateChanged(CardState state, CardState previous) {
  if (state == previous) return;
  if (state != CardState::InUse) {
    isUsing = false;
    return;
  }
  // If OnUse has already marked this use, the call does nothing, and sound and vibration don't
  // come twice. The effect is created here in both cases.
  OnUse();
  card->CreateEmitEffectArtLocal();
}

bool UIBattleDeckCardItem::OnUse() {
  if (std::exchange(isUsing, true)) return false;
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_game_revolver_roll00");
  UIManager::I()->PlayVibration(UIManager::VibrationKind::VeryShort);
  return true;
}

bool UIBattleDeckCardItem::CanUse() const { return card && card->IsAvailable() && !card->isSealed && !isLocked; }

bool UIBattleDeckCardItem::IsHeldFor(float seconds) const {
  return press && press->wouldUse && Time::Now() - press->time >= seconds;
}

void UIBattleDeckCardItem::CancelPress() {
  if (std::exchange(press, std::nullopt)) useUpDownAnimation->PlayReverse();
}

void UIBattleDeckCardItem::OnPointerDown(const PointerEvent& event) {
  if (press || !CanUse()) return;
  // Raised before the press is stored, so a listener that cancels the presses of all cards doesn't
  // drop the new one.
  onPointerDown();
  press = Press{event.pointerId, Time::Now()};
  useUpDownAnimation->PlayForward();
}

void UIBattleDeckCardItem::OnDrag(const PointerEvent& event) {
  if (!press || press->pointerId != event.pointerId) return;
  const bool wouldUse = event.hovered == object;
  if (std::exchange(press->wouldUse, wouldUse) != wouldUse) useUpDownAnimation->Play(wouldUse);
}

void UIBattleDeckCardItem::OnPointerUp(const PointerEvent& event) {
  if (!press || press->pointerId != event.pointerId) return;
  // CanUse is asked again, because the card may have been sealed or locked since the press. The
  // answer must be taken before CancelPress, which empties `press`.
  const bool isUsed = press->wouldUse && !event.isCancelled && CanUse();
  CancelPress();
  if (isUsed) onUseRequested();
}

}  // namespace Qel
