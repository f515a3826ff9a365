/*
 * Runs the server's side of a battle frame by frame: it takes in messages, lets their handlers
 * change the world, then writes the outcome for the viewers as one bundle. Start must have
 * finished before objects are made, since they are copied from the templates that it loads.
 * Players, chests, items and bullets pass through Register, which draws their ids from one
 * counter, and then are found by id or through the public lists. The rule decides whether players
 * may attack, and the team counts are renewed when a player is added.
 */
#include "battle/server/BattleServer.h"

#include "actor/Actor.h"
#include "actor/events/SideHandlers.h"
#include "assets/ResourceManager.h"
#include "assets/Resources.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/EventRelays.h"
#include "battle/server/WorldSnapshotComponentServer.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Vectors.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"

namespace Qel {

namespace {

bool IsInTheRunning(const Ref<PlayerServer>& player) { return !player->IsEnemy() && !player->IsKnockOut(); }

// An enemy has its own, separate distance only while it has no bonus. If that were 1 and the
// common one 2, an enemy with a bonus of 0.5 would reach 2.5, just like a user.
float PickDistanceOf(const PlayerServer& player) {
  const BattleParamSettings::Common& common = BattleParams().common;
  const float bonus = player.statusEffects.Strongest(Game::Skill::Id::UpMoneyPickRange);
  return player.IsEnemy() && bonus <= 0 ? common.enemyGoldPickDistance : common.goldPickDistance + bonus;
}

// The first of the richest.
template <class Test>
Ref<PlayerServer> Richest(const std::vector<Ref<PlayerServer>>& players, Test counts) {
  Ref<PlayerServer> richest;
  for (const Ref<PlayerServer>& player : players) {
    // The comparison is strict, so a tie stays with the earlier player: of 5, 8 and 8 gold the
    // second wins. The first player who counts is taken even with no gold. If nobody counts, the
    // result is empty.
    if (counts(player) && (!richest || player->status.gold.Value() > richest->status.gold.Value())) richest = player;
  }
  return richest;
}

}  // namespace

// The snapshot component is handed to the two others, so its member must stay declared before
// theirs: members are built in the order of the header.
BattleServer::BattleServer(StateBattle& battle)
    : battle(&battle),
      link(MakeOwn<Packet::ServerLink>(BattleParams().environment.worldSnapshotServerHistorySize)),
      worldSnapshotComponentServer(std::make_unique<WorldSnapshotComponentServer>(*this)),
      damageComponentServer(std::make_unique<DamageComponentServer>(*this, *worldSnapshotComponentServer)),
      playerStateChangeComponentServer(
          std::make_unique<PlayerStateChangeComponentServer>(*this, *worldSnapshotComponentServer)) {}

BattleServer::~BattleServer() = default;

// The totals are logged while the link still exists. After the reset Link() must not be used, and
// Update checks for this once the handlers have run.
void BattleServer::OnDestroy() {
  LogTotalPacketSizes();
  link.Reset();
}

Task<> BattleServer::Start() {
  // The handlers are in place before the first co_await, so they don't have to wait for the
  // templates.
  HandleMessages();
  playerPrefab = co_await Resources::Require<Template>("Player/PlayerServer");
  dronePrefab = co_await Resources::Require<Template>("Drone/DroneServer");
  treasureChestPrefab = co_await Resources::Require<Template>("TreasureChest/TreasureChestServer");
  itemPrefab = co_await Resources::Require<Template>("Item/ItemServer");
}

void BattleServer::Update() {
  // Until the battle has a rule, nothing is polled and nothing is sent.
  if (!battle->rule) return;
  // exchange returns the old value and leaves true behind, so the server subscribes once, in the
  // first frame that has a rule.
  if (!std::exchange(followsRule, true)) battle->rule->progressChanged.Add(this, &BattleServer::ApplyRuleToPlayers);

  link->Poll();
  // Once the result has started, waiting messages are dropped, so a late one can't change the
  // battle any more.
  battle->IsResultStarted() ? link->DiscardLocal() : link->DrainLocal();
  if (!link) return;  // a handler has ended the battle
  objects.Sweep(bullets);
  // Listed after the handlers have run, so that the list includes what they changed in this frame.
  ListGoldPickers();

  link->BeginBundle();
  worldSnapshotComponentServer->Update(Time::Delta(), viewers);
  playerStateChangeComponentServer->Update(Time::Delta(), viewers);
  damageComponentServer->Update(viewers);
  link->SendBundle();
}

void BattleServer::ListGoldPickers() {
  goldPickers.clear();
  for (const Ref<PlayerServer>& player : players) {
    // LoadAndAddPlayer fills in actionSettings only after AddPlayer has listed the player, so a
    // listed player can still be without them.
    if (!player->actionSettings || !player->CanGetGold()) continue;
    goldPickers.push_back({player, player->CenterPosition(), PickDistanceOf(*player)});
  }
}

// This reaches the players who exist when the progress changes. Those who come later get the same
// flag from AddPlayer.
void BattleServer::ApplyRuleToPlayers() {
  for (const Ref<PlayerServer>& player : players) player->flag.isCanAttack.SetValue(battle->rule->CanAttack());
  SendWorldSnapshotImmediately();
}

void BattleServer::SendWorldSnapshotImmediately() { worldSnapshotComponentServer->SendWorldSnapshotInNextUpdate(); }

// ResolveHits clears the queue right after this call, so AddDamage must take what it needs before
// it returns. The viewers hear of the hits when Update runs the damage component.
void BattleServer::SendDamage(int32_t objectId, const DamageQueue& hits) {
  damageComponentServer->AddDamage(objectId, hits);
}

// The results stand in the order in which the players were made, and enemies have none.
Packet::BattleResult BattleServer::CreateBattleResultPacket() const {
  Packet::BattleResult packet;
  for (const Ref<PlayerServer>& player : GetPlayersWithoutEnemy()) {
    packet.playerResults.emplace_back(Battle::UserContext::FromPlayer(*player).result);
  }
  return packet;
}

// --- Making objects ---

void BattleServer::Register(NetworkShared& object) {
  // The first id is 1, so 0, the default of a gold piece's droppedObjectId, belongs to no object.
  // The id is set before Add because objects are looked up by it.
  object.SetObjectId(++createObjectCount);
  objects.Add(object);
}

Ref<PlayerServer> BattleServer::AddPlayer(int32_t teamId, Battle::UserData userData, const RigidPose& placement,
                                          int32_t busRouteIndex) {
  const Ref<PlayerServer> player =
      Instantiate(playerPrefab, placement.position, placement.rotation)->Get<PlayerServer>();
  player->battle = battle;
  player->battleServer = this;
  player->teamId = teamId;
  // Solo depends on the team that the user brought, not on the one assigned here: a user with team
  // 0 who is put into team 5 is solo. It is read before userData is moved away below.
  player->isSolo = userData.teamInfo && userData.teamInfo->teamId == 0;
  player->busRouteIndex = busRouteIndex;
  player->userData = std::move(userData);
  player->flag.isCanAttack.SetValue(battle->rule->CanAttack());
  // A failed setup destroys the copy before it is registered or listed, so neither the registry
  // nor the team counts ever see it.
  try {
    SetupActor(*player);
  } catch (...) {
    DestroyNow(player->object);
    throw;
  }
  Register(*player);
  players.push_back(player);
  // Must follow push_back, or the newcomer would be missing from its team's counts.
  UpdateTeamCounts();
  return player;
}

Task<Ref<PlayerServer>> BattleServer::LoadAndAddPlayer(int32_t teamId, Battle::UserData userData, RigidPose placement,
                                                       int32_t busRouteIndex) {
  // A copy, because userData is moved into AddPlayer and the catch block still needs the gang to
  // release it. Throws if the user has no gang.
  const Game::Character gang = userData.characterCustomData.value();
  const bool isLoaded = co_await ResourceManager::I()
                            ->LoadGangResourcesForBattle(gang, /*includeGangSkillCameraPrefab=*/false)
                            .EndWith(this);
  try {
    if (!isLoaded) throw std::runtime_error("the gang of " + userData.name + " can't be loaded");
    // Asked for now, since a Setup that fails would leave a player who can't act.
    const Game::CharacterRecord& record = Game::CharacterRoster::At(gang.characterId);
    const auto settings = ResourceManager::I()->RequireAsset<ActionSettings>(record.ActionSettingsPath());
    const Ref<PlayerServer> player = AddPlayer(teamId, std::move(userData), placement, busRouteIndex);
    player->actionSettings = settings;
    co_return player;
  } catch (...) {
    ResourceManager::I()->ReleaseGangResources(gang);  // so that the next try loads again what is missing
    throw;
  }
}

// Nobody sees a server's body, but it is animated all the same: its clips time the attacks, and move its hit boxes.
void BattleServer::SetupActor(PlayerServer& player) {
  // CreateActor comes first, since the lines after it use player.actor.
  player.CreateActor(ClassOf<TimelineEventHandlerPlayerServer>());
  player.actor->SetWeaponHandlerType<TimelineEventHandlerWeaponServer>();
  player.actor->SetHidden(true);
  player.actor->Setup(true);
}

Ref<TreasureChestServer> BattleServer::AddTreasureChest(TreasureChestSpawnArea& area, const RigidPose& placement) {
  const Ref<TreasureChestServer> chest =
      Instantiate(treasureChestPrefab, placement.position, placement.rotation)->Get<TreasureChestServer>();
  chest->Setup(*this, area);
  Register(*chest);
  return treasureChests.emplace_back(chest);
}

// Gold goes to an idle pile first, then to a new one while the limit allows, else to the smallest.
// With a limit of 3 and active piles of 10, 4 and 7, a piece of 5 turns the 4 into 9 and moves it.
Ref<ItemServer> BattleServer::AddItem(const GoldPiece& piece) {
  const auto idle = std::ranges::find_if(items, [](const Ref<ItemServer>& item) { return !item->IsActive(); });
  Ref<ItemServer> item;
  if (idle != items.end()) {
    item = *idle;
    // A reused pile keeps its object id, but its old gold must go, because the new value is added
    // below.
    item->goldValue = 0;
  } else if (items.empty() || std::ssize(items) < BattleParams().teamBattle.maxWorldGoldPieces) {
    item = items.emplace_back(
        Instantiate(itemPrefab, piece.placement.position, piece.placement.rotation)->Get<ItemServer>());
    item->battleServer = this;
    Register(*item);
  } else {
    item = *std::ranges::min_element(items, {}, [](const Ref<ItemServer>& pile) { return pile->goldValue; });
  }
  item->goldValue += piece.value;
  item->Place(piece.placement.position, piece.placement.rotation, piece.jumpVelocity, piece.droppedObjectId);
  return item;
}

// The path is taken by value, since the coroutine may wait for the delay or the loading and needs
// it afterwards.
Task<Ref<SceneObject>> BattleServer::InstantiateBullet(std::string path, RigidPose placement) {
  if (bulletLoadDelay > 0) co_await NextTime(bulletLoadDelay);
  const AssetRef<Template> original =
      co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab").EndWith(this);
  if (!original) throw std::runtime_error("there is no template " + path);
  co_return Instantiate(original, placement.position, placement.rotation);
}

void BattleServer::RegisterBullet(Bullet& bullet, BulletType type, int32_t ownerId) {
  bullet.object->SetSide(Side::Server);
  bullet.battleServer = this;
  bullet.type = type;
  bullet.ownerId = ownerId;
  Register(bullet);
  bullets.emplace_back(&bullet);
  // Comes last, so that Setup finds the side, owner, type and id in place.
  bullet.Setup();
}

// --- Finding objects ---

Ref<PlayerServer> BattleServer::GetPlayer(int32_t objectId) const { return GetObject<PlayerServer>(objectId); }

std::vector<Ref<PlayerServer>> BattleServer::GetPlayersByTeamId(int32_t teamId) const {
  return PlayersWhere(players, [teamId](const PlayerShared& player) { return player.teamId == teamId; });
}

std::vector<Ref<PlayerServer>> BattleServer::GetPlayersWithoutEnemy() const {
  return PlayersWhere(players, std::not_fn(&PlayerShared::IsEnemy));
}

// Enemies and bots count only if they have a connection, since that is all that is looked at.
int32_t BattleServer::GetActivePlayerNum() const {
  return int32_t(std::ranges::count_if(players, [](const auto& player) { return bool(player->connectionId); }));
}

Ref<PlayerServer> BattleServer::GetTopPlayer() const { return Richest(players, IsInTheRunning); }

// Unlike GetTopPlayer, this is empty when nobody who still stands has gold.
Ref<PlayerServer> BattleServer::GetRichestPlayer() const {
  return Richest(players, [](const Ref<PlayerServer>& player) {
    return !player->IsKnockOut() && player->status.gold.Value() > 0;
  });
}

// Searches from the back, so of several chests with an icon the one made last is returned.
Ref<TreasureChestServer> BattleServer::GetGreatTreasureChest() const {
  const auto found =
      std::find_if(treasureChests.rbegin(), treasureChests.rend(), [](const auto& chest) { return chest->isShowIcon; });
  return found == treasureChests.rend() ? nullptr : *found;
}

bool BattleServer::IsGreatTreasureChestExist() const {
  const Ref<TreasureChestServer> chest = GetGreatTreasureChest();
  return chest && !chest->IsUnlocked();
}

// --- Teams ---

int32_t BattleServer::GetLivingTeamNum() const {
  int32_t teams = 0;
  for (auto player = players.begin(); player != players.end(); ++player) {
    // A player counts for its team only if no living mate stands before it in the list. With teams
    // 1, 1 and 2 and the first player knocked out, the second counts for team 1 and the third for
    // team 2, which makes 2.
    const auto isLivingMate = [&](const Ref<PlayerServer>& other) {
      return IsInTheRunning(other) && other->teamId == (*player)->teamId;
    };
    if (IsInTheRunning(*player) && std::none_of(players.begin(), player, isLivingMate)) ++teams;
  }
  return teams;
}

void BattleServer::UpdateTeamCounts() {
  for (const Ref<PlayerServer>& player : players) {
    if (player->IsEnemy()) continue;
    int32_t living = 0;
    player->teamMemberCnt = 0;
    for (const Ref<PlayerServer>& other : players) {
      if (other->IsEnemy() || other->teamId != player->teamId) continue;
      ++player->teamMemberCnt;
      if (!other->IsKnockOut()) ++living;
    }
    // A team of four with one knocked out has teamMemberCnt 4 and teamRemainCnt 3 - 1 = 2. With
    // all of them out, max keeps the count at 0 instead of -1. A solo player's teamRemainCnt is
    // left as it is.
    if (!player->isSolo) player->teamRemainCnt = std::max(0, living - 1);
  }
}

// Goes to each listed player, enemies included, and leaves the effect to the player's own
// ChangeAttackable.
void BattleServer::ChangeAttackable(bool attackable) {
  for (const Ref<PlayerServer>& player : players) player->ChangeAttackable(attackable);
}

}  // namespace Qel
