#pragma once

#include "engine/base/Finally.h"
#include "engine/task/Awaiters.h"
#include "ui/framework/manager/HomeUI.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Presenter.h"

// Screens by their id. The shortest way, for one that gives an answer:
//   const auto name = co_await UIManagerExtension::Show<NamePresenter>(UI::Canvas::Modal, HomeUI::ACCOUNT_CREATE,
//   this);
// One without an answer, until it has closed again; its id alone will do:
//   co_await UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::PRESENT, this);
// One that stays:
//   const auto title = co_await UIManagerExtension::Register<TitlePresenter>(UI::Canvas::Home, HomeUI::TITLE, this);
//   co_await title->SetParameter({...}).SetHandler(handler).Run();
// Each throws std::runtime_error if the template is missing, or has no P.
namespace Qel::UIManagerExtension {

namespace Detail {

// Sets the view's canvas and owner. Throws if `presenter` is null.
void SetViewOwner(Presenter* presenter, UI::Canvas canvas, HomeUI id, UIOwner owner);

}  // namespace Detail

// The one shared instance of the screen.
template <std::derived_from<Presenter> P>
Task<Ref<P>> Register(UI::Canvas canvas, HomeUI id, UIOwner owner) {
  const Ref<P> presenter = co_await UIManager::I()->Register<P>(canvas, HomeUIExt::Path(id), owner);
  Detail::SetViewOwner(presenter.Get(), canvas, id, owner);
  co_return presenter;
}

// A private instance, which UIManager::RemoveByInstance ends.
template <std::derived_from<Presenter> P>
Task<Ref<P>> Add(UI::Canvas canvas, HomeUI id, UIOwner owner) {
  const Ref<SceneObject> instance = co_await UIManager::I()->AddAsync(canvas, HomeUIExt::Path(id), owner);
  const Ref<P> presenter = instance ? instance->Get<P>() : nullptr;
  if (!presenter) UIManager::I()->RemoveByInstance(instance);
  Detail::SetViewOwner(presenter.Get(), canvas, id, owner);
  co_return presenter;
}

template <std::derived_from<Presenter> P>
Ref<P> Find(HomeUI id, UIOwner owner) {
  return UIManager::I()->Find<P>(HomeUIExt::Path(id), owner);
}

// Both are false if nobody holds that screen.
bool Unregister(HomeUI id, UIOwner owner);
bool UnregisterHomePresenter(Presenter& presenter);

// Releases a registered or added screen on behalf of its view's owner. An empty reference is ignored.
void Release(Ref<Presenter> presenter);

// Runs an awaited screen from start to end: creates a private instance, runs it, closes it if it is still open, and
// destroys it. The screen is also cleaned up if the caller is cancelled. If the owner is destroyed first, the caller is
// cancelled.
template <std::derived_from<Presenter> P>
auto Show(UI::Canvas canvas, HomeUI id, UIOwner owner, typename P::Input input = {}) -> Task<typename P::Answer> {
  const Ref<P> presenter = co_await Add<P>(canvas, id, owner);
  const Finally release([presenter] { Release(presenter); });
  const typename P::Answer answer = co_await presenter->SetParameter(std::move(input)).Run();
  if (presenter) co_await presenter->FinishClosing();
  co_return answer;
}

// The same for a screen without an answer: ends when it has closed, or couldn't open. `prepare` sets its parameters and
// listens to it; the instance is private, so no listener of an earlier opening is left.
template <std::derived_from<Presenter> P = Presenter>
Task<> ShowUntilClosed(UI::Canvas canvas, HomeUI id, UIOwner owner, std::function<void(P&)> prepare = {}) {
  const Ref<P> presenter = co_await Add<P>(canvas, id, owner);
  const Finally release([presenter] { Release(presenter); });
  if (prepare) prepare(*presenter);
  co_await presenter->Run();
  while (presenter && presenter->View()->IsVisible()) co_await NextFrame();
  if (presenter) co_await presenter->View()->WaitUntilStill();
}

}  // namespace Qel::UIManagerExtension
