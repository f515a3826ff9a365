#pragma once

#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;

// Opens this program's page in its store.
Task<> OpenStore();

// Tells that this version of the program is too old.
class UpdateDialog final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Button> btnStore;
  Ref<Button> btnClose;
};

// Opens the store's page as often as it is asked to; only Close and the back key end it. NetworkDialogs opens it.
class UpdateDialogPresenter final : public AwaitUnitPresenter<UpdateDialog> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  void Setup() override;

  Task<> openingStore;
};

}  // namespace Qel
