/*
 * Turns a screen's id into the path of its template, from a fixed list or else from the id's name.
 */
#include "ui/framework/manager/HomeUI.h"

#include <fmt/format.h>

namespace Qel {

std::string HomeUIExt::Path(HomeUI id) {
  switch (id) {
    case HomeUI::AGE_VERIFICATION: return "UI/Home/UIAgeConfirmationDialog";
    case HomeUI::AGE_VERIFICATION2: return "UI/Home/UIAgeConfirmationDialog2";
    case HomeUI::HOME_PHONE: return "UI/Home/Components/UIPhone";
    case HomeUI::NOTIFICATION: return "UI/Home/Components/UINotification";
    default: break;
  }
  std::string name(NameOf(id));
  // The name "ACCOUNT_CREATE" gives "UI/Home/UIACCOUNTCREATE".
  std::erase(name, '_');
  return fmt::format("UI/Home/UI{}", name);
}

}  // namespace Qel
