/*
 * Starts waiting for the process when the view opens, and closes with its value when it ends. The
 * description and the cancel button are set before that, in Prepare.
 */
#include "ui/framework/dialogs/SimpleWaiting.h"

#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

const Registered<SimpleWaitingView, SimpleWaitingPresenter> registered;

}  // namespace

void SimpleWaitingView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("btnCancel", btnCancel);
  f("txtDescription", txtDescription);
}

void SimpleWaitingPresenter::Setup() {
  // This ends the process and not the dialog, which closes when WaitForProcess sees the outcome.
  view->btnCancel->onClick.Add(this, [this] { input.process.Cancel(); });
  view->OnViewOpen.Add(this, [this] { WaitForProcess().EndWith(this).Ignore(); });
}

Task<> SimpleWaitingPresenter::Prepare() {
  view->btnCancel->object->SetActive(input.cancelable);
  view->txtDescription->object->SetActive(!input.description.empty());
  view->txtDescription->SetText(input.description);
  co_return;
}

Task<> SimpleWaitingPresenter::WaitForProcess() {
  const Outcome<std::any> outcome = co_await Try(input.process);
  if (outcome.FailedWith<std::exception>()) ErrorResult();
  // Without a value in the outcome, the answer is an empty std::any.
  CloseWith(outcome ? *outcome.value : std::any());
}

}  // namespace Qel
