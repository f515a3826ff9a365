#pragma once

#include "online/net/INetworkDialogs.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

// Reports a failed request. It works without any text from the server.
class NetworkDialog final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;
  void Fill(const NetworkDialogContent& content) const;

  Ref<Button> btnRetry;
  Ref<Button> btnCancel;
  Ref<Button> btnClose;
  Ref<Button> btnCopy;
  Ref<Button> btnReport;

 private:
  void OnCreate() override;

  Ref<Text> message;
  Ref<Text> errorCode;
};

// Answers true for Retry. NetworkDialogs opens it.
class NetworkDialogPresenter final : public AwaitUnitPresenter<NetworkDialog, NetworkDialogContent, bool> {
 public:
  void OnPressBackKey() override { CloseWith(false); }

 private:
  void Setup() override;
  Task<> Prepare() override;
  Task<> Copy();
  Task<> Report();
  std::string ReportText() const;
};

}  // namespace Qel
