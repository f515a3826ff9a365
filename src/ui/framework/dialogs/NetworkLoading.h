#pragma once

#include "ui/framework/screens/Presenter.h"

namespace Qel {

// A screen that blocks touches, with a spinner: that of HomeUI::NETWORK_LOADING and of MASTERDATA_LOADING.
class NetworkLoading final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> spinner;  // turns for as long as it is shown
};

// Shows the spinner only after a short delay, so that it doesn't flash during quick requests.
class NetworkLoadingPresenter final : public UnitPresenter<NetworkLoading> {
 public:
  void Show();
  void Hide();

 private:
  static constexpr float WaitTime = 0.5f;
  static constexpr float IgnoreWaitTime = 0.1f;  // a Show so soon after a Hide is the same wait going on

  bool IsSupportBackKey() const override { return false; }
  Task<> ShowSpinnerLater();

  std::optional<double> lastHideTime;
  Task<> waiting;
};

}  // namespace Qel
