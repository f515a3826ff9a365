#pragma once

#include <string_view>

namespace Qel {

// The password of the encrypted files on the device: the account and the copies of the master data. The build sets it.
std::string_view StoragePassword();

}  // namespace Qel
