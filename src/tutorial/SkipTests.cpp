// The tests that leave a lesson out, since what it is about is not there, or not any more.

#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/net/HomeRequest.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "tutorial/StepConditions.h"
#include "tutorial/TutorialSaveData.h"

namespace Qel {
namespace {

// True, which skips the lesson, unless some category offers the gacha whose id is
// `checkSkipTutorialParam`. A failed request skips it too, since the offer is then unknown.
Task<bool> CheckOwnTutorialBulletGacha(TutorialContent content) {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetBulletGacha>({});
  if (answer.Failed()) co_return true;
  co_return std::ranges::none_of(answer.Body().gachalist(), [&](const auto& category) {
    return std::ranges::count(category.gacha(), content.checkSkipTutorialParam,
                              &::Home::GetBulletGacha::Gacha::gachaid) > 0;
  });
}

// Sends no request itself. An empty list skips the lesson, since none_of is true for it.
Task<bool> CheckOwnTutorialVault(TutorialContent content) {
  const auto vaults = UserData::I()->Vault->List();
  co_return std::ranges::none_of(vaults,
                                 [&](const auto& vault) { return vault->vaultid() == content.checkSkipTutorialParam; });
}

Task<bool> CheckOwnTutorialGangGacha(TutorialContent content) {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetGangGacha>({});
  co_return answer.Failed() || std::ranges::count(answer.Body().gacha(), content.checkSkipTutorialParam,
                                                  &::Home::GetGangGacha::Gacha::gachaid) == 0;
}

// Of the main magazine's first card. Without such a card it is 0.
int64_t PriceOfNextLevel() {
  const auto magazine = UserData::I()->Magazine->Get(UserManager::I()->User().mainmagazineidx());
  if (!magazine) return 0;
  using Loaded = ::common::Magazine::LoadedBullet;
  // The card in position 0 counts, wherever it stands in the list; a magazine with that position
  // free gives a price of 0.
  const auto first = std::ranges::find(magazine->loadedbullet(), 0, &Loaded::position);
  const auto held = first == magazine->loadedbullet().end() ? nullptr : UserData::I()->Bullet->Get(first->bulletid());
  if (!held) return 0;
  const int rarity = BulletDataCatalog::I()->GetById(held->bulletid()).rarity();
  const auto* level = BulletExpCatalog::I()->GetByExp(rarity, held->exp());
  const auto* next = level ? BulletExpCatalog::I()->GetByLevel(level->level() + 1) : nullptr;
  // The price is the experience still missing: with 500 needed for the next level and 420 held it
  // is 80. At the highest level there is no next row, and the maximum exceeds any balance below
  // it, so the caller skips the lesson.
  return next ? BulletExpExt::GetExp(*next, rarity) - held->exp() : std::numeric_limits<int64_t>::max();
}

// Without the drawn card there is nothing to load, and without dollars no level to buy. The last draw may have been
// that of another account on this device.
Task<bool> CheckOwnTutorialBulletResult(TutorialContent content) {
  const int32_t drawnId = TutorialBulletGachaSaveData::Load().gachaResult;
  const Ref<UserData> data = UserData::I();
  if (drawnId == 0 || !co_await data->Bullet->Load(/*forceReload=*/false)) co_return true;
  const auto drawn = data->Bullet->Get(drawnId);
  if (!drawn || drawn->count() == 0) co_return true;
  // PriceOfNextLevel reads both catalogs and the magazine, so they must be loaded first. If either
  // load fails, the price is 0 and the lesson's parameter alone sets the limit.
  const bool isLoaded = co_await MasterDataHelper::I()->Load({BulletExpCatalog::I(), BulletDataCatalog::I()}, {}) &&
                        co_await data->Magazine->Load(/*forceReload=*/false);
  // The larger limit holds: with a parameter of 100 and a price of 80, a balance of 99 skips the
  // lesson and 100 plays it.
  const int64_t needed = std::max<int64_t>(content.checkSkipTutorialParam, isLoaded ? PriceOfNextLevel() : 0);
  co_return UserManager::I()->User().dollar() < needed;
}

Task<bool> CheckOwnTutorialGangResult(TutorialContent) {
  const int32_t drawnId = TutorialGangGachaSaveData::Load().gachaResult;
  if (drawnId == 0 || !co_await UserData::I()->Gang->Load(/*forceReload=*/false)) co_return true;
  const auto drawn = UserData::I()->Gang->Get(drawnId);
  co_return !drawn || drawn->count() == 0;
}

}  // namespace

// The table is built on the first call, so code that adds rows at program start needs no
// particular order of initialization. Lessons store these ids, so a row must keep its number.
std::vector<SkipMethodInfo>& SkipMethodList() {
  static std::vector<SkipMethodInfo> table{
      {0, "None", nullptr},
      {1, "Check Own Bullet Gacha", &CheckOwnTutorialBulletGacha},
      {2, "Check Own Vault", &CheckOwnTutorialVault},
      {3, "Check Own Gang Gacha", &CheckOwnTutorialGangGacha},
      {4, "Check Own Bullet Result", &CheckOwnTutorialBulletResult},
      {5, "Check Own Gang Result", &CheckOwnTutorialGangResult},
  };
  return table;
}

Task<bool> CheckSkipTutorial(TutorialContent content) {
  // An id without a row throws here. Row 0 exists but has no test, so its lessons are never
  // skipped.
  const SkipMethodInfo method = MethodOf(SkipMethodList(), content.checkSkipTutorialMethodId);
  if (!method.skipDelegate) co_return false;
  co_return co_await method.skipDelegate(std::move(content));
}

}  // namespace Qel
