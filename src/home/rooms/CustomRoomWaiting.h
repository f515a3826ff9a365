#pragma once

#include "ui/framework/screens/Presenter.h"

namespace Qel {

// Shown while a room's battle is prepared. The mini game is open with it, and the player can't leave.
class CustomRoomWaitingPresenter final : public UnitPresenter<BaseView> {
 private:
  void OnDestroy() override;
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  bool IsSupportBackKey() const override { return false; }
};

}  // namespace Qel
