#pragma once

#include <array>

#include "app/states/IntroductionCause.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

// The title.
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

// Answers when the player wants to start a new game. The two other ways to an account lead from here: the transfer
// from another device, and the support.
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
