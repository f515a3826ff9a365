/*
 * Hands out the password that the build defines, and stops compilation if its length is wrong.
 */
#include "core/StoragePassword.h"

namespace Qel {

std::string_view StoragePassword() {
  constexpr std::string_view password = QEL_STORAGE_PASSWORD;
  static_assert(password.size() == 8, "QEL_STORAGE_PASSWORD must have eight letters and digits");
  return password;
}

}  // namespace Qel
