#pragma once

#include "engine/scene/SceneObject.h"
#include "online/masterdata/LoadSets.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/screens/BaseView.h"
#include "ui/framework/screens/ViewHandler.h"

namespace Qel {

// What a screen does: the component beside its view, on the root of its template. This base carries the life of every
// screen and sorts its failures; a screen derives from BasePresenter below, or from AwaitPresenter.
class Presenter : public Component, public IBackKeyHandler {
 public:
  Ref<BaseView> View() const { return object->Get<BaseView>(); }

  // Setup (once), master data, Prepare, the view's opening; ends when it is open. A server's error, which the player
  // has been told of, ends it quietly; only one that calls for a reboot is passed on, and only at home. After any other
  // failure the screen is released. It is cancelled if the screen is destroyed.
  Task<> Run();
  // Nothing while the view is opening or closing.
  virtual Task<> CloseView();
  // Lets the view end its motion, and closes it if it is open then.
  Task<> FinishClosing();
  // Closes the view, unless a screen says otherwise.
  void OnPressBackKey() override { CloseView().Ignore(); }

 protected:
  enum class Opening { Done, RefusedByServer, Failed };

  // Once, before the first Prepare: the place to listen to controls.
  virtual void Setup() {}
  virtual LoadSet RequiredMasterData() const { return {}; }
  // Before every opening: requests, and filling the view. It may throw OpenViewCancelledException.
  virtual Task<> Prepare() { return {}; }
  virtual bool IsSupportBackKey() const { return true; }

  Task<Opening> TryToOpen();

 private:
  virtual const ViewHandler& Handler() const = 0;
  Task<> OpenOrRelease();
  void ListenForBackKey();

  bool isReady = false;
};

// A screen with its kinds of view, input and handler. Who runs it waits only until it is open.
template <class ViewType, class In = Unit, class HandlerType = ViewHandler, class Base = Presenter>
class BasePresenter : public Base {
 public:
  using Input = In;

  Ref<ViewType> View() const { return view; }
  BasePresenter& SetParameter(In newInput) {
    input = std::move(newInput);
    return *this;
  }
  BasePresenter& SetHandler(HandlerType newHandler) {
    handler = std::move(newHandler);
    return *this;
  }

 protected:
  Ref<ViewType> view;
  In input{};
  HandlerType handler;

 private:
  void Claim() final { view = this->object->template Get<ViewType>(); }
  const ViewHandler& Handler() const final { return handler; }
};

template <class ViewType, class HandlerType = ViewHandler>
using UnitPresenter = BasePresenter<ViewType, Unit, HandlerType>;

}  // namespace Qel
