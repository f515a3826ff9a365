#pragma once

#include <any>
#include <functional>
#include <string>

#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

class SimpleWaitingView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Button> btnCancel;
  Ref<Text> txtDescription;
};

struct SimpleWaitingContent {
  bool cancelable = false;  // it has a cancel button, and the back key closes it
  std::string description;
  Task<std::any> process;
};

// Shows that the player has to wait while a task runs, and answers with that task's value: nothing if the task is
// cancelled, as the cancel button does.
class SimpleWaitingPresenter final : public AwaitUnitPresenter<SimpleWaitingView, SimpleWaitingContent, std::any> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  bool IsSupportBackKey() const override { return input.cancelable; }
  void Setup() override;
  Task<> Prepare() override;
  Task<> WaitForProcess();
};

}  // namespace Qel
