#pragma once

#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

// Reports a failed download of the master data.
class MasterDataDialog final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Text> message;
  Ref<Text> debugMessage;
  Ref<Button> btnRetry;
  Ref<Button> btnCopy;
};

struct MasterDataDialogContent {
  std::string message;
  std::string debugMessage;
};

// The only answer is true, which means to try again.
class MasterDataDialogPresenter final : public AwaitUnitPresenter<MasterDataDialog, MasterDataDialogContent, bool> {
 public:
  void OnPressBackKey() override { CloseWith(true); }

 private:
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
