#pragma once

#include <vector>

#include "proto/Forward.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class MissionRows;

class MissionListView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<MissionRows> listView;
  Ref<Button> closeButton;
};

// The player's missions by category, with their progress. The reward of a completed one is collected here, and a random
// one can be exchanged for another. The server counts what the player does.
class MissionListPresenter final : public UnitPresenter<MissionListView> {
 private:
  using Mission = ::common::Mission;

  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;

  Task<> ClaimReward(Mission mission);
  Task<> OfferMembership();
  Task<> Randomize(Mission mission);
  Task<> OpenInfo(std::string url) const;
  Task<> CloseMissions();
  void OnPressBackKey() override;

  int changeCount = 0;       // random missions that were exchanged since the last reset
  bool hasReceived = false;  // since the badges were asked for
};

}  // namespace Qel
