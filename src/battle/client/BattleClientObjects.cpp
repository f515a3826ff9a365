// How the battle client builds its copy of the world from the snapshots.

#include "actor/Actor.h"
#include "actor/events/SideHandlers.h"
#include "assets/ResourceManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/drones/DroneClient.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/objects/Bullet.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/session/UserDataPacket.h"
#include "core/helpers/Vectors.h"
#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/QualityLevelSettings.h"

namespace Qel {

namespace {

Quat YawRotation(Packet::Half yaw) { return FromEuler({0, yaw.ToFloat(), 0}); }

bool IsBeforeTheMatch(TeamSurvivalProgress progress) {
  // This relies on the order of the enumerators: a stage placed between these two would count as
  // before the match.
  return progress >= TeamSurvivalProgress::Greeting && progress <= TeamSurvivalProgress::StartEvent;
}

}  // namespace

// A bad record affects only its own object: the rest of the snapshot is still applied.
template <class Kind, class Record>
void BattleClient::TryApply(const Packet::Shared<Record>& record) {
  if (!record || record->objectId == 0 || unusableObjectIds.contains(record->objectId)) return;
  if (!std::isfinite(SquaredLength(Unpack(record->position)))) return;
  // Asked before Apply, which may register the object and then throw. On a failure only an object
  // that this record was making is discarded; one that was there before stays and takes the next
  // record.
  const bool isNew = !GetObject<NetworkShared>(record->objectId);
  // Apply wouldn't find an object of another kind, and would make one more with every snapshot.
  if (!isNew && !GetObject<Kind>(record->objectId)) return;
  try {
    Apply(record);
  } catch (const std::exception&) {
    Log::Failure(fmt::format("the record of object {}", record->objectId));
    if (isNew) DiscardHalfMade(record->objectId);
  }
}

void BattleClient::OnSnapshot(const Packet::WorldSnapshotDiff& diff) {
  // The watch hears of the snapshot before the capacity test, so even a skipped one ends the
  // silence.
  watch.OnSnapshot();
  const int32_t capacity = BattleParams().environment.worldSnapshotClientProcessingCapacity;
  // With a capacity of 2, the third snapshot in a frame is dropped before Accept sees it. A
  // capacity of 0 or less sets no limit.
  if (capacity > 0 && snapshotsInThisFrame >= capacity) return;
  const Packet::Shared<Packet::WorldSnapshot> snapshot = link->Accept(diff);
  if (!snapshot) return;
  ++snapshotsInThisFrame;

  // The rule goes first because IsWanted reads the match's progress from it. It is kept up to date
  // even while the objects are frozen.
  if (snapshot->battleSync) battle->rule->OnEvent(*snapshot->battleSync);
  if (isFrozen) return;
  // Players come before bullets, since a bullet is made only if its owner is there. Both can then
  // appear with the same snapshot.
  for (const auto& sync : snapshot->playerSyncs) TryApply<PlayerClient>(sync);
  for (const auto& sync : snapshot->bulletSyncs) TryApply<Bullet>(sync);
  for (const auto& sync : snapshot->droneSyncs) TryApply<DroneClient>(sync);
  for (const auto& sync : snapshot->treasureChestSyncs) TryApply<TreasureChestClient>(sync);
  for (const auto& sync : snapshot->itemSyncs) TryApply<ItemClient>(sync);
}

void BattleClient::DiscardHalfMade(int32_t objectId) {
  // The id is barred first, so later records don't start the same failing creation again.
  // Destroying the object empties the references to it, which is how the lists below find their
  // entry.
  unusableObjectIds.insert(objectId);
  if (const Ref<NetworkShared> made = GetObject<NetworkShared>(objectId)) DestroyNow(made->object);
  objects.Remove(objectId);
  const auto isGone = [](const auto& object) { return !object; };
  std::erase_if(players, isGone);
  std::erase_if(drones, isGone);
  std::erase_if(treasureChests, isGone);
  std::erase_if(items, isGone);
  if (IsLocalPlayer(objectId)) LeaveAsRefused();
}

void BattleClient::Register(NetworkShared& object, int32_t objectId) {
  object.SetObjectId(objectId);
  if (objectId != 0) objects.Add(object);
}

bool BattleClient::IsLoaded(int32_t objectId, const std::function<Task<bool>()>& load) {
  // An unknown id gets an empty task here, which marks its load as not started. Nothing waits: the
  // caller drops this record and asks again with the next. The finished task stays in the map, so
  // a failed load isn't repeated. The load function runs before this method returns or not at all,
  // so callers may capture locals by reference.
  Task<bool>& loading = resourceLoads[objectId];
  if (!loading) loading = load().EndWith(this);
  return loading.IsDone() && !loading.HasFailed() && loading.Result();
}

// --- Players ---

void BattleClient::Apply(const Packet::Shared<Packet::PlayerSync>& sync) {
  Ref<PlayerClient> player = GetPlayer(sync->objectId);
  // Over the network a far player's last record stays in the snapshots.
  if (player && battle->regulation.isOnline && player->lastSyncTime == sync->localTimeCount) return;
  if (!player) {
    // IsLoaded is asked before IsWanted, so the resources of a player who is still too far away
    // are already loading when they come near.
    const auto load = [&] {
      if (sync->enemyType >= 0) return EnemySettings::Current().LoadResources(sync->enemyType);
      return ResourceManager::I()->LoadGangResourcesForBattle(sync->userData->characterData->ToData(),
                                                              /*includeGangSkillCameraPrefab=*/false);
    };
    // The greeting brings the records of all players, so everybody's gang is loaded before the fight.
    if (!IsLoaded(sync->objectId, load) || !IsWanted(*sync)) return;
    player = CreatePlayer(*sync);
  }
  player->OnEvent(sync);
  if (IsLocalPlayer(sync->objectId)) localPlayer->OnEvent(sync);
}

bool BattleClient::IsOwnRecord(const Packet::PlayerSync& sync) const {
  if (!localPlayer) return false;
  // Until the join the local player's id is 0, so the record is matched by user id, leaving out
  // bots. Once CreatePlayer has set the id, only ids are compared.
  if (localPlayer->GetObjectId() != 0) return sync.objectId == localPlayer->GetObjectId();
  return !Packet::HasFlag(sync.flag, PlayerFlag::Bot) && sync.userData->userId == battle->battleUserData.userId;
}

// A far player is made when it comes near.
bool BattleClient::IsWanted(const Packet::PlayerSync& sync) const {
  // A team id of 0 means solo, so only a positive one can make two players lobby mates.
  const int64_t lobbyTeamId = battle->battleUserData.teamInfo.value_or(Battle::TeamInfo{}).teamId;
  if (IsOwnRecord(sync) || (lobbyTeamId > 0 && sync.userData->teamInfo.OrDefault().teamId == lobbyTeamId)) return true;

  const Ref<PlayerShared> viewed = battle->cockpit->targetPlayer;
  // With nobody in view, the audience makes whoever it gets, while a client with a local player
  // makes only its own twin and lobby mates.
  if (!viewed) return !localPlayer;
  if (IsBeforeTheMatch(battle->rule->TeamProgress())) return sync.busRouteIndex == viewed->busRouteIndex;
  // The first in rank and players with the Paint effect are made at any distance. This is asked
  // only for players not yet made, so moving out of range removes nobody here.
  return sync.realtimeRank == 1 ||
         std::ranges::any_of(sync.statusEffects,
                             [](const auto& effect) { return effect->type == Game::Skill::Id::Paint; }) ||
         IsDistanceLess(Unpack(sync.position), viewed->GetOwnerPosition(),
                        BattleParams().environment.playerBeginLoadingDistanceThreshold);
}

Ref<PlayerClient> BattleClient::CreatePlayer(const Packet::PlayerSync& sync) {
  const bool isOwn = IsOwnRecord(sync);
  const Ref<PlayerClient> player =
      AddPlayer(sync.objectId, sync.teamId, isOwn ? localPlayer->userData : Battle::FromPacket(*sync.userData),
                Unpack(sync.position), YawRotation(sync.rotationY));
  // AddPlayer doesn't know these values, and they have to be in place before Setup runs.
  player->enemyType = sync.enemyType;
  if (player->IsEnemy())
    player->actionSettings = EnemySettings::Current().GetEnemyById(sync.enemyType).PlayerActionSettings();
  player->busRouteIndex = sync.busRouteIndex;
  if (isOwn) localPlayer->SetObjectId(sync.objectId);
  player->Setup();
  if (Packet::HasFlag(sync.flag, PlayerFlag::Invisible)) player->SetVisible(false);

  battle->cockpit->AddFloatUI(*player);
  if (isOwn) BindLocalPlayer(*player);
  return player;
}

// The local player was made before the join, so its team, bus route and start pose are now
// replaced by the twin's, which come from the server's record. The event is raised last, when
// listeners find the camera already switched and the twin in its local player mode.
void BattleClient::BindLocalPlayer(PlayerClient& twin) {
  localPlayer->teamId = twin.teamId;
  localPlayer->busRouteIndex = twin.busRouteIndex;
  localPlayer->isSolo = twin.isSolo;
  localPlayer->SetStartPosition(twin.GetOwnerPosition());
  localPlayer->SetStartRotation(twin.GetOwnerRotation());
  twin.SetLocalPlayerMode(true);
  // The local player's own clips fire its weapons and play its sounds.
  DestroyNow(twin.timelineEventHandler);
  battle->cockpit->ChangePlayer(localPlayer, &twin, /*isResetCamera=*/true);
  localPlayerJoined(twin);
}

Task<> BattleClient::PrepareLocalPlayer(int32_t teamId, RigidPose pose) {
  const Battle::UserData& user = battle->battleUserData;
  const bool isLoaded = co_await ResourceManager::I()->LoadGangResourcesForBattle(
      user.characterCustomData.value(), /*includeGangSkillCameraPrefab=*/true);
  if (!isLoaded) throw std::runtime_error("the player's gang can't be loaded");

  // It isn't registered, as its id is still 0. Later the registry holds the twin under the real
  // id.
  localPlayer = Instantiate(localPlayerPrefab, pose.position, pose.rotation)->Get<LocalPlayer>();
  localPlayer->cockpit = battle->cockpit;
  InitPlayer(*localPlayer, teamId, user);
  // A projected shadow costs a copy of the picture's depth in every frame, as a projected range circle does.
  const bool projects = AccountManager::I()->config.quality.CurrentSetting().useProjectIndicator;
  localPlayer->actor->SetShadowType(projects ? Actor::ShadowType::Projector : Actor::ShadowType::Effect);
  // The handler is added before the actor's Setup, so that a failure raised during it is heard
  // too.
  localPlayer->actor->onCombinePartsFailure.Add(this, [this](std::exception_ptr) { LeaveAsRefused(); });
  localPlayer->actor->Setup(true);
  if (const Ref<CockpitBattle> cockpit = battle->cockpit.As<CockpitBattle>()) cockpit->localPlayer = localPlayer;
  localPlayer->Setup();
  battle->cockpit->AddFloatUI(*localPlayer);
}

Ref<PlayerClient> BattleClient::AddPlayer(int32_t objectId, int32_t teamId, Battle::UserData userData,
                                          const Vec3& position, const Quat& rotation) {
  const Ref<PlayerClient> player = Instantiate(playerPrefab, position, rotation)->Get<PlayerClient>();
  // Registered and listed before the steps below, so that DiscardHalfMade can find and remove the
  // player if one of them throws.
  Register(*player, objectId);
  players.push_back(player);
  InitPlayer(*player, teamId, std::move(userData));
  player->actor->SetShadowType(Actor::ShadowType::Effect);
  player->actor->Setup(false);
  return player;
}

void BattleClient::InitPlayer(PlayerOnClient& player, int32_t teamId, Battle::UserData userData) {
  player.battle = battle;
  player.battleClient = this;
  player.teamId = teamId;
  // Has to be read before userData is moved from. A team id of 0 means solo; missing team info
  // leaves this false.
  player.isSolo = userData.teamInfo && userData.teamInfo->teamId == 0;
  player.userData = std::move(userData);
  player.CreateActor(ClassOf<TimelineEventHandlerPlayerClient>());
  player.actor->SetWeaponHandlerType<TimelineEventHandlerWeaponClient>();
}

// --- The other objects ---

void BattleClient::Apply(const Packet::Shared<Packet::BulletSync>& sync) {
  Ref<Bullet> bullet = GetObject<Bullet>(sync->objectId);
  if (!bullet) {
    const std::string_view path = Bullet::GetResourceName(sync->type);
    // As long as the owner isn't there, nothing is loaded or made, and a later record tries again.
    // A negative state stops only a new bullet; a known one still receives it.
    if (path.empty() || sync->state < 0 || !GetPlayer(sync->ownerId)) return;
    if (!ResourceManager::I()->GetAsset<Template>(path)) {
      const auto isThere = [](const AssetRef<Template>& loaded) { return bool(loaded); };
      // Called only to start the load; a later record finds the asset in the ResourceManager.
      // Loads are kept by object id but assets by path, so another bullet of this type needs no
      // load once the asset is there.
      IsLoaded(sync->objectId, [&] {
        return OnSuccess(ResourceManager::I()->GetOrLoadAsset<Template>(std::string(path), "prefab"), isThere);
      });
      return;
    }
    bullet = Bullet::CreateClient(sync->type, *this, Unpack(sync->position), FromEuler(Unpack(sync->rotation)));
    bullet->ownerId = sync->ownerId;
    Register(*bullet, sync->objectId);
    bullets.push_back(bullet);
    bullet->Setup();
  }
  bullet->OnEvent(*sync);
}

void BattleClient::Apply(const Packet::Shared<Packet::DroneSync>& sync) {
  if (const auto known = GetObject<DroneClient>(sync->objectId)) return known->OnEvent(*sync);
  const EnemySettings& enemies = EnemySettings::Current();
  if (!enemies.HasEnemy(sync->enemyTypeIndex) || !enemies.GetEnemyById(sync->enemyTypeIndex).IsDrone()) return;
  if (!IsLoaded(sync->objectId, [&] { return enemies.LoadResources(sync->enemyTypeIndex); })) return;
  // In the list before Init and the first record, so that DiscardHalfMade can clear the entry if
  // one of them throws.
  const Ref<DroneClient> drone = drones.emplace_back(Instantiate(dronePrefab)->Get<DroneClient>());
  Register(*drone, sync->objectId);
  drone->Init(*this, sync->enemyTypeIndex);
  drone->OnEvent(*sync);
  battle->cockpit->AddFloatUI(*drone);
}

void BattleClient::Apply(const Packet::Shared<Packet::TreasureChestSync>& sync) {
  if (const auto known = GetObject<TreasureChestClient>(sync->objectId)) return known->OnEvent(*sync);
  // After the result, known chests are still updated, but no new ones appear.
  if (isBattleResultReceived) return;
  const Quat rotation = FromEuler({Unpack(sync->rotation), 0});
  const auto chest = Instantiate(treasureChestPrefab, Unpack(sync->position), rotation)->Get<TreasureChestClient>();
  chest->battleClient = this;
  Register(*chest, sync->objectId);
  chest->OnEvent(*sync);
  treasureChests.push_back(chest);
  battle->cockpit->AddFloatUI(*chest);
}

void BattleClient::Apply(const Packet::Shared<Packet::ItemSync>& sync) {
  Ref<ItemClient> item = GetObject<ItemClient>(sync->objectId);
  if (!item) {
    constexpr float FarAway = 100;
    const Ref<PlayerShared> viewed = battle->cockpit->targetPlayer;
    // Such an item is made only near the viewed player. At a distance of 150 it is skipped, but
    // each record repeats the test, so it is made once the distance is below 100. With nobody in
    // view it is made anyway, and a known item is updated at any distance.
    const bool isDispensable =
        sync->state == ItemState::Complete || !AccountManager::I()->config.IsEnableQualityLevel(1);
    if (isDispensable && viewed && !IsDistanceLess(Unpack(sync->position), viewed->GetOwnerPosition(), FarAway)) return;
    item = items.emplace_back(Instantiate(itemPrefab, Unpack(sync->position), {})->Get<ItemClient>());
    item->battleClient = this;
    Register(*item, sync->objectId);
  }
  item->OnEvent(*sync);
}

}  // namespace Qel
