/*
 * Shows a booked draw of a gang or costume to the gang's music, then hands back to the lobby. Run
 * settles the gang first, since both the resources and the music depend on it, and GangGachaResult
 * later finds it with the same function. A failure in Show is logged, and the release, the fade
 * and the return follow all the same.
 */
#include "home/gacha/StateGachaGang.h"

#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/gacha/GangGachaResult.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "proto/tables/Bgm.pb.h"
#include "proto/tables/GangData.pb.h"
#include "shell/settings/AccountManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

namespace {

// The last chorus of the gang's battle music. It is left out while the player broadcasts.
void PlayClimax(int32_t gangId) {
  const auto* gang = GangDataCatalog::I()->FindById(gangId);
  const auto* music = gang ? BgmCatalog::I()->FindById(gang->battlebgmid1()) : nullptr;
  if (!music || AccountManager::I()->config.sound.isDeliveryMode) return;
  constexpr std::string_view Folder = "Battle/";
  const std::string& file = music->file();
  // "Battle/abc" loses its 7 leading characters and gives "Sound/BGM/Home/abc_climax"; a file
  // without the folder is used whole.
  const std::string_view name = std::string_view(file).substr(file.starts_with(Folder) ? Folder.size() : 0);
  SoundManager::I()->ChangeBgm(fmt::format("Sound/BGM/Home/{}_climax", name), /*fadeOutSec=*/0.3f, /*fadeInSec=*/0);
}

}  // namespace

Task<> StateGachaGang::Run() {
  const int32_t gangId = GangGachaResult::GangToShow(regulation->playGachaResult.Body()).id();
  co_await ResourceManager::I()->LoadResourcesForGachaGang(gangId);
  PlayClimax(gangId);
  // Try turns an exception into an outcome. Without it the resources would stay loaded and Return
  // would not be reached.
  const Outcome<void> shown = co_await Try(Show());
  if (!shown) Log::Warning("the draw can't be shown: {}", Log::Describe(shown.failure));
  ResourceManager::I()->ReleaseGachaGangResource();
  co_await UIManager::I()->uiTransitionFade->BeginAsync({});
  Return();
}

Task<> StateGachaGang::Show() {
  const auto screen =
      co_await UIManager::I()->AddAsync<GangGachaResult>(UI::Canvas::Common, "UI/Home/Gacha/GangDraw", this);
  co_await screen->Show(regulation->playGachaResult);
}

}  // namespace Qel
