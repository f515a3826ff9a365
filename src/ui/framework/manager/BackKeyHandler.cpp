/*
 * Joins UIManager's back key handlers when the component is enabled and leaves them when it is
 * disabled; both do nothing when there is no valid UIManager.
 */
#include "ui/framework/manager/BackKeyHandler.h"

#include "engine/fields/Fields.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

const Registered<BackKeyHandler> registered;

void BackKeyHandler::Fields(FieldVisitor& f) { f("onPressBackKey", PressBackKeyAction.calls); }

void BackKeyHandler::OnEnable() {
  if (UIManager::IsValid()) UIManager::I()->RegisterBackKeyHandler(this);
}

void BackKeyHandler::OnDisable() {
  if (UIManager::IsValid()) UIManager::I()->UnregisterBackKeyHandler(this);
}

}  // namespace Qel
