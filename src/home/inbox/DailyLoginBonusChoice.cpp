/*
 * Fills a row of toggles with the rewards on offer for the next day, and works out whether the
 * player has picked another one. Show has to run first, as it keeps the old index and the deadline
 * with which Changed compares. Sending the new index to the server is a separate step,
 * SetNextDayLoginBonus, left to the caller.
 */
#include "home/inbox/DailyLoginBonusChoice.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/RewardIcon.h"

namespace Qel {

// One of the rewards.
class DailyLoginBonusItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("toggle", toggle);
    f("rewardIconImage", rewardIconImage);
    f("rewardCountText", rewardCountText);
    f("vipLockRoot", vipLockRoot);
  }

  void Show(const ::common::Reward& reward, bool isSelected, bool isLocked) const {
    rewardIconImage->Show(reward);
    rewardCountText->SetText(ProtocolEx::CountString(reward));
    toggle->Toggle(isSelected);
    toggle->SetInteractable(!isLocked);
    vipLockRoot->SetActive(isLocked);
  }

  Ref<ButtonToggle> toggle;

 private:
  Ref<RewardIcon> rewardIconImage;
  Ref<Text> rewardCountText;
  Ref<SceneObject> vipLockRoot;
};

namespace {

const Registered<DailyLoginBonusItem, DailyLoginBonusChoice> registered;

// Counted from zero, like the rewards in the bonus.
constexpr int MembersChoice = 2;

}  // namespace

void DailyLoginBonusChoice::Fields(FieldVisitor& f) { f("loginBonusItems", loginBonusItems); }

void DailyLoginBonusChoice::Show(const ::common::DailyLoginBonus& bonus) {
  nextDayRewardIdx = bonus.nextdayrewardidx();
  changeableDate = bonus.changeabledate();
  const bool isMember = UserManager::I()->IsVipUser();
  for (int i = 0; i < std::ssize(loginBonusItems); ++i) {
    // With two rewards and three items, the item at index 2 is hidden, and no reward is read for
    // it.
    const bool exists = i < bonus.nextdayreward_size();
    loginBonusItems[i]->object->SetActive(exists);
    if (exists)
      loginBonusItems[i]->Show(bonus.nextdayreward(i), i == nextDayRewardIdx, i == MembersChoice && !isMember);
  }
}

std::optional<int> DailyLoginBonusChoice::Changed() const {
  const auto chosen = std::ranges::find_if(loginBonusItems, [](const auto& item) { return item->toggle->IsOn(); });
  // If no toggle is on, this is the number of items and not a valid index, hence the test against
  // end() below.
  const auto index = static_cast<int>(chosen - loginBonusItems.begin());
  // The deadline itself is already too late: with a changeableDate of 1000, a choice counts at 999
  // but not at 1000. As the field starts at 0, nothing counts before Show.
  const bool isTooLate = ServerDateTime::I()->NowUnixTime() >= changeableDate;
  if (chosen == loginBonusItems.end() || index == nextDayRewardIdx || isTooLate) return std::nullopt;
  return index;
}

Task<bool> SetNextDayLoginBonus(int dailyLoginBonusId, int rewardIndex) {
  ::Home::SetNextDayLoginBonus::Req request;
  request.set_dailyloginbonusid(dailyLoginBonusId);
  request.set_rewardidx(rewardIndex);
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::SetNextDayLoginBonus>(HomeRequestOption::Cancellation(), request);
  co_return answer.Succeeded();
}

}  // namespace Qel
