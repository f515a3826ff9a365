#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "battle/client/NetworkConditionWatch.h"
#include "battle/protocol/link/BatchWindow.h"
#include "battle/protocol/link/ClientLink.h"
#include "battle/protocol/link/PlayerUpdateBatcher.h"
#include "battle/session/ObjectRegistry.h"
#include "battle/session/UserData.h"
#include "battle/stage/SpawnAreas.h"
#include "engine/object/Asset.h"
#include "engine/object/Own.h"
#include "engine/task/Task.h"

namespace Qel {

struct AttackParam;
class Actor;
class DroneClient;
class ItemClient;
class LocalPlayer;
class PlayerClient;
class PlayerOnClient;
class PlayerShared;
class StateBattle;
class Template;
class TreasureChestClient;
namespace Packet {
struct BattleResult;
struct Damages;
}  // namespace Packet

// This device's end of one battle. It joins, sends the local player's updates, and builds its own copy of the world
// from the server's snapshots: an object appears with the first record that comes after its resources have loaded.
// The battle state owns it and steps it once a frame.
class BattleClient : public Object {
 public:
  explicit BattleClient(StateBattle& battle);
  ~BattleClient() override;

  // Loads the templates. Fails if one is missing.
  Task<> Start();
  void Update();
  // Finds the richest player, and turns the top player's camera to them.
  void UpdateTopPlayer();

  // --- The connection ---
  Packet::ClientLink& Link() const { return *link; }
  // Online, to the address that the GameManager has. It joins once it is connected.
  void Connect();
  void Join();
  bool IsJoinComplete() const { return isJoinComplete; }
  bool IsBattleResultReceived() const { return isBattleResultReceived; }
  void SendPlayerUpdate(const Packet::PlayerUpdate& update);
  ReactiveProperty<Battle::NetworkCondition>& NetworkCondition() { return watch.condition; }
  // Shows the message and leaves the battle, unless errors no longer count.
  void RunExit(std::string message);

  // --- Making objects ---

  // Loads the user's gang, and makes and sets up the local player. It gets its object id once it has joined.
  Task<> PrepareLocalPlayer(int32_t teamId, RigidPose pose);
  // The gang's resources are loaded. The caller goes on with the player's Setup.
  Ref<PlayerClient> AddPlayer(int32_t objectId, int32_t teamId, Battle::UserData userData, const Vec3& position,
                              const Quat& rotation);

  // --- Finding objects --- Empty if there is no such object, or it is no T. The local player's id returns its twin.
  template <class T>
  Ref<T> GetObject(int32_t objectId) const {
    return objects.Find<T>(objectId);
  }
  Ref<PlayerClient> GetPlayer(int32_t objectId) const;
  Ref<PlayerShared> GetPlayerOrLocalPlayer(int32_t objectId) const;
  bool IsLocalPlayer(int32_t objectId) const;
  // These know only the players that this client has made.
  std::vector<Ref<PlayerClient>> GetPlayersByTeamId(int32_t teamId) const;
  std::vector<Ref<PlayerClient>> GetPlayersWithoutEnemy() const;
  std::vector<Ref<PlayerClient>> GetEnemyPlayers() const;
  int32_t GetLivingPlayerNum() const;
  // Nobody is the top player until the great chest is broken.
  bool IsAnyLockGreatTreasureChest() const;
  // Sets whether living players can attack and be hurt.
  void ChangeAttackable(bool attackable);

  const Ref<StateBattle> battle;
  Ref<LocalPlayer> localPlayer;  // empty for the audience
  Ref<PlayerClient> topPlayer;
  // In the order of creation. Only spawned objects, and objects whose creation has failed, leave their list. No entry
  // is empty, so a loop over them needs no check.
  std::vector<Ref<PlayerClient>> players;
  std::vector<Ref<DroneClient>> drones;
  std::vector<Ref<TreasureChestClient>> treasureChests;
  std::vector<Ref<ItemClient>> items;
  std::vector<Ref<Bullet>> bullets;

  bool isIgnoreError = false;     // the match is over, so a lost connection ends nothing
  bool isFrozen = false;          // the results are shown, so the snapshots move nothing
  bool isLockByTutorial = false;  // the tutorial holds the top player back

  // The server has made the local player, and its twin is there.
  Event<PlayerClient&> localPlayerJoined;
  // A team mate has set a pin on the map, or has taken it away.
  Event<std::optional<Vec3>> mapPinChanged;
  // A hit on a player in view is shown. The victim's life is still that from before it.
  Event<PlayerOnClient&, const AttackParam&> playerHurt;

 private:
  void OnDestroy() override;

  void HandleMessages();
  void WatchJoin(float deltaTime);
  void LeaveAsRefused();
  void OnSnapshot(const Packet::WorldSnapshotDiff& diff);
  void OnDamages(const Packet::Damages& damages);
  void OnBattleResult(const Packet::BattleResult& result);
  void OnDisconnected();
  Task<> ShowErrorAndExit(std::string message);
  Task<> ShowWaitingDialog();

  // Makes or updates the record's object, which is a Kind.
  template <class Kind, class Record>
  void TryApply(const Packet::Shared<Record>& record);
  void DiscardHalfMade(int32_t objectId);
  void Apply(const Packet::Shared<Packet::PlayerSync>& sync);
  void Apply(const Packet::Shared<Packet::BulletSync>& sync);
  void Apply(const Packet::Shared<Packet::DroneSync>& sync);
  void Apply(const Packet::Shared<Packet::TreasureChestSync>& sync);
  void Apply(const Packet::Shared<Packet::ItemSync>& sync);
  bool IsOwnRecord(const Packet::PlayerSync& sync) const;
  bool IsWanted(const Packet::PlayerSync& sync) const;
  Ref<PlayerClient> CreatePlayer(const Packet::PlayerSync& sync);
  void BindLocalPlayer(PlayerClient& twin);
  void InitPlayer(PlayerOnClient& player, int32_t teamId, Battle::UserData userData);
  void Register(NetworkShared& object, int32_t objectId);

  // Whether the object's resources are there. The first call starts `load`; after a failure it is false for good.
  bool IsLoaded(int32_t objectId, const std::function<Task<bool>()>& load);

  Own<Packet::ClientLink> link;
  Packet::PlayerUpdateBatcher playerUpdates;
  Packet::BatchWindow damageWindow;
  NetworkConditionWatch watch;
  int connectAttempts = 6;                               // left; each takes five seconds
  std::optional<BattleParamSettings::Silence> joinWait;  // from the join request until the world is there
  bool isJoinComplete = false;
  bool isBattleResultReceived = false;
  int32_t snapshotsInThisFrame = 0;

  ObjectRegistry objects;
  std::unordered_map<int32_t, Task<bool>> resourceLoads;
  std::unordered_set<int32_t> unusableObjectIds;  // these could not be made, and their records are ignored
  AssetRef<Template> playerPrefab;
  AssetRef<Template> localPlayerPrefab;
  AssetRef<Template> dronePrefab;
  AssetRef<Template> treasureChestPrefab;
  AssetRef<Template> itemPrefab;
};

}  // namespace Qel
