#pragma once

#include <string>
#include <string_view>

// Texts are UTF-8 everywhere. These functions are for code that needs single characters.
namespace Qel::Unicode {

// What is malformed becomes U+FFFD.
std::u32string Decode(std::string_view text);
std::string Encode(std::u32string_view characters);
// Length limits count these units, so a character beyond U+FFFF counts twice.
size_t Utf16Length(std::u32string_view characters);

bool IsSpace(char32_t character);
// Whether a line may end between the two: between words, and in Japanese anywhere but before closing marks and small
// kana, or after opening marks.
bool MayBreakBetween(char32_t before, char32_t after);

}  // namespace Qel::Unicode
