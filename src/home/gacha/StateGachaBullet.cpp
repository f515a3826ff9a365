/*
 * Plays a booked draw of cards and lets the player repeat it before the lobby comes back. Run
 * loads the resources, catches what fails in Show, and then releases, fades and returns all the
 * same. Show loops over the draws: each is added to the gains and played, and DrawAgain supplies
 * the next one or ends the loop.
 */
#include "home/gacha/StateGachaBullet.h"

#include "assets/ResourceManager.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/gacha/BulletGachaScreen.h"
#include "home/gacha/GachaMenu.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/enumeration.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

Task<> StateGachaBullet::Run() {
  co_await ResourceManager::I()->LoadResourcesForGachaBullet();
  const Outcome<void> shown = co_await Try(Show());
  if (!shown) Log::Warning("the draw can't be shown: {}", Log::Describe(shown.failure));
  ResourceManager::I()->ReleaseGachaBulletResource();
  co_await UIManager::I()->uiTransitionFade->BeginAsync({});
  Return();
}

Task<> StateGachaBullet::Show() {
  const Ref<SceneObject> screen =
      co_await UIManager::I()->AddAsync(UI::Canvas::Common, "UI/Home/Gacha/BulletDraw", this);
  const Ref<BulletGachaResult> result = screen->Get<BulletGachaResult>();
  const Ref<BulletGachaDrawAnimation> animation = screen->GetInChildren<BulletGachaDrawAnimation>(Inactive::Include);
  // The stage is loaded while the fade still covers the screen.
  co_await animation->LoadStage();
  UIManager::I()->uiTransitionFade->End();

  GachaGains gains;
  std::optional<BulletGachaAnswer> draw = regulation->playGachaResult;
  while (draw) {
    gains.Add(draw->Body());
    co_await animation->Play(*draw);
    // A draw of one card goes straight to the gains; one of ten first shows its result and can be
    // repeated.
    const bool isSingle = draw->Body().bulletoverwrite_size() <= 1;
    draw = isSingle ? std::nullopt : co_await DrawAgain(result, *draw);
  }
  co_await result->ShowGains(std::move(gains));
}

Task<std::optional<BulletGachaAnswer>> StateGachaBullet::DrawAgain(Ref<BulletGachaResult> result,
                                                                   BulletGachaAnswer last) const {
  const PlayBulletGachaParam param = regulation->playGachaParam;
  const auto gacha = co_await Try(GachaNetworkClient::LoadBulletGacha(param.gachaId));
  // A lookup that failed, a gacha missing from the list and one that isn't VALID all count as not
  // offered.
  bool isOffered = gacha && *gacha.value && (*gacha.value)->gachastatus() == ::Home::GetBulletGacha::VALID;
  while (co_await result->Show(last, isOffered)) {
    if (!co_await ConfirmDraw(param)) continue;
    // A draw that fails leads back to the same result, and only an expired gacha also withdraws
    // the offer.
    BulletGachaAnswer next = co_await UserData::I()->Keep(GachaNetworkClient::PlayBulletGacha(param));
    if (next.Succeeded()) co_return next;
    if (next.Result() == ::enm::ERROR_PASSED_DATE) {
      isOffered = false;
      co_await DialogHelper::ShowInformationDialog(TextOf(TextUIGacha::BULLET_GACHA_ERROR_GACHA_EXPIRED),
                                                   UI::Canvas::Modal);
    }
  }
  co_return std::nullopt;
}

}  // namespace Qel
