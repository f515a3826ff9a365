/*
 * Runs the mini game for as long as the waiting window is open. Opening the view starts it with
 * the current user's data in custom battle mode, and closing the view ends it. The bullet tables
 * and the player's own bullets are requested through the loading hooks.
 */
#include "home/rooms/CustomRoomWaiting.h"

#include "battle/session/ProtocolExBattle.h"
#include "minigame/UIMiniGame.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/enumeration.pb.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<CustomRoomWaitingPresenter> registered;

}  // namespace

void CustomRoomWaitingPresenter::Setup() {
  view->OnViewOpen.Add(this, [] {
    UIMiniGame::OpenForMatching(ProtocolEx::ToBattleUser(UserManager::I()->User()), ::enm::BATTLE_MODE_CUSTOM);
  });
  view->OnViewClose.Add(this, [] { UIManager::I()->CloseMiniGame(); });
}

LoadSet CustomRoomWaitingPresenter::RequiredMasterData() const {
  return {GangDataCatalog::I(),  GangPartsDataCatalog::I(),    BulletDataCatalog::I(),
          BulletExpCatalog::I(), BulletLimitBreakCatalog::I(), Texts(TextType::TextBullet)};
}

Task<> CustomRoomWaitingPresenter::Prepare() { co_await UserData::I()->Bullet->Load(/*forceReload=*/false); }

// Closes the mini game too if the window is destroyed while still visible. The manager and the
// view are checked first, as either may be gone by then.
void CustomRoomWaitingPresenter::OnDestroy() {
  if (UIManager::IsValid() && view && view->IsVisible()) UIManager::I()->CloseMiniGame();
}

}  // namespace Qel
