/*
 * Finds the picture path for a reward, a currency or an id, and loads it as a sprite through the
 * ResourceManager. Currencies have fixed names, from which LoadIcon builds the path. The others go
 * through LoadOfRow, which looks up a catalogue row first. LoadSprite only chooses between these
 * by the kind of reward.
 */
#include "ui/framework/widgets/UISpriteManager.h"

#include "assets/ResourceManager.h"
#include "engine/gpu/Texture.h"
#include "engine/ui/graphics/Sprite.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "proto/common.pb.h"

namespace Qel::UISpriteManager {
namespace {

const char* SizeString(bool isSmall) { return isSmall ? "S" : "L"; }

Loading LoadPicture(std::string path) { return ResourceManager::I()->GetOrLoadAsset<Sprite>(std::move(path), "png"); }

Loading LoadIcon(std::string_view name, bool isSmall) {
  // "VIP" with isSmall gives "UI/Icon/ui_Icon_VIP_S".
  return LoadPicture(fmt::format("UI/Icon/ui_Icon_{}_{}", name, SizeString(isSmall)));
}

// Takes its arguments by value, because the coroutine still uses them after it has waited for the
// catalogue. The row can be looked up only after that wait.
template <class Catalog, class Id, class PathOf, class... More>
Loading LoadOfRow(Id id, PathOf pathOf, More... more) {
  co_await Catalog::I()->Load(/*useCache=*/true);
  co_return co_await LoadPicture(pathOf(Catalog::I()->GetById(id), more...));
}

}  // namespace

// Not a coroutine itself: it copies the id out of `reward` and returns the task. isSmall matters
// only for credits, dollars, tickets and VIP.
Loading LoadSprite(::common::Reward reward, bool isSmall) {
  using Reward = ::common::Reward;
  switch (reward.content_case()) {
    case Reward::kCregit: return LoadCreditIconSprite(isSmall);
    case Reward::kDollar: return LoadDollarIconSprite(isSmall);
    case Reward::kGang: return LoadOfRow<GangDataCatalog>(reward.gang().id(), &GangDataExt::PortraitImagePath);
    case Reward::kParts:
      return LoadOfRow<GangPartsDataCatalog>(reward.parts().id(), &GangPartsDataExt::ImagePath, false);
    case Reward::kBullet: return LoadOfRow<BulletDataCatalog>(reward.bullet().id(), &BulletDataExt::ImagePath, false);
    case Reward::kIcon: return LoadAccountIconSprite(reward.icon());
    case Reward::kVault: return LoadOfRow<VaultDataCatalog>(reward.vault().id(), &VaultDataExt::ImageFilePath);
    case Reward::kTicket: return LoadTicketIconSprite(reward.ticket().id(), isSmall);
    case Reward::kVip: return LoadVipIconSprite(isSmall);
    case Reward::CONTENT_NOT_SET: break;
  }
  // A reward without content, or of a kind not listed, gives an empty sprite. The lambda captures
  // nothing, so its task can outlive it.
  return []() -> Loading { co_return nullptr; }();
}

Loading LoadCreditIconSprite(bool isSmall) { return LoadIcon("Gc", isSmall); }

Loading LoadDollarIconSprite(bool isSmall) { return LoadIcon("Coin", isSmall); }

Loading LoadVipIconSprite(bool isSmall) { return LoadIcon("VIP", isSmall); }

Loading LoadCreditWithGoldIconSprite(int index, bool isSmall) {
  if (index < 1) return LoadCreditIconSprite(isSmall);
  // Index 3 with isSmall gives "UI/Icon/ui_Icon_Gc_S03".
  return LoadPicture(fmt::format("UI/Icon/ui_Icon_Gc_{}{:02}", SizeString(isSmall), index));
}

Loading LoadAccountIconSprite(int32_t iconId) {
  return LoadOfRow<ProfileIconCatalog>(iconId, &ProfileIconExt::ImagePath);
}

Loading LoadTicketIconSprite(int32_t ticketId, bool isSmall) {
  return LoadOfRow<TicketCatalog>(ticketId, &TicketExt::ImagePath, isSmall);
}

}  // namespace Qel::UISpriteManager
