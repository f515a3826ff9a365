#pragma once

#include <string_view>

#include "actor/IActorOwner.h"
#include "battle/protocol/NetworkShared.h"
#include "battle/protocol/records/BulletSync.h"
#include "core/StepOrder.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class BattleClient;
class BattleServer;
class PlayerShared;

// An object that a weapon or a special skill puts into the battle: a rocket, a drone, a barrier. The server's object
// describes itself in each snapshot, and each client builds a replica from the first record that it can use.
class Bullet : public NetworkShared, public IOwnedByPlayer {
 public:
  using Type = BulletType;
  static constexpr int StepOrder = StepPlace::Bullets;

  // The template of that type's replicas. Empty for a type that clients don't show.
  static std::string_view GetResourceName(Type type);
  // A copy of that template, which is loaded. Empty for a type that clients don't show.
  static Ref<Bullet> CreateClient(Type type, BattleClient& battleClient, const Vec3& position, const Quat& rotation);

  // Called once the fields below are set.
  virtual void Setup() {}
  // The server calls it exactly once for each snapshot. Without a record, clients don't learn of the object.
  virtual Packet::Shared<Packet::BulletSync> CreateSyncPacket() { return {}; }
  virtual void OnEvent(const Packet::BulletSync&) {}

  // Returns the owner on this object's side, or null if the owner has left.
  Ref<PlayerShared> Owner() const;
  Ref<IActorOwner> OwningPlayer() const override;
  // Whether its owner has gone, or the battle is over. Either ends it.
  bool IsAbandoned() const;

  Ref<BattleServer> battleServer;  // one of these two is set
  Ref<BattleClient> battleClient;
  Type type = Type::Invalid;
  int32_t ownerId = 0;
  bool isDestroyed = false;  // it has ended: its session destroys it
};

// How a client makes the replicas of one type.
class BulletKindEntry {
 public:
  using Attach = Ref<Bullet> (*)(SceneObject&);

  // Null for a type that clients don't show.
  static const BulletKindEntry* Find(BulletType type);

  BulletKindEntry(BulletType type, std::string_view resourceName, Attach attach);

  const std::string_view resourceName;  // of the template
  const Attach attach;                  // finds or adds the replica's component on a copy of that template
};

// Joins a replica to the game, with one line in its own file:
//   const BulletKind<BulletBazookaClient> rocket(BulletType::Bazooka, "Bullet/BulletBazookaClient");
template <class Client>
struct BulletKind : BulletKindEntry, Registered<Client> {
  BulletKind(BulletType type, std::string_view resourceName)
      : BulletKindEntry(type, resourceName,
                        [](SceneObject& object) -> Ref<Bullet> { return object.GetOrAdd<Client>(); }) {}
};

}  // namespace Qel
