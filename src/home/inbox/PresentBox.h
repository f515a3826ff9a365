#pragma once

#include <vector>

#include "proto/Forward.h"
#include "ui/framework/screens/Presenter.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {

class Button;
class DailyLoginBonusChooseDialog;
class PresentList;
class TabPanels;

class PresentBoxView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<TabPanels> tabs;  // the presents, then the history
  Ref<PresentList> presentList;
  Ref<PresentList> historyList;
  Ref<Button> receiveAllButton;
  Ref<Button> closeButton;
  Ref<DailyLoginBonusChooseDialog> dailyBonusChooseDialog;
};

// The player's presents: those that wait to be received, with the next day's login bonus, and those of the past. What
// is received goes to the UserData, whoever shows the player's money hears of it there.
class PresentBoxPresenter final : public UnitPresenter<PresentBoxView> {
 private:
  using Present = ::Home::GetPresent_Present;

  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;

  void ShowReceiveAll() const;
  Task<> ReceivePresents(std::vector<Present> presents);
  Task<> ShowHistory();
  Task<> ChooseLoginBonus(::common::DailyLoginBonus bonus);
  Task<> SetLoginBonus(::common::DailyLoginBonus bonus, int rewardIndex);
  Task<> CloseBox();
  void OnPressBackKey() override { WhileBusy(*view, CloseBox()); }

  bool isHistoryLoaded = false;
  bool hasReceived = false;  // since the badges were asked for
};

}  // namespace Qel
