#pragma once

#include "home/account/LocationUtility.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;

class TransferLocationMeasuringView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Button> btnCancel;
};

// Finds out where the device is, and tells the player if that has failed. It answers with the reading in any case.
class TransferLocationMeasuringPresenter final
    : public AwaitUnitPresenter<TransferLocationMeasuringView, Unit, LocationUtility::LocationInfo> {
 public:
  void OnPressBackKey() override { reading.Cancel(); }

  // With the player's permission: opens the screen and returns the place, or nothing if there is none.
  static Task<std::optional<LocationUtility::LocationInfo>> FindPlace(UIOwner owner);

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Measuring();

  Task<LocationUtility::LocationInfo> reading;
};

}  // namespace Qel
