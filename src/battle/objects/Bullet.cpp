#include "battle/objects/Bullet.h"

#include <map>

#include "battle/client/BattleClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"

namespace Qel {

namespace {

std::map<BulletType, const BulletKindEntry*>& BulletKinds() {
  static std::map<BulletType, const BulletKindEntry*> kinds;
  return kinds;
}

}  // namespace

Ref<PlayerShared> Bullet::Owner() const {
  if (battleServer) return battleServer->GetPlayer(ownerId);
  return battleClient ? battleClient->GetPlayerOrLocalPlayer(ownerId) : nullptr;
}

Ref<IActorOwner> Bullet::OwningPlayer() const { return Owner(); }

BulletKindEntry::BulletKindEntry(BulletType type, std::string_view resourceName, Attach attach)
    : resourceName(resourceName), attach(attach) {
  BulletKinds()[type] = this;
}

const BulletKindEntry* BulletKindEntry::Find(BulletType type) {
  const auto found = BulletKinds().find(type);
  return found == BulletKinds().end() ? nullptr : found->second;
}

}  // namespace Qel
