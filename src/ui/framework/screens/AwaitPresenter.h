#pragma once

#include "engine/task/Source.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

// The base of the screens whose opener waits for an `Out`. A screen derives from one of the two names below.
template <class Out>
class AnsweringPresenter : public Presenter {
 public:
  using Answer = ViewResult<Out>;

  // Opens as Presenter::Run does, and waits for the answer; one that fails to open has not succeeded. It never releases
  // the screen. It is cancelled if the screen is destroyed, or is run again before it has answered.
  Task<Answer> Run() { return OpenAndWait().EndWith(this); }

  // Every awaited screen must set a result for the back key. If it only closed, its opener would wait for ever.
  void OnPressBackKey() override = 0;

 protected:
  // Only the first of these calls in a run has an effect.
  void SetResult(Out value) { Give({true, std::move(value)}); }
  void ErrorResult() { Give({}); }

  // For buttons: waits until the view has opened, closes it, and then sets the result. Later presses are ignored.
  void CloseWith(Out value = {}) {
    if (!std::exchange(isAnswering, true)) CloseAndAnswer(std::move(value)).Ignore();
  }
  bool IsAnswering() const { return isAnswering; }

 private:
  Task<Answer> OpenAndWait() {
    ++runCount;
    const Task<Answer> answer = pending.emplace(this).Answer();
    isAnswering = false;
    const Opening opening = co_await TryToOpen();
    if (opening != Opening::Done) ErrorResult();
    co_return co_await answer;
  }

  Task<> CloseAndAnswer(Out value) {
    const int run = runCount;  // a later run is neither closed nor answered by this press
    co_await View()->WaitUntilStill();
    if (IsAlive() && run == runCount) co_await FinishClosing();
    if (run == runCount) SetResult(std::move(value));
  }

  void Give(Answer answer) {
    if (pending) pending->Set(std::move(answer));
  }

  std::optional<Source<Answer>> pending;
  int runCount = 0;
  bool isAnswering = false;
};

template <class ViewType, class In, class HandlerType, class Out>
using AwaitPresenter = BasePresenter<ViewType, In, HandlerType, AnsweringPresenter<Out>>;

template <class ViewType, class In = Unit, class Out = Unit>
using AwaitUnitPresenter = AwaitPresenter<ViewType, In, ViewHandler, Out>;

}  // namespace Qel
