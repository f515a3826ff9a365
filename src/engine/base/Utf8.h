#pragma once

#include <string>
#include <string_view>

namespace Qel::Utf8 {

bool IsValid(std::string_view text);
// `text` with U+FFFD in place of each malformed sequence. For text from outside.
std::string Repaired(std::string_view text);

}  // namespace Qel::Utf8
