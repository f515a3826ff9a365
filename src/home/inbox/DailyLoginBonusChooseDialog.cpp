#include "home/inbox/DailyLoginBonusChooseDialog.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/net/ProtocolEx.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/RewardIcon.h"

namespace Qel {
namespace {

const Registered<DailyLoginBonusItem, DailyLoginBonusChooseDialog> registered;

constexpr int MembersChoice = 2;

}  // namespace

void DailyLoginBonusItem::Fields(FieldVisitor& f) {
  f("toggle", toggle);
  f("rewardIconImage", rewardIconImage);
  f("rewardCountText", rewardCountText);
  f("vipLockRoot", vipLockRoot);
}

void DailyLoginBonusItem::Show(const ::common::Reward& reward, bool isSelected, bool isLocked) const {
  rewardIconImage->Show(reward);
  rewardCountText->SetText(ProtocolEx::CountString(reward));
  toggle->Toggle(isSelected);
  toggle->SetInteractable(!isLocked);
  vipLockRoot->SetActive(isLocked);
}

void DailyLoginBonusChooseDialog::Fields(FieldVisitor& f) {
  f("loginBonusItems", loginBonusItems);
  f("decideButton", decideButton);
  f("closeButton", closeButton);
}

void DailyLoginBonusChooseDialog::OnCreate() {
  decideButton->onClick.Add(this, [this] { Close(true); });
  closeButton->onClick.Add(this, [this] { Close(false); });
}

void DailyLoginBonusChooseDialog::OnEnable() { UIManager::I()->RegisterBackKeyHandler(this); }

void DailyLoginBonusChooseDialog::OnDisable() {
  if (UIManager::IsValid()) UIManager::I()->UnregisterBackKeyHandler(this);
}

void DailyLoginBonusChooseDialog::Close(bool hasDecided) {
  if (decision) decision->Set(hasDecided);
}

Task<std::optional<int>> DailyLoginBonusChooseDialog::Choose(::common::DailyLoginBonus bonus) {
  object->SetActive(true);
  const bool isMember = UserManager::I()->IsVipUser();
  for (int i = 0; i < std::ssize(loginBonusItems); ++i) {
    const bool exists = i < bonus.nextdayreward_size();
    loginBonusItems[i]->object->SetActive(exists);
    if (!exists) continue;
    loginBonusItems[i]->Show(bonus.nextdayreward(i), i == bonus.nextdayrewardidx(), i == MembersChoice && !isMember);
  }
  const bool hasDecided = co_await decision.emplace(this).Answer();
  object->SetActive(false);
  if (!hasDecided || ServerDateTime::I()->NowUnixTime() >= bonus.changeabledate()) co_return std::nullopt;

  const auto chosen = std::ranges::find_if(loginBonusItems, [](const auto& item) { return item->toggle->IsOn(); });
  const auto index = static_cast<int>(chosen - loginBonusItems.begin());
  if (chosen == loginBonusItems.end() || index == bonus.nextdayrewardidx()) co_return std::nullopt;
  co_return index;
}

}  // namespace Qel
