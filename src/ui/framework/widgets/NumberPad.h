#pragma once

#include <string>
#include <vector>

#include "engine/object/Event.h"
#include "engine/scene/Component.h"

namespace Qel {

class Button;
class Text;

// A number in cells of one digit each, filled from the right.
class DigitCells final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  int Count() const { return count; }
  // Before anything is shown.
  void SetCount(int cells) { count = cells; }
  void Show(std::string_view digits);

 private:
  void OnCreate() override { AddCells(); }
  void AddCells();

  Ref<SceneObject> cell;  // holds a text; the other cells are copies of it
  int count = 1;

  std::vector<Ref<Text>> texts;
};

// Keys for typing a room's or a team's number. When all cells are full, the oldest digit gives way to a new one.
class NumberPad final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  void Type(int digit);
  void Clear() { SetDigits({}); }
  bool IsEmpty() const { return digits.empty(); }
  // 0 if nothing is typed, or the number is too large.
  int32_t Value() const;
  // 0 clears it.
  void SetValue(int32_t value) { SetDigits(value > 0 ? std::to_string(value) : ""); }

  Ref<DigitCells> cells;
  Event<> onChanged;

 private:
  void OnCreate() override;
  void SetDigits(std::string newDigits);

  std::vector<Ref<Button>> keys;  // by their digit
  Ref<Button> clear;

  std::string digits;
};

}  // namespace Qel
