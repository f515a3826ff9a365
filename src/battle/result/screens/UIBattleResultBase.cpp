#include "battle/result/screens/UIBattleResultBase.h"

#include "audio/SoundManager.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/frame/Time.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/DoubleTap.h"

namespace Qel {

void UIBattleResultBase::Fields(FieldVisitor& f) {
  f("buttonNext", buttonNext);
  f("rootUnpaidHint", rootUnpaidHint);
}

void UIBattleResultBase::Setup() {
  SetNextButtonInteractable(false);
  ReplaceNextButtonAction([this] { StartOutAnimation(); });
  animTimeSec = 0;
  SetupInternal();
}

void UIBattleResultBase::ReplaceNextButtonAction(std::function<void()> action) {
  buttonNext->onClick.Remove(this);
  AddNextButtonAction(std::move(action));
}

void UIBattleResultBase::AddNextButtonAction(std::function<void()> action) {
  buttonNext->onClick.Add(this, std::move(action));
}

void UIBattleResultBase::SetNextButtonInteractable(bool interactable) const {
  buttonNext->SetInteractable(interactable);
}

void UIBattleResultBase::FrameStep() {
  animTimeSec += Time::Delta();
  UpdateAnimation();
}

void UIBattleResultBase::StartInAnimation() {
  object->SetActive(true);
  animTimeSec = 0;
}

void UIBattleResultBase::EndInAnimation() {
  SetNextButtonInteractable(true);
  // The back key may have been pressed twice to leave the screen before.
  SitOutDoubleTap(buttonNext->object->Get<CanvasGroup>()).EndWith(this).Ignore();
  UIManager::I()->RegisterBackKeyHandler(this);
}

void UIBattleResultBase::StartOutAnimation() {
  SetNextButtonInteractable(false);
  UIManager::I()->UnregisterBackKeyHandler(this);
  animTimeSec = 0;
}

void UIBattleResultBase::EndOutAnimation() {
  object->SetActive(false);
  if (onOutAnimationEnd) onOutAnimationEnd();
}

void UIBattleResultBase::OnPressBackKey() { buttonNext->Click(); }

void UIBattleResultBase::OnDisable() {
  StopGaugeSound();
  if (UIManager::IsValid()) UIManager::I()->UnregisterBackKeyHandler(this);
}

std::string UIBattleResultBase::Money(int64_t amount) { return FormatValue(amount, MoneyFormat); }

void UIBattleResultBase::PlayGaugeSound(std::string_view path) {
  StopGaugeSound();
  seSlotIndex = SoundManager::I()->PlaySe(path, /*isLoop=*/true);
}

void UIBattleResultBase::StopGaugeSound() {
  if (seSlotIndex >= 0 && SoundManager::IsValid()) SoundManager::I()->StopSe(std::exchange(seSlotIndex, -1));
}

}  // namespace Qel
