#pragma once

#include <string>

// The system clipboard. Without a window, a clipboard private to this program is used.
namespace Qel::Clipboard {

std::string Get();
void Set(const std::string& text);

}  // namespace Qel::Clipboard
