#pragma once

#include <string>

// The system's clipboard. Without a window it is one of this program's own.
namespace Qel::Clipboard {

std::string Get();
void Set(const std::string& text);

}  // namespace Qel::Clipboard
