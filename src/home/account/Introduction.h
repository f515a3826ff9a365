#pragma once

#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class UIOPMovie;

class IntroductionView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<UIOPMovie> movie;
};

// Plays the opening movie, which a tap lets the player skip. It answers when the movie has ended, or can't be played.
class IntroductionPresenter final : public AwaitUnitPresenter<IntroductionView> {
 public:
  void OnPressBackKey() override;

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Play();
};

}  // namespace Qel
