#pragma once

#include <array>

#include "app/states/IntroductionCause.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

// The title screen.
class ActivationView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;
  // Tells a player who had an account what has become of it.
  void ShowCause(IntroductionCause cause) const;

  Ref<Button> btnStart;
  Ref<Button> btnTakeOver;
  Ref<Button> btnContact;
  Ref<Text> txtVersion;
  Ref<Text> txtInquiryCode;

 private:
  Ref<SceneObject> rootNotice;
  std::array<Ref<SceneObject>, 3> notices;  // one for each cause but the first
};

// The title screen's presenter. It returns when the player chooses to start a new game. It also leads to the two other
// ways to get an account: a transfer from another device, and customer support.
class ActivationPresenter final : public AwaitUnitPresenter<ActivationView, IntroductionCause> {
 public:
  void OnPressBackKey() override;

 private:
  void Setup() override;
  Task<> Prepare() override;
  Task<> StartNewGame();
  Task<> TakeOver();
  Task<> OfferContact();
  Task<> Contact();
  void ShowAccount() const;
};

}  // namespace Qel
