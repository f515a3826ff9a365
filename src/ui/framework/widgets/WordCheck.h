#pragma once

#include <string>
#include <string_view>

namespace Qel {

class InputField;
class Text;

// The checks of what a player types.
namespace WordCheck {

// Characters beyond U+FFFF, emoji among them, are invalid too.
bool IsInvalidChar(char32_t character, bool checksLineFeed);
// Whether a player may type it. It also has to be in the font, or others would see a box in its place.
bool IsAllowedChar(char32_t character, bool allowsLineFeed);
// Whether the field's text may be used. If not, it loses its spaces, and each forbidden word becomes "*". `length` then
// shows how many UTF-16 units it has.
bool CheckInputField(InputField& field, Text* length = nullptr);
// Whether there is nothing to read in it.
bool IsBlank(std::string_view text);
// The first `limit` UTF-16 units; all of them for 0.
std::string TrimOverString(std::string_view text, int limit);

}  // namespace WordCheck
}  // namespace Qel
