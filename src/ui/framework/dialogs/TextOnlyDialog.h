#pragma once

#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Text;

// A message without buttons.
class TextOnlyDialog final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Text> message;
};

struct TextOnlyDialogContent {
  std::string message;
};

// It stays until its opener calls CloseView, and then calls OnClosed. DialogHelper opens it.
class TextOnlyDialogPresenter final : public BasePresenter<TextOnlyDialog, TextOnlyDialogContent> {
 public:
  void UpdateText(const std::string& message);
  void OnPressBackKey() override;

 private:
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
