#pragma once

#include "engine/object/Event.h"
#include "engine/ui/controls/InputField.h"

namespace Qel {

// Beside an InputField: refuses invalid characters as they are typed, and cuts the text to a limit. While the player
// writes, the field keeps the whole text, and `inputResult` shows what will remain.
class CorrectedInputField final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<InputField> Field() const { return object->Get<InputField>(); }
  const std::string& Text() const { return Field()->GetText(); }
  bool IsLessThanLimit() const;

  int lengthLimit = 0;  // in UTF-16 units; 0 for none
  Event<const std::string&> onValueChanged;
  Event<const std::string&> onEndEdit;

 private:
  void OnCreate() override;

  Ref<Qel::Text> inputResult;  // may be missing
  bool allowLineFeed = false;
};

}  // namespace Qel
