#pragma once

#include <memory>

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class LoginPopupView final : public BaseView {};

// What the player has to see before playing, one after another: login bonuses, news, what the last battle has brought,
// and the end of a membership. It shows nothing of its own, but keeps fingers off the lobby. A screen that fails is
// left out, since nobody may be kept out of the lobby. The input is the battle's result, which may be null.
class LoginPopupPresenter final
    : public AwaitUnitPresenter<LoginPopupView, std::shared_ptr<const ::Home::GetBattleResult_Res>, bool> {
 public:
  // From start to end, for the lobby.
  static Task<> Show(UIOwner owner, Input battleResult);

  void OnPressBackKey() override {}  // each of its screens takes the key

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;

  Task<> ProcessLoginPopups();
  Task<> ShowLoginBonuses();
  Task<> ShowNews();
  Task<> ShowAccountLevels();
  Task<> ShowBattleRank();
  Task<> ShowFullVaults();
  Task<> ShowMembership();

  std::shared_ptr<const ::Home::GetPopup_Res> popupParams;
};

}  // namespace Qel
