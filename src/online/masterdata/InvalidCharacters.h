#pragma once

namespace Qel {

// Whether it is one of the invisible, control and filler characters that could hide a forbidden word or fake a name. A
// line feed does not count as an invalid character.
bool IsInvalidCharacter(char32_t character);
// Whether Unicode counts it as white space.
bool IsWhiteSpace(char32_t character);

}  // namespace Qel
