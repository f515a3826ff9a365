#pragma once

#include "ui/framework/manager/UI.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;

namespace AccountLink {

enum class LinkStatus : int32_t {
  None,
  NeedToStoreCode,  // the player wants the link, which can be made only after the login
  Succeeded,
  Failed,
};

struct Result {
  LinkStatus status = LinkStatus::None;
  bool isMigrated = false;  // the device now holds the account that was linked before
};

// Tells the player that the account is not linked.
Task<> TellFailure(UI::Canvas canvas);

}  // namespace AccountLink

// Offers to link the account to the platform's games service.
class LinkAccountView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Button> LinkPlayGamesButton;
  Ref<Button> CloseButton;
};

// Signs the person in, and links the player's account or takes over the one that they have linked before. On a device
// without an account it only notes that the new one is to be linked. It stays open after a failure.
class LinkAccountPresenter final : public AwaitUnitPresenter<LinkAccountView, Unit, AccountLink::Result> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  void Setup() override;
  LoadSet RequiredMasterData() const override;
  Task<> PressLinkButton();
};

}  // namespace Qel
