#pragma once

#include <memory>
#include <vector>

#include "battle/attack/DamageQueue.h"
#include "battle/objects/Bullet.h"
#include "battle/protocol/link/ServerLink.h"
#include "battle/protocol/records/Chat.h"
#include "battle/protocol/records/Join.h"
#include "battle/protocol/records/Notices.h"
#include "battle/protocol/records/PlayerUpdate.h"
#include "battle/server/Viewer.h"
#include "battle/session/ObjectRegistry.h"
#include "battle/session/UserData.h"
#include "battle/stage/SpawnAreas.h"
#include "engine/base/Finally.h"
#include "engine/object/Asset.h"
#include "engine/object/Own.h"
#include "engine/task/Task.h"

namespace Qel {

class DamageComponentServer;
class DroneServer;
class ItemServer;
class PlayerServer;
class PlayerStateChangeComponentServer;
class StateBattle;
class Template;
class TreasureChestServer;
class TreasureChestSpawnArea;
class WorldSnapshotComponentServer;
struct EnemyBalanceSetting;
namespace Packet {
struct BattleResult;
}

// The authority of one battle. It makes the world's objects and gives them their ids, takes in the clients' messages,
// and tells each client what it can see. The battle state owns it and steps it once a frame.
class BattleServer : public Object {
 public:
  // Gold that is put into the world.
  struct GoldPiece {
    int32_t value = 0;
    RigidPose placement;
    Vec3 jumpVelocity;
    int32_t droppedObjectId = 0;  // that player can't take it back at once
  };

  // A player who may take gold in this frame.
  struct GoldPicker {
    Ref<PlayerServer> player;
    Vec3 center;
    float reach = 0;
  };

  // An enemy or a drone that is to be made.
  struct EnemyOrder {
    int32_t teamId = -1;
    int32_t enemyTypeIndex = 0;
    Ref<EnemySpawnArea> area;  // where it belongs and comes back; may be empty
    float respawnTime = -1;    // negative: never
  };

  explicit BattleServer(StateBattle& battle);
  ~BattleServer() override;

  // Loads the templates. Fails if one is missing.
  Task<> Start();
  void Update();

  // --- Connections ---
  Packet::ServerLink& Link() const { return *link; }
  // Answers a join. From now on the connection gets snapshots; without a player it only watches.
  void Admit(ConnectionId connection, Ref<PlayerServer> player);
  const std::vector<Viewer>& Viewers() const { return viewers; }
  Ref<PlayerServer> GetPlayerByConnectionId(ConnectionId connection) const;
  void SendWorldSnapshotImmediately();
  const WorldSnapshotComponentServer& Snapshots() const { return *worldSnapshotComponentServer; }
  // Calls `resolve(AttackParam&)` for each hit that an object has taken in this frame, and tells the clients of them.
  template <class Resolve>
  void ResolveHits(int32_t objectId, DamageQueue& hits, Resolve resolve) {
    if (hits.IsEmpty()) return;
    const Finally clear([&] { hits.Clear(); });  // a hit that fails must not strike again
    hits.ForEach(resolve);
    SendDamage(objectId, hits);
  }
  // The second half of that, for hits that are resolved already.
  void SendDamage(int32_t objectId, const DamageQueue& hits);
  Packet::BattleResult CreateBattleResultPacket() const;
  // To all who are admitted.
  void SendResult(const Packet::BattleResult& result);
  // Ends sooner if the last viewer leaves.
  Task<> WaitWhileWatched(float seconds);
  // Logs how much the viewers have been sent.
  void LogTotalPacketSizes() const;

  // --- Making objects ---
  // The gang's resources are loaded. The caller goes on with the player's Setup.
  Ref<PlayerServer> AddPlayer(int32_t teamId, Battle::UserData userData, const RigidPose& placement,
                              int32_t busRouteIndex = 0);
  // The same, after it has loaded the gang's resources. Fails if they can't be had.
  Task<Ref<PlayerServer>> LoadAndAddPlayer(int32_t teamId, Battle::UserData userData, RigidPose placement,
                                           int32_t busRouteIndex = 0);
  // Both load the kind's resources first, and fail if they can't be had. What they make is set up, and waits for its
  // InitBot. A drone places itself in its area.
  Task<Ref<PlayerServer>> AddEnemy(EnemyOrder order, RigidPose placement);
  Task<Ref<DroneServer>> AddDrone(EnemyOrder order);
  // Fits the strength of bots, enemies and drones to the users' average battle points.
  void SetEnemyBalanceSetting(int32_t averageUserBP);
  Ref<TreasureChestServer> AddTreasureChest(TreasureChestSpawnArea& area, const RigidPose& placement);
  // When the world holds all the piles that it may, the gold joins the smallest one, which moves here.
  Ref<ItemServer> AddItem(const GoldPiece& piece);
  // Copies the template and sets the copy's T up. It ends at once if the template is loaded, and fails if it is
  // missing.
  template <class T>
  Task<Ref<T>> AddBullet(std::string path, BulletType type, int32_t ownerId, RigidPose placement) {
    const Ref<SceneObject> object = co_await InstantiateBullet(std::move(path), placement);
    const Ref<T> bullet = object->GetOrAdd<T>();
    RegisterBullet(*bullet, type, ownerId);
    co_return bullet;
  }
  // Gives the object the next id.
  void Register(NetworkShared& object);
  int32_t NextStatusEffectId() { return createStatusEffectCount++; }

  // --- Finding objects ---
  // Empty if there is no such object, or it is no T.
  template <class T>
  Ref<T> GetObject(int32_t objectId) const {
    return objects.Find<T>(objectId);
  }
  Ref<PlayerServer> GetPlayer(int32_t objectId) const;
  std::vector<Ref<PlayerServer>> GetPlayersByTeamId(int32_t teamId) const;
  std::vector<Ref<PlayerServer>> GetPlayersWithoutEnemy() const;
  // The number of players whose user is connected.
  int32_t GetActivePlayerNum() const;
  // The richest player that is neither knocked out nor an enemy. May be empty.
  Ref<PlayerServer> GetTopPlayer() const;
  // The same, but it includes enemies, and ignores players without gold.
  Ref<PlayerServer> GetRichestPlayer() const;
  Ref<TreasureChestServer> GetGreatTreasureChest() const;
  bool IsGreatTreasureChestExist() const;

  // --- Teams; enemies belong to none ---
  int32_t GetLivingTeamNum() const;
  // Tells each player how many of its team there are, and how many of them live.
  void UpdateTeamCounts();
  // Lets the living attack and be hurt, or neither.
  void ChangeAttackable(bool attackable);

  const Ref<StateBattle> battle;
  const EnemyBalanceSetting* enemyBalanceSetting = nullptr;  // null while no balance applies
  float bulletLoadDelay = 0;  // seconds. Tests set it, to see what happens while a spawned object's template loads
  // In the order of their making. Only spawned objects ever leave their list. No entry is empty, so a loop over them
  // needs no check.
  std::vector<Ref<PlayerServer>> players;
  std::vector<Ref<DroneServer>> drones;
  std::vector<Ref<TreasureChestServer>> treasureChests;
  std::vector<Ref<ItemServer>> items;
  std::vector<Ref<Bullet>> bullets;
  // Hundreds of piles look at them, so they are listed once a frame.
  std::vector<GoldPicker> goldPickers;

 private:
  void OnDestroy() override;

  Task<Ref<SceneObject>> InstantiateBullet(std::string path, RigidPose placement);
  void RegisterBullet(Bullet& bullet, BulletType type, int32_t ownerId);
  void SetupActor(PlayerServer& player);
  void ApplyRuleToPlayers();
  void ListGoldPickers();

  void HandleMessages();
  Viewer* FindViewer(ConnectionId connection);
  // Empty unless the connection controls that object.
  Ref<PlayerServer> OwnPlayer(ConnectionId connection, int32_t objectId) const;
  Task<> DismissUnlessJoined(ConnectionId connection);
  void TakeJoinRequest(ConnectionId from, Packet::JoinRequest request);
  Task<> LetRuleJoin(ConnectionId from, Packet::JoinRequest request);
  void TakeUpdate(ConnectionId from, const Packet::Shared<Packet::PlayerUpdate>& update);
  void ChangeWatched(ConnectionId from, const Packet::AudienceUpdate& update);
  bool TakeRelayTurn(ConnectionId from);
  void RelayMapPin(ConnectionId from, const Packet::MapPinSync& pin);
  void RelayChat(ConnectionId from, const Packet::ChatRequest& request);
  void OnDisconnected(ConnectionId connection);

  Own<Packet::ServerLink> link;
  std::vector<Viewer> viewers;
  std::unique_ptr<WorldSnapshotComponentServer> worldSnapshotComponentServer;
  std::unique_ptr<DamageComponentServer> damageComponentServer;
  std::unique_ptr<PlayerStateChangeComponentServer> playerStateChangeComponentServer;

  ObjectRegistry objects;
  int32_t createObjectCount = 0;
  int32_t createStatusEffectCount = 0;
  bool followsRule = false;
  AssetRef<Template> playerPrefab;
  AssetRef<Template> dronePrefab;
  AssetRef<Template> treasureChestPrefab;
  AssetRef<Template> itemPrefab;
};

}  // namespace Qel
