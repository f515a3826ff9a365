#pragma once

#include <memory>

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class DialogItemListItem;
class Text;

class AccountLevelUpDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Text> levelText;
  Ref<DialogItemListItem> reward;
  Ref<DialogItemListItem> vipReward;
  Ref<SceneObject> vipLockRoot;  // over what only members get
  Ref<Button> closeButton;
};

// Celebrates an account level that the player has reached, and shows its rewards.
class AccountLevelUpDialogPresenter final
    : public AwaitUnitPresenter<AccountLevelUpDialogView,
                                std::shared_ptr<const ::Home::GetBattleResult_Res_AccountReward>> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
