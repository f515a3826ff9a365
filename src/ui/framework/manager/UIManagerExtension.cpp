/*
 * Links a presenter to the entry that UIManager holds for it. SetViewOwner stores the id and the
 * owner in the view, and the releasing functions read them from there.
 */
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel::UIManagerExtension {

void Detail::SetViewOwner(Presenter* presenter, UI::Canvas canvas, HomeUI id, UIOwner owner) {
  if (!presenter) throw std::runtime_error("home ui prefab is not found.: name=" + HomeUIExt::Path(id));
  BaseView& view = *presenter->View();
  view.owner = owner;
  view.canvas = canvas;
  view.viewType = id;
}

bool Unregister(HomeUI id, UIOwner owner) { return UIManager::I()->Unregister(HomeUIExt::Path(id), owner); }

bool UnregisterHomePresenter(Presenter& presenter) {
  const BaseView& view = *presenter.View();
  return Unregister(view.viewType, view.owner);
}

void Release(Ref<Presenter> presenter) {
  if (!presenter || presenter->IsPendingDestroy() || !UIManager::IsValid()) return;
  const Ref<BaseView> view = presenter->View();
  // A shared and a private instance of one id can exist together, so the path alone doesn't
  // decide: only the registered object itself is unregistered.
  if (view && UIManager::I()->Find(HomeUIExt::Path(view->viewType), nullptr) == presenter->object) {
    UnregisterHomePresenter(*presenter);
  } else {
    UIManager::I()->RemoveByInstance(presenter->object);
  }
}

}  // namespace Qel::UIManagerExtension
