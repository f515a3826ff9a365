/*
 * Keeps a table from bullet types to the way clients build their replicas, and answers questions
 * about a bullet's owner on either side. Entries add themselves as they are constructed;
 * CreateClient then looks up the type, copies its template and attaches the component.
 */
#include "battle/objects/Bullet.h"

#include <map>

#include "assets/ResourceManager.h"
#include "battle/client/BattleClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"

namespace Qel {

namespace {

std::map<BulletType, const BulletKindEntry*>& BulletKinds() {
  // Built on first use, because entries in other files may be constructed before this file's own
  // globals.
  static std::map<BulletType, const BulletKindEntry*> kinds;
  return kinds;
}

}  // namespace

std::string_view Bullet::GetResourceName(Type type) {
  const BulletKindEntry* kind = BulletKindEntry::Find(type);
  return kind ? kind->resourceName : std::string_view();
}

Ref<Bullet> Bullet::CreateClient(Type type, BattleClient& battleClient, const Vec3& position, const Quat& rotation) {
  const BulletKindEntry* kind = BulletKindEntry::Find(type);
  if (!kind) return nullptr;
  const AssetRef<Template> original = ResourceManager::I()->RequireAsset<Template>(kind->resourceName);
  const Ref<Bullet> bullet = kind->attach(*Instantiate(original, position, rotation));
  bullet->object->SetSide(Side::Client);
  bullet->battleClient = &battleClient;
  // The owner's id is not set here and Setup is not called; both are left to the caller.
  bullet->type = type;
  return bullet;
}

Ref<PlayerShared> Bullet::Owner() const {
  if (battleServer) return battleServer->GetPlayer(ownerId);
  return battleClient ? battleClient->GetPlayerOrLocalPlayer(ownerId) : nullptr;
}

Ref<IActorOwner> Bullet::OwningPlayer() const { return Owner(); }

bool Bullet::IsAbandoned() const {
  const Ref<PlayerShared> owner = Owner();
  return !owner || owner->battle->IsResultStarted();
}

BulletKindEntry::BulletKindEntry(BulletType type, std::string_view resourceName, Attach attach)
    : resourceName(resourceName), attach(attach) {
  // Keeps the address, so an entry must live as long as the table is used. A second entry for a
  // type replaces the first.
  BulletKinds()[type] = this;
}

const BulletKindEntry* BulletKindEntry::Find(BulletType type) {
  const auto found = BulletKinds().find(type);
  return found == BulletKinds().end() ? nullptr : found->second;
}

}  // namespace Qel
