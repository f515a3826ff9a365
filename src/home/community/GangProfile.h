#pragma once

#include <vector>

#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class BulletIcon;
class Button;
class FollowerListItem;

class GangProfileView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<FollowerListItem> player;
  std::vector<Ref<BulletIcon>> bulletIcons;
  Ref<Button> closeButton;
};

// A player's card: their gang and rank, who follows them, and the main cards. Anything that shows players opens it:
//   co_await GangProfilePresenter::ShowProfile(userId, view->owner);
class GangProfilePresenter final : public AwaitUnitPresenter<GangProfileView, int64_t> {
 public:
  // Ends when the card has closed, or couldn't open.
  static Task<> ShowProfile(int64_t userId, UIOwner owner);

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void OnPressBackKey() override { CloseWith(); }
};

}  // namespace Qel
