/*
 * Keeps the list of gangs on the street and decides where each new one stands. Create and
 * RemovePlayer change the list, and GetHomePlayer searches it by user id. Create also updates the
 * mascot, whose visibility depends on the list's length.
 */
#include "home/stage/HomeGangManager.h"

#include "assets/ResourceManager.h"
#include "home/stage/HomePlayer.h"
#include "online/user/UserManager.h"
#include "ui/framework/manager/HomeUI.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

Task<> HomeGangManager::Setup() {
  UIRoot = co_await UIManager::I()->Register(UI::Canvas::Home, HomeUIExt::Path(HomeUI::FLOAT_ROOT), this);
  UIRoot->SetSiblingIndex(0);
}

Ref<HomePlayer> HomeGangManager::Create(int64_t userId) {
  const bool isOwn = UserManager::I()->IsMySelf(userId);
  // Looked up before the new player joins the list. The first team mate gets LEFT and the second
  // RIGHT; if the left one leaves, the next to come gets LEFT again.
  const bool isLeftFree = std::ranges::none_of(
      players, [](const Ref<HomePlayer>& player) { return player->place == HomeLobbyPlace::LEFT; });
  const Ref<HomePlayer> player = SceneObject::Create(fmt::format("HomePlayer.{}", userId), object)->Add<HomePlayer>();
  player->userId = userId;
  player->place = isOwn ? HomeLobbyPlace::CENTER : isLeftFree ? HomeLobbyPlace::LEFT : HomeLobbyPlace::RIGHT;
  players.push_back(player);
  if (isOwn) Own = player;
  UpdateMascot();
  return player;
}

void HomeGangManager::UpdateMascot() {
  const bool isShown = players.size() == 1;
  if (mascot) mascot->SetActive(isShown);
  if (!mascot && isShown) ShowMascot().EndWith(this).Ignore();
}

Task<> HomeGangManager::ShowMascot() {
  const AssetRef<Template> original =
      co_await ResourceManager::I()->GetOrLoadAsset<Template>("Actors/Mascot/mascot_home", "prefab");
  // The list may have grown during the load, or another call may have made the mascot already, so
  // both are checked again.
  if (original && !mascot && players.size() == 1) mascot = Instantiate(original, object);
}

void HomeGangManager::RemovePlayer(int64_t userId) {
  const Ref<HomePlayer> player = GetHomePlayer(userId);
  if (!player) return;
  std::erase(players, player);
  Destroy(player->object);
}

Ref<HomePlayer> HomeGangManager::GetHomePlayer(int64_t userId) const {
  const auto found = std::ranges::find_if(players, [userId](const auto& player) { return player->userId == userId; });
  return found == players.end() ? nullptr : *found;
}

}  // namespace Qel
