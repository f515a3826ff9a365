/*
 * Edits a string by decoding it into characters, changing those and encoding them again. While
 * editing, FrameStep takes in the frame's composition and then its keystrokes; typing, pasting and
 * deleting all end in Insert, which replaces the selection, filters what is added and hands the
 * result to SetText. `caret` and `anchor` index the characters of `text`, without the composition,
 * so a change of the text has to keep both within its length. BeginEditing must come before
 * keystrokes have an effect, and EndEditing closes the session.
 */
#include "engine/ui/controls/InputField.h"

#include "engine/frame/Time.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/text/Unicode.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {

const Registered<InputField> registered;

void InputField::Fields(FieldVisitor& f) {
  Selectable::Fields(f);
  f("text", text);
  f("characterLimit", characterLimit);
  f("content", content);
  f("multiLine", multiLine);
  f("textComponent", textComponent);
  f("placeholder", placeholder);
  f("onValueChanged", onValueChanged.calls);
  f("onEndEdit", onEndEdit.calls);
}

void InputField::OnCreate() {
  // Typed markup has to show as written, or the places in the shown text would not match the
  // characters that `caret` counts.
  textComponent->SetRichText(false);
  textComponent->SetWrap(multiLine);
  ShowText();
}

void InputField::OnDisable() {
  EndEditing();
  Selectable::OnDisable();
}

std::u32string InputField::Characters() const { return Unicode::Decode(text); }

bool InputField::IsTooLong(std::u32string_view characters) const {
  // A character above U+FFFF counts as two units, so two of them exceed a limit of 3.
  return characterLimit > 0 && Unicode::Utf16Length(characters) > static_cast<size_t>(characterLimit);
}

void InputField::SetText(const std::string& newText) {
  const std::string before = text;
  SetTextWithoutNotify(newText);
  if (text != before) onValueChanged(std::string(text));  // a copy, as a listener may set the text again
}

void InputField::SetTextWithoutNotify(const std::string& newText) {
  std::u32string characters = Unicode::Decode(newText);
  if (!multiLine) std::erase(characters, U'\n');
  // A character takes at least one unit, so this first cut never removes too much. The loop drops
  // the rest: four emoji of two units each with a limit of 4 pass the cut whole and end as two.
  if (IsTooLong(characters)) characters.resize(std::min<size_t>(characters.size(), characterLimit));
  while (IsTooLong(characters)) characters.pop_back();
  text = Unicode::Encode(characters);
  caret = std::min(caret, characters.size());
  anchor = std::min(anchor, characters.size());
  ShowText();
}

void InputField::BeginEditing() {
  if (isEditing || !IsUsable()) return;
  EventSystem::I()->SetSelected(object);
  isEditing = true;
  MoveCaret(Characters().size(), /*selecting=*/false);
}

void InputField::EndEditing() {
  if (!isEditing) return;
  // Keep an unconfirmed composition: the player expects to get what is shown.
  if (!composition.empty()) Insert(std::exchange(composition, {}));
  // Cleared before ShowMarks, which removes the marks once this is false, and before onEndEdit, so
  // that a listener who ends the editing again changes nothing.
  isEditing = false;
  Input::I()->StopTyping();
  ShowMarks();
  onEndEdit(std::string(text));
}

void InputField::OnPointerClick(const PointerEvent& event) {
  BeginEditing();
  // BeginEditing does nothing if the field is unusable, hence the test. In a field already being
  // edited, the click just moves the caret.
  if (isEditing) MoveCaret(IndexAt(event.position), /*selecting=*/false);
}

void InputField::OnDeselect() {
  EndEditing();
  Selectable::OnDeselect();
}

void InputField::FrameStep() {
  if (!isEditing) return;
  if (!IsInteractable()) return EndEditing();
  const std::u32string proposed = Unicode::Decode(Input::I()->Composition());
  // Stored before the keystrokes are handled, because Insert shows the text with the composition
  // in it: an outdated one would appear beside the text that it became.
  if (std::exchange(composition, proposed) != proposed) ShowText();
  for (const Keystroke& keystroke : Input::I()->Keystrokes()) {
    // Enter or Escape can end the editing halfway, and the keystrokes after it are then dropped.
    if (isEditing) HandleKeystroke(keystroke);
  }
  if (!isEditing) return;
  Input::I()->StartTyping(Rectangle().ScreenBounds());
  ShowMarks();
}

void InputField::MoveCaret(size_t index, bool selecting) {
  // The limit here lets callers pass `caret + 1` or SIZE_MAX without knowing the length.
  caret = std::min(index, Characters().size());
  if (!selecting) anchor = caret;
  caretMovedAt = Time::Real();
}

void InputField::HandleKeystroke(const Keystroke& keystroke) {
  if (!keystroke.text.empty()) return Insert(Unicode::Decode(keystroke.text));
  if (keystroke.control) return StrikeWithControl(keystroke.key);

  // With characters 1 to 4 selected, Left goes to 1 and Right to 4 rather than one step beyond.
  // With shift, the caret moves on by one and the anchor stays.
  const bool collapses = caret != anchor && !keystroke.shift;
  const size_t previous = caret > 0 ? caret - 1 : 0;
  switch (keystroke.key) {
    case Key::Left: return MoveCaret(collapses ? SelectionStart() : previous, keystroke.shift);
    case Key::Right: return MoveCaret(collapses ? SelectionEnd() : caret + 1, keystroke.shift);
    case Key::Up: return MoveCaret(IndexInNextLine(-1), keystroke.shift);
    case Key::Down: return MoveCaret(IndexInNextLine(1), keystroke.shift);
    case Key::Home: return MoveCaret(0, keystroke.shift);
    case Key::End: return MoveCaret(SIZE_MAX, keystroke.shift);
    case Key::Backspace:
    case Key::Delete:
      // Without a selection, one character is selected first, and inserting nothing then erases
      // it. At either end of the text the move is cut short, the selection stays empty and nothing
      // changes.
      if (caret == anchor) MoveCaret(keystroke.key == Key::Delete ? caret + 1 : previous, /*selecting=*/true);
      return Insert({});
    case Key::Enter:
      if (multiLine) return Insert(U"\n");
      EndEditing();
      return onSubmit();
    case Key::Escape: return EndEditing();
    default: return;
  }
}

void InputField::StrikeWithControl(Key key) {
  if (key == Key::A) {
    MoveCaret(0, /*selecting=*/false);
    MoveCaret(SIZE_MAX, /*selecting=*/true);
  } else if (key == Key::V) {
    Insert(Unicode::Decode(Clipboard::Get()));
  } else if ((key == Key::C || key == Key::X) && caret != anchor && content != Content::Password) {
    Clipboard::Set(Unicode::Encode(Characters().substr(SelectionStart(), SelectionEnd() - SelectionStart())));
    if (key == Key::X) Insert({});
  }
}

// Replaces the selection.
void InputField::Insert(std::u32string_view added) {
  std::u32string characters = Characters();
  size_t index = SelectionStart();
  characters.erase(index, SelectionEnd() - index);
  // The selection is gone by now, so a full field can still have a part replaced. A refused
  // character is skipped, but the limit ends the loop: pasting "1a234" into an empty Digits field
  // with a limit of 3 gives "123".
  for (const char32_t character : added) {
    const char32_t allowed = Validate(characters, index, character);
    if (allowed == 0) continue;
    if (IsTooLong(characters + allowed)) break;
    characters.insert(index++, 1, allowed);
  }
  // Set before SetText, which limits both to the stored text and shows it with the composition at
  // `caret`.
  caret = anchor = index;
  caretMovedAt = Time::Real();
  SetText(Unicode::Encode(characters));
}

char32_t InputField::Validate(std::u32string_view before, size_t index, char32_t added) const {
  // This comes before `onValidateInput`, so below the space a validator gets only the newline, and
  // that only in a multi-line field.
  if (added < U' ' && !(multiLine && added == U'\n')) return 0;
  if (onValidateInput) return onValidateInput(Unicode::Encode(before), index, added);
  const bool isDigit = added >= U'0' && added <= U'9';
  const bool isLetter = (added >= U'a' && added <= U'z') || (added >= U'A' && added <= U'Z');
  if (content == Content::Digits) return isDigit ? added : 0;
  return content != Content::Alphanumeric || isDigit || isLetter ? added : 0;
}

}  // namespace Qel
