#include "battle/result/screens/UIBattleResultBase.h"

#include "audio/SoundManager.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

void UIBattleResultBase::Fields(FieldVisitor& f) { f("buttonNext", buttonNext); }

void UIBattleResultBase::OnCreate() {
  buttonNext->SetInteractable(false);
  buttonNext->onClick.Add(this, [this] { isNextPressed = true; });
}

void UIBattleResultBase::StartInAnimation() {
  object->SetActive(true);
  UIManager::I()->RegisterBackKeyHandler(this);
  content = PlayContent().EndWith(this);
}

Task<> UIBattleResultBase::WaitForNext() {
  isNextPressed = false;
  buttonNext->SetInteractable(true);
  while (!isNextPressed) co_await NextFrame();
  buttonNext->SetInteractable(false);
}

void UIBattleResultBase::StartOutAnimation() { object->SetActive(false); }

void UIBattleResultBase::OnPressBackKey() { buttonNext->Click(); }

void UIBattleResultBase::OnDisable() {
  content.Cancel();
  StopGaugeSound();
  if (UIManager::IsValid()) UIManager::I()->UnregisterBackKeyHandler(this);
}

std::string UIBattleResultBase::Money(int64_t amount) { return FormatValue(amount, "#,0"); }

void UIBattleResultBase::Restart(SceneObject& effect) {
  effect.SetActive(false);
  effect.SetActive(true);
}

void UIBattleResultBase::PlayGaugeSound(std::string_view path) {
  StopGaugeSound();
  seSlotIndex = SoundManager::I()->PlaySe(path, true);
}

void UIBattleResultBase::StopGaugeSound() {
  if (seSlotIndex >= 0 && SoundManager::IsValid()) SoundManager::I()->StopSe(std::exchange(seSlotIndex, -1));
}

}  // namespace Qel
