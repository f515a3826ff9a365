#pragma once

#include "engine/scene/SceneObject.h"
#include "online/masterdata/LoadSets.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/screens/BaseView.h"
#include "ui/framework/screens/ViewHandler.h"

namespace Qel {

// The logic of a screen: a component next to its view, on the root of its template. This base class implements the life
// cycle and error handling of all screens. A screen derives from BasePresenter below, or from AwaitPresenter.
class Presenter : public Component, public IBackKeyHandler {
 public:
  Ref<BaseView> View() const { return object->Get<BaseView>(); }

  // Runs Setup (once), loads master data, runs Prepare and opens the view; it completes when the view is open. A server
  // error has already been shown to the player, so it is swallowed, unless it requires a reboot and the player is in
  // the home. After any other failure the screen is released. The task is cancelled if the screen is destroyed.
  Task<> Run();
  // While it loads and prepares what it needs, and until its view is open.
  bool IsOpening() const { return isOpening; }
  // Does nothing while the view is opening or closing.
  virtual Task<> CloseView();
  // Waits for the view's animation to end, and then closes the view if it is open.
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
  bool isOpening = false;
};

// A presenter with its view, input and handler types. Run completes as soon as the screen is open.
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
