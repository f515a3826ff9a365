#include "home/lobby/BattleRankUpDialog.h"

#include "battle/hud/deck/BulletIcon.h"
#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/enumeration.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/LockedService.pb.h"
#include "tutorial/TutorialManager.h"

namespace Qel {
namespace {

const Registered<BattleRankUpDialogView, BattleRankUpDialogPresenter> registered;

}  // namespace

void BattleRankUpDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("BeforeBattleRankImage", BeforeBattleRankImage.image);
  f("AfterBattleRankImage", AfterBattleRankImage.image);
  f("AfterBattleRankEffectImage", AfterBattleRankEffectImage.image);
  f("UnlockBulletIcons", UnlockBulletIcons);
  f("UnlockBulletText", UnlockBulletText);
  f("UnlockBulletIconBlock", UnlockBulletIconBlock);
  f("UnlockFunctionText", UnlockFunctionText);
  f("UnlockBlock", UnlockBlock);
  f("CloseButton", CloseButton);
}

LoadSet BattleRankUpDialogPresenter::RequiredMasterData() const {
  return {BattleRankCatalog::I(), BulletDataCatalog::I(), LockedServiceCatalog::I(), Texts(TextType::TextBullet),
          Texts(TextType::TextAccount)};
}

void BattleRankUpDialogPresenter::Setup() {
  view->CloseButton->onClick.Add(this, &BattleRankUpDialogPresenter::OnPressBackKey);
  view->OnViewOpened.Add(
      this, [] { TutorialManager::PlayUnlessCleared(::enm::TUTORIAL_ID_HOME_RANKUP, TutorialTrigger::RankUp); });
}

Task<> BattleRankUpDialogPresenter::Prepare() {
  const std::string before =
      BattleRankExt::ImageFilePath(BattleRankCatalog::I()->GetById(input.BeforeRankId), /*isSmall=*/false);
  const std::string after =
      BattleRankExt::ImageFilePath(BattleRankCatalog::I()->GetById(input.AfterRankId), /*isSmall=*/false);
  view->BeforeBattleRankImage.Load(before);
  view->AfterBattleRankImage.Load(after);
  view->AfterBattleRankEffectImage.Load(after);
  view->UnlockBlock->SetActive(false);
  ShowUnlockedBullets();
  ShowUnlockedServices();
  co_await All(view->BeforeBattleRankImage.Loading(), view->AfterBattleRankImage.Loading(),
               view->AfterBattleRankEffectImage.Loading());
  const Ref<HomeGangManager> gangs = HomeGangManager::I();
  if (gangs && gangs->Own) gangs->Own->Say(SoundDefine::VoiceGroupId::Menu_Rank_Up);
}

// Shows the rarest cards, as many as there are icons.
void BattleRankUpDialogPresenter::ShowUnlockedBullets() const {
  std::vector<const ::BulletData::Item*> bullets;
  std::ranges::copy_if(BulletDataCatalog::I()->List(), std::back_inserter(bullets),
                       [this](const auto* bullet) { return bullet->unlockrank() == input.AfterRankId; });
  view->UnlockBulletIconBlock->SetActive(!bullets.empty());
  if (bullets.empty()) return;
  std::ranges::stable_sort(bullets, std::greater(), &::BulletData::Item::rarity);
  for (size_t i = 0; i < view->UnlockBulletIcons.size(); ++i) {
    const Ref<BulletIcon>& icon = view->UnlockBulletIcons[i];
    icon->object->SetActive(i < bullets.size());
    if (i < bullets.size()) icon->Setup(bullets[i]);
  }
  view->UnlockBulletText->SetText(
      TextOf(TextUICommon::BATTLE_RANK_UP_UNLOCKED_BULLET, BulletDataExt::Name(*bullets.front()), bullets.size()));
  view->UnlockBlock->SetActive(true);
}

void BattleRankUpDialogPresenter::ShowUnlockedServices() const {
  std::string services;
  for (const auto* service : LockedServiceCatalog::I()->GetByBattleRankId(input.AfterRankId))
    services += (services.empty() ? "" : "\n") + TextOf(TextType::TextAccount, service->unlocktext());
  view->UnlockFunctionText->SetText(services);
  view->UnlockFunctionText->object->SetActive(!services.empty());
  if (!services.empty()) view->UnlockBlock->SetActive(true);
}

}  // namespace Qel
