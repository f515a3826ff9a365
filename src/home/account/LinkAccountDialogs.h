#pragma once

#include "online/user/AccountRecords.h"
#include "ui/framework/screens/AwaitPresenter.h"
#include "ui/framework/widgets/PictureSlot.h"

// The questions of the account link.
namespace Qel {

class Button;
class Text;

// An account that could be linked or taken over.
class AccountCard final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // The player's own; a device without an account shows what a new one begins with.
  void ShowCurrent();
  void ShowLinked(const AccountInfo& account);

 private:
  void Show(const std::string& name, int32_t rankId, const std::string& date);

  PictureSlot battleRankIconImage;
  Ref<Text> accountNameText;
  Ref<Text> lastLoginDateText;
};

class LinkAccountConfirmDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<AccountCard> account;
  Ref<Button> LinkButton;
  Ref<Button> CancelButton;
};

// Asks whether to link the player's account.
class LinkAccountConfirmDialogPresenter final : public AwaitUnitPresenter<LinkAccountConfirmDialogView, Unit, bool> {
 public:
  void OnPressBackKey() override { CloseWith(false); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
};

enum class LinkAccountChoice {
  OldAccount,  // take over the linked one
  NewAccount,  // link the player's own in its place
  Cancel,
};

class LinkAccountChooseDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<AccountCard> newAccount;
  Ref<Button> NewAccountLinkButton;
  Ref<AccountCard> oldAccount;
  Ref<Button> OldAccountLinkButton;
  Ref<Button> CloseButton;
};

// Asks which account is to go on, if the person has linked another one.
class LinkAccountChooseDialogPresenter final
    : public AwaitUnitPresenter<LinkAccountChooseDialogView, AccountInfo, LinkAccountChoice> {
 public:
  void OnPressBackKey() override { CloseWith(LinkAccountChoice::Cancel); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
