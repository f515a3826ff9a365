#pragma once

#include <string_view>

#include "shell/settings/Config.h"

namespace Qel::ConfigUtility {

// A fresh record with the defaults of this device. All zero and false if their asset is missing.
Config CreateDefaultConfig();
// Lowers quality and resolution if `deviceModel` names a weak device, such as "iPhone9,3".
void SetDefaultValue(Config& config, std::string_view deviceModel);

}  // namespace Qel::ConfigUtility
