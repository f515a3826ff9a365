#pragma once

#include <memory>

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class DailyLoginBonusChoice;
class RewardIcon;
class Text;

class LoginBonus1DayView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<RewardIcon> bonusIconImage;
  Ref<Text> bonusNumText;
  Ref<SceneObject> bonusChoiceSection;  // only a daily bonus has it
  Ref<DailyLoginBonusChoice> tomorrowBonus;
  Ref<Button> closeButton;
};

// One of the two is null.
struct LoginBonus1DayParams {
  std::shared_ptr<const ::common::DailyLoginBonus> dailyLoginBonus;
  std::shared_ptr<const ::Home::GetPopup_LoginBonus> loginBonus;
};

// Shows what today's login has brought, and lets the player choose what tomorrow's will bring. The choice counts when
// the player closes the screen with its button.
class LoginBonus1DayPresenter final : public AwaitUnitPresenter<LoginBonus1DayView, LoginBonus1DayParams> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  Task<> SaveChoiceAndClose();
};

}  // namespace Qel
