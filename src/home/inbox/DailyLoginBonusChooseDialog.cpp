/*
 * Turns a panel with two buttons into one awaitable question. Choose shows the panel and waits on
 * a Source, which the buttons and the back key answer through Close.
 */
#include "home/inbox/DailyLoginBonusChooseDialog.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "home/inbox/DailyLoginBonusChoice.h"
#include "proto/common.pb.h"
#include "ui/framework/manager/BackKeyHandler.h"

namespace Qel {
namespace {

const Registered<DailyLoginBonusChooseDialog> registered;

}  // namespace

void DailyLoginBonusChooseDialog::Fields(FieldVisitor& f) {
  f("choice", choice);
  f("decideButton", decideButton);
  f("closeButton", closeButton);
}

void DailyLoginBonusChooseDialog::OnCreate() {
  const auto close = [this] { Close(false); };
  decideButton->onClick.Add(this, [this] { Close(true); });
  closeButton->onClick.Add(this, close);
  object->GetOrAdd<BackKeyHandler>()->PressBackKeyAction.Add(this, close);
}

void DailyLoginBonusChooseDialog::Close(bool hasDecided) {
  // Before the first Choose there is nothing to answer.
  if (decision) decision->Set(hasDecided);
}

Task<std::optional<int>> DailyLoginBonusChooseDialog::Choose(::common::DailyLoginBonus bonus) {
  object->SetActive(true);
  choice->Show(bonus);
  // emplace destroys the Source of an earlier call, so a second Choose must not start while one is
  // still waiting.
  const bool hasDecided = co_await decision.emplace(this).Answer();
  object->SetActive(false);
  co_return hasDecided ? choice->Changed() : std::nullopt;
}

}  // namespace Qel
