/*
 * Shows an account level with its normal and its VIP reward. Prepare takes both from `input`,
 * hides a reward that isn't there, and waits for the others to be set up before the gang speaks.
 */
#include "home/inbox/AccountLevelUpDialog.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogItemListItem.h"

namespace Qel {
namespace {

const Registered<AccountLevelUpDialogView, AccountLevelUpDialogPresenter> registered;

}  // namespace

void AccountLevelUpDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("levelText", levelText);
  f("reward", reward);
  f("vipReward", vipReward);
  f("vipLockRoot", vipLockRoot);
  f("closeButton", closeButton);
}

LoadSet AccountLevelUpDialogPresenter::RequiredMasterData() const { return LoadSets::Rewards(TextType::TextUIPresent); }

void AccountLevelUpDialogPresenter::Setup() {
  view->closeButton->onClick.Add(this, [this] { CloseWith(); });
}

Task<> AccountLevelUpDialogPresenter::Prepare() {
  view->levelText->SetText(fmt::format("Lv.{}", input->level()));
  // The lock depends on the player and the VIP reward on the input, so a player who isn't VIP sees
  // the reward together with the lock.
  view->vipLockRoot->SetActive(!UserManager::I()->IsVipUser());
  view->reward->object->SetActive(input->has_reward());
  view->vipReward->object->SetActive(input->has_vipreward());
  // An absent reward is only hidden: Setup isn't called with its empty message.
  if (input->has_reward()) co_await view->reward->Setup(input->reward());
  if (input->has_vipreward()) co_await view->vipReward->Setup(input->vipreward());
  const Ref<HomeGangManager> gangs = HomeGangManager::I();
  // The manager or its own gang may be missing, and then the dialog opens without a voice.
  if (gangs && gangs->Own) gangs->Own->Say(SoundDefine::VoiceGroupId::Menu_Level_Up);
}

}  // namespace Qel
