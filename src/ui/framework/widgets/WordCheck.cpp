/*
 * Checks and cleans typed text, by single character or as a whole. Lengths are counted in UTF-16
 * units, while the work is done on decoded characters.
 */
#include "ui/framework/widgets/WordCheck.h"

#include "engine/text/Font.h"
#include "engine/text/Unicode.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/InvalidCharacters.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"

namespace Qel::WordCheck {

bool IsInvalidChar(char32_t character, bool checksLineFeed) {
  return character > U'\uffff' || IsInvalidCharacter(character) || (checksLineFeed && character == U'\n');
}

bool IsAllowedChar(char32_t character, bool allowsLineFeed) {
  if (IsInvalidChar(character, !allowsLineFeed)) return false;
  const AssetRef<Font>& font = SystemFonts::I()->Get(/*bold=*/true);
  // A line feed needs no glyph. Without a font, the check for invalid characters alone decides.
  return character == U'\n' || !font || font->HasGlyphFor(character);
}

bool CheckInputField(InputField& field, Text* length) {
  std::string text = field.GetText();
  const bool isAllowed = NgWordCatalog::I()->CheckWord(text, /*isCheckInvalidChar=*/false);
  field.SetText(text);
  // Read back from the field after SetText, so the count fits what it now holds.
  if (length) length->SetText(std::to_string(Unicode::Utf16Length(Unicode::Decode(field.GetText()))));
  return isAllowed;
}

// True for an empty text too.
bool IsBlank(std::string_view text) { return std::ranges::all_of(Unicode::Decode(text), &IsWhiteSpace); }

std::string TrimOverString(std::string_view text, int limit) {
  // Whole characters are dropped, so a pair of units is never split: a letter and an emoji make 3
  // units, and a limit of 2 leaves the letter.
  std::u32string characters = Unicode::Decode(text);
  while (limit > 0 && Unicode::Utf16Length(characters) > size_t(limit)) characters.pop_back();
  return Unicode::Encode(characters);
}

}  // namespace Qel::WordCheck
