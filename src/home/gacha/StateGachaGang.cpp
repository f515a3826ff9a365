#include "home/gacha/StateGachaGang.h"

#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/gacha/GangGachaResult.h"
#include "proto/tables/GangData.pb.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

std::optional<int32_t> StateGachaGang::ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const {
  return isDeliveryMode ? gang.homebgmid2() : gang.homebgmid1();
}

Task<> StateGachaGang::Run() {
  const int32_t gangId = GangGachaResult::GangToShow(regulation->playGachaResult.Body()).id();
  co_await ResourceManager::I()->LoadResourcesForGachaGang(gangId);
  SoundManager::I()->PlayBgmByCharacterAndDeliveryMode(gangId);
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
