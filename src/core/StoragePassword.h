#pragma once

#include <string_view>

namespace Qel {

// What keys the encrypted files on the device: the account's, and the copies of the master data. The build sets it.
std::string_view StoragePassword();

}  // namespace Qel
