/*
 * Lets the player type past a length limit and cuts the text when the editing ends.
 * CorrectedInputField also filters typed characters and reports the cut text on the way, while
 * InputFieldExtension only takes over the limit of the field beside it. PlaceholderRoot passes its
 * own enabling and disabling on to a list of graphics.
 */
#include "ui/framework/widgets/CorrectedInputField.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"
#include "ui/framework/widgets/WordCheck.h"

namespace Qel {
namespace {

// Beside an InputField: the player may write beyond its limit, and the text is cut when the editing ends.
class InputFieldExtension final : public Component {
  void OnCreate() override {
    InputField& field = *object->Get<InputField>();
    // The field's own limit is taken away, or it would stop the typing there. The callback keeps
    // the old number.
    const int limit = std::exchange(field.characterLimit, 0);
    field.onEndEdit.Add(
        this, [&field, limit](const std::string& text) { field.SetText(WordCheck::TrimOverString(text, limit)); });
  }
};

// The placeholder of an InputField that consists of several graphics: they show and hide with it.
class PlaceholderRoot final : public Graphic {
 public:
  void Fields(FieldVisitor& f) override {
    Graphic::Fields(f);
    f("graphics", graphics);
  }

 private:
  // Draws nothing itself; it is a Graphic so that a field can have it as its placeholder.
  Texture* BuildMesh(UiMesh&, float) override { return nullptr; }
  void OnEnable() override {
    Graphic::OnEnable();
    Show(true);
  }
  void OnDisable() override {
    Graphic::OnDisable();
    Show(false);
  }
  void Show(bool on) const {
    for (const Ref<Graphic>& graphic : graphics) graphic->SetEnabled(on);
  }

  std::vector<Ref<Graphic>> graphics;
};

const Registered<CorrectedInputField, InputFieldExtension, PlaceholderRoot> registered;

}  // namespace

void CorrectedInputField::Fields(FieldVisitor& f) {
  f("inputResult", inputResult);
  f("allowLineFeed", allowLineFeed);
  f("lengthLimit", lengthLimit);
}

void CorrectedInputField::OnCreate() {
  const Ref<InputField> field = Field();
  field->onValidateInput = [this](std::string_view, size_t, char32_t added) {
    // A zero character tells the field to drop the one just typed.
    return WordCheck::IsAllowedChar(added, allowLineFeed) ? added : U'\0';
  };
  field->onValueChanged.Add(this, [this](const std::string& text) {
    // Only the shown copy is cut here; the field keeps the rest until the editing ends.
    const std::string shown = WordCheck::TrimOverString(text, lengthLimit);
    if (inputResult) inputResult->SetText(shown);
    onValueChanged(shown);
  });
  field->onEndEdit.Add(this, [this, field](const std::string& text) {
    field->SetText(WordCheck::TrimOverString(text, lengthLimit));
    onEndEdit(field->GetText());
  });
}

// True at the limit as well: with a limit of 5, five plain letters pass and six don't.
bool CorrectedInputField::IsLessThanLimit() const { return WordCheck::TrimOverString(Text(), lengthLimit) == Text(); }

}  // namespace Qel
