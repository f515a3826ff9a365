#pragma once

#include <memory>
#include <vector>

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class LoginBonusDay;
class Text;

class LoginBonus7DaysView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  PictureSlot bannerImage;
  Ref<Text> periodText;
  std::vector<Ref<LoginBonusDay>> rewardItemList;  // the last is for members
  Ref<Button> closeButton;
  std::string stampSound;
};

// Shows the rewards of the days of a login campaign, and stamps today's.
class LoginBonus7DaysPresenter final
    : public AwaitUnitPresenter<LoginBonus7DaysView, std::shared_ptr<const ::Home::GetPopup_SevenDaysLoginBonus>> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void StampToday() const;
};

}  // namespace Qel
