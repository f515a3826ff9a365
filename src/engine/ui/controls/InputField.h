#pragma once

#include <functional>

#include "engine/scene/BoundEvent.h"
#include "engine/ui/controls/Selectable.h"

namespace Qel {

class EditMarks;
class Text;
struct Keystroke;

// An editable text field that supports the system's input method. Its Text slides within its parent to keep the caret
// in view, so that parent needs a Mask.
class InputField : public Selectable, public IDragHandler {
 public:
  enum class Content { Any, Digits, Alphanumeric, Password };
  // Gets the text so far, and where a typed or pasted character would go. Returns what goes there; 0 for nothing.
  using Validator = std::function<char32_t(std::string_view text, size_t index, char32_t added)>;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  const std::string& GetText() const { return text; }
  // Cuts it to the limit, and raises onValueChanged if that is a change.
  void SetText(const std::string& newText);
  void SetTextWithoutNotify(const std::string& newText);

  bool IsEditing() const { return isEditing; }
  void BeginEditing();
  // Raises onEndEdit, if it was being edited.
  void EndEditing();

  void OnPointerClick(const PointerEvent& event) override;
  void OnDeselect() override;
  bool TakesDrag(const PointerEvent&) const override { return isEditing; }
  void OnBeginDrag(const PointerEvent& event) override { MoveCaret(IndexAt(event.pressPosition), /*selecting=*/false); }
  void OnDrag(const PointerEvent& event) override { MoveCaret(IndexAt(event.position), /*selecting=*/true); }

  int characterLimit = 0;  // in UTF-16 units; 0 for none
  Content content = Content::Any;
  Validator onValidateInput;  // in place of the check by `content`
  BoundEvent<const std::string&> onValueChanged;
  BoundEvent<const std::string&> onEndEdit;  // by Enter, Escape, a press elsewhere, or being hidden
  Event<> onSubmit;                          // by Enter, after onEndEdit

 private:
  void OnCreate() override;
  void OnDisable() override;

  // InputField.cpp
  void HandleKeystroke(const Keystroke& keystroke);
  void StrikeWithControl(Key key);
  void Insert(std::u32string_view added);
  char32_t Validate(std::u32string_view before, size_t index, char32_t added) const;
  bool IsTooLong(std::u32string_view characters) const;
  void MoveCaret(size_t index, bool selecting);
  std::u32string Characters() const;
  size_t SelectionStart() const { return std::min(caret, anchor); }
  size_t SelectionEnd() const { return std::max(caret, anchor); }

  // InputFieldView.cpp
  void ShowText();
  void ShowMarks();
  void SlideTo(const Rect& caretPlace);
  size_t IndexAt(Vec2 screenPoint) const;
  size_t IndexInNextLine(int linesDown) const;

  std::string text;
  bool multiLine = false;
  Ref<Text> textComponent;
  Ref<Graphic> placeholder;  // enabled while there is no text

  bool isEditing = false;
  size_t caret = 0;   // these two count characters
  size_t anchor = 0;  // the other end of the selection
  std::u32string composition;
  double caretMovedAt = 0;
  Vec2 slide;
  Ref<EditMarks> marks;
};

}  // namespace Qel
