/*
 * Keeps a typed number as a string of digits and shows it in a row of cells. Keys, the clear
 * button and SetValue all end in SetDigits, which stores the digits, redraws the cells and then
 * raises onChanged, so a handler already reads the new Value().
 */
#include "ui/framework/widgets/NumberPad.h"

#include <charconv>

#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

const Registered<DigitCells, NumberPad> registered;

}  // namespace

void DigitCells::Fields(FieldVisitor& f) {
  f("cell", cell);
  f("count", count);
}

void DigitCells::AddCells() {
  while (std::ssize(texts) < count) {
    // The first cell is the template itself, and only the later ones are copies, placed under the
    // same parent.
    const Ref<SceneObject> next = texts.empty() ? cell : Instantiate(*cell, cell->Parent());
    texts.push_back(next->GetInChildren<Text>(Inactive::Include));
  }
}

void DigitCells::Show(std::string_view digits) {
  AddCells();
  // Pads on the left to one character for each cell: with four cells, "12" becomes two blanks, 1
  // and 2.
  const std::string shown = fmt::format("{:>{}}", digits, texts.size());
  for (size_t i = 0; i < texts.size(); ++i) texts[i]->SetText(shown.substr(i, 1));
}

void NumberPad::Fields(FieldVisitor& f) {
  f("cells", cells);
  f("keys", keys);
  f("clear", clear);
}

void NumberPad::OnCreate() {
  for (int digit = 0; digit < std::ssize(keys); ++digit) {
    keys[digit]->onClick.Add(this, [this, digit] { Type(digit); });
  }
  clear->onClick.Add(this, &NumberPad::Clear);
}

void NumberPad::Type(int digit) {
  std::string typed = digits + std::to_string(digit);
  // With four cells, "1234" and a typed 5 make "12345"; one digit too many, so the first goes and
  // "2345" stays.
  if (std::ssize(typed) > cells->Count()) typed.erase(0, typed.size() - cells->Count());
  SetDigits(std::move(typed));
}

int32_t NumberPad::Value() const {
  int32_t value = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  // An empty string and a number above 2147483647 both come back as an error.
  return error == std::errc() ? value : 0;
}

void NumberPad::SetDigits(std::string newDigits) {
  digits = std::move(newDigits);
  cells->Show(digits);
  onChanged();
}

}  // namespace Qel
