// Who takes part in a team battle: the users who join, and the bots that fill the free places.

#include <iterator>
#include <sstream>

#include "battle/ai/EnemySettings.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/protocol/records/BattleResult.h"
#include "battle/result/BattleResult.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/session/UserDataPacket.h"
#include "battle/stage/Stage.h"
#include "battle/status/Card.h"
#include "core/game/SamplePlayerName.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "online/masterdata/CharacterMaster.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/common.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/StageData.pb.h"
#include "shell/GameManager.h"

namespace Qel {

namespace {

// Returns a copy, which outlives a change to the list. The list must not be empty: the cards are
// tested beforehand, and a greeting group holds at least one area.
auto DrawOne(const auto& choices) { return choices[size_t(Random::Shared().Range(0, int(choices.size())))]; }

// A language may list names of its own, with spaces between them.
std::vector<std::string> ListBotNames() {
  // Splits at white space, so "Ann Bo Cy" gives three names. A text without words leaves the list
  // empty, and the sample names step in.
  std::istringstream list(TextOf(TextUIBattle::BOT_NAMES));
  std::vector<std::string> names(std::istream_iterator<std::string>(list), {});
  if (names.empty()) names.assign(Game::SamplePlayerName.begin(), Game::SamplePlayerName.end());
  return names;
}

// Leaves the name and the team unset on purpose of the later steps: CreateNextBotPlayer draws a
// name for an empty one, and PlaceOf derives the team from the index.
Battle::UserData CreateRandomBotUser() {
  constexpr size_t CardSlots = Battle::Card::SlotCount;
  Battle::UserData user;
  user.iconId = 1;
  user.characterCustomData = CharacterMaster::I()->CreateRandomCharacter();

  const auto cards = BulletDataCatalog::I()->List();
  // As many cards as the default set has; each is drawn by itself, so a card can come twice.
  // Without any card data the ids are 0.
  user.cardIds.resize(EnemySettings::Current().defaultCards.size());
  for (int32_t& id : user.cardIds) id = cards.empty() ? 0 : DrawOne(cards)->id();
  user.cardLevels.assign(CardSlots, 1);
  user.cardLimitBreakCounts.assign(CardSlots, 0);

  const ::BattleRank::Item& initial = BattleRankCatalog::I()->GetInitialRank();
  const auto rank = std::make_shared<::common::BattleRank>();
  // The rank is kept twice, as plain fields and as the shared record. Assigning inside the calls
  // gives both the same values.
  rank->set_rankid(user.battleRankId = initial.id());
  rank->set_point(user.battlePoint = initial.uppoint());
  rank->set_bestrankid(user.bestRankId = initial.id());
  user.battleRank = rank;
  return user;
}

// 0 for a user who has come alone.
int32_t LobbyTeamOf(const Battle::UserData& user) { return int32_t(user.teamInfo.value_or(Battle::TeamInfo{}).teamId); }

}  // namespace

// --- Places ---

StateBattleTeamSurvival::Place StateBattleTeamSurvival::PlaceOf(int32_t index, const Battle::UserData& user) const {
  // Turns a running index into a team, a bus route and a pose. The pose is drawn anew on each
  // call, so asking twice for the same index can give two different spots.
  Place place;
  // A lobby team keeps its id. Others fill teams in order: with 3 players to a team, indexes 0 to
  // 2 get 100000 and 3 to 5 get 100001. Users from lobby teams use up indexes as well. The max
  // keeps a stage with 0 players per team from dividing by zero.
  place.teamId =
      LobbyTeamOf(user) != 0 ? LobbyTeamOf(user) : FirstTeamId + index / std::max(1, battle->stageData->playernum());
  if (busrunController) place.busRouteIndex = busrunController->GetRouteIndexByTeamId(place.teamId, user.userId);
  // The fallback for a stage without a fitting area. Each index is 2 units further along, so
  // newcomers don't start inside each other: index 4 stands 8 units to the right and 100 up.
  const RigidPose inTheSky{.position = Axis::Up * 100.0f + Axis::Right * float(2 * index)};
  place.pose = TryGetPlayerSpawnPositionByTeamId(place.teamId, user.userId).value_or(inTheSky);
  return place;
}

std::optional<RigidPose> StateBattleTeamSurvival::TryGetPlayerSpawnPositionByTeamId(int32_t teamId,
                                                                                    int64_t userId) const {
  // Must come before the modulo below, which would divide by zero without groups.
  if (greetingAreaGroup.empty()) return std::nullopt;
  // Without buses, the teams take turns at the areas.
  const int32_t route = busrunController ? busrunController->GetRouteIndexByTeamId(teamId, userId)
                                         : (teamId - 1) % int32_t(greetingAreaGroup.size());
  // A route without areas of its own falls back to route 0. If that has none either, the lookup
  // returns nothing and PlaceOf uses the sky.
  return TryGetPlayerSpawnPositionByBusRoute(greetingAreaGroup.contains(route) ? route : 0);
}

std::optional<RigidPose> StateBattleTeamSurvival::TryGetPlayerSpawnPositionByBusRoute(int32_t busRouteIndex) const {
  const auto group = greetingAreaGroup.find(busRouteIndex);
  if (group == greetingAreaGroup.end()) return std::nullopt;
  // The position is drawn within the area's box, while the rotation is the area's own, so players
  // of one area face the same way.
  const SceneObject& area = *DrawOne(group->second)->object;
  return RigidPose{GetRandomPositionInOBB(&area), area.Rotation()};
}

// The place is taken before the first wait, so that no two newcomers share one.
Task<Ref<PlayerServer>> StateBattleTeamSurvival::TakePlace(Battle::UserData user) {
  // The controller must know the lobby team before PlaceOf asks it for the team's route.
  if (busrunController && LobbyTeamOf(user) != 0) busrunController->SetTeamInfo(LobbyTeamOf(user), user.userId);
  // Counted up at once, while the player is still to be loaded. CheckNewPlayer and HasRoomForBot
  // therefore see places that are taken but not yet filled.
  const Place place = PlaceOf(joinedUserCount++, user);
  return battle->battleServer->LoadAndAddPlayer(place.teamId, std::move(user), place.pose, place.busRouteIndex);
}

// --- Users ---

Task<> StateBattleTeamSurvival::OnEventJoinRequest(ConnectionId connection, Packet::JoinRequest request) {
  // A repeated request on a connection whose player is still loading is dropped without an answer.
  if (joiningConnections.contains(connection)) co_return;
  const Ref<BattleServer> server = battle->battleServer.Get();
  Battle::UserData user = Battle::FromPacket(*request.userData);
  // A second connection would show a player the whole world, without the spectator's delay.
  if (playerUserIds.contains(user.userId)) {
    server->Link().Send(connection, Packet::ToError(Packet::JoinRefusal::BattleRunning));
    co_return;
  }
  if (request.participantType != ParticipantType::Player) {
    // Kept as a set, so a spectator who connects again counts once when StepGreeting compares the
    // arrivals with the session's size.
    audienceUserIdJoined.insert(user.userId);
    // Admitted without a player. A spectator takes no place and isn't held to the checks below.
    server->Admit(connection, nullptr);
    co_return;
  }
  if (const auto refusal = CheckNewPlayer(user)) {
    server->Link().Send(connection, Packet::ToError(*refusal));
    co_return;
  }

  // Both entries are made before the wait, because further requests can arrive while the player
  // loads. The user id stays for the match, the connection only until loading ends.
  playerUserIds.insert(user.userId);
  joiningConnections.insert(connection);
  server->Link().KeepPlace(connection);
  // Copied now, since the user is moved into TakePlace and the failure path still needs the id.
  const int64_t userId = user.userId;
  // Try turns an exception into a value, so the connection's entry is removed on success and
  // failure alike before the error travels on.
  const Outcome<Ref<PlayerServer>> added = co_await Try(TakePlace(std::move(user)));
  joiningConnections.erase(connection);
  if (!added) {
    playerUserIds.erase(userId);  // they may try again
    std::rethrow_exception(added.failure);
  }
  const Ref<PlayerServer> player = *added.value;
  // The player is set up and holds the initial gold before the client is admitted.
  player->Setup();
  player->status.AddGold(PlayerShared::GetPlayerInitialGold());
  server->Admit(connection, player);
}

std::optional<Packet::JoinRefusal> StateBattleTeamSurvival::CheckNewPlayer(const Battle::UserData& user) const {
  // A user plays a gang of the roster, and never names a model's path.
  const std::optional<Game::Character>& gang = user.characterCustomData;
  // Checked on the server, since the data comes from the client: a gang must be present, have a
  // record and be of the combined model type. A request that fails this gets the same answer as a
  // full battle.
  const bool isSound = gang && gang->Record() && gang->modelType == Game::Character::ModelType::Combined;
  if (!isSound || joinedUserCount >= PlaceCount()) return Packet::JoinRefusal::BattleFull;
  // Only online battles close after the greeting. Offline, a free place can still be taken later.
  if (battle->regulation.isOnline && TeamProgress() >= Progress::GreetingAfter)
    return Packet::JoinRefusal::BattleRunning;
  return std::nullopt;
}

void StateBattleTeamSurvival::OnPlayerDied(PlayerServer& player) {
  battle->battleResult->AddDeadPlayerInBattle(player);
}

void StateBattleTeamSurvival::OnPlayerLeft(PlayerServer& player) {
  // Only a knocked-out player who still has a connection gets an early result, and only until the
  // overall result has started.
  if (!player.IsKnockOut() || !player.connectionId || battle->IsResultStarted()) return;
  // Set before the scores are reported, so that the report can carry the rank.
  player.status.resultRank = battle->battleResult->ComputeInBattleRankingDeadPlayers(player);
  SendEarlyResult(&player, *player.connectionId).EndWith(this).Ignore();
}

Task<> StateBattleTeamSurvival::SendEarlyResult(Ref<PlayerServer> player, ConnectionId connection) {
  constexpr float SecondsUntilRepeat = 5;
  co_await battle->battleResult->ReportScores(std::vector(1, player));
  // Asked again because the match may have ended while the scores were on their way.
  if (battle->IsResultStarted()) co_return;  // the final result is on its way
  const Packet::BattleResult result = battle->battleServer->CreateBattleResultPacket();
  battle->battleServer->Link().Send(connection, result);
  co_await NextTime(SecondsUntilRepeat);
  // Sends the same packet again after the pause, provided the connection still belongs to a
  // player.
  if (battle->battleServer->GetPlayerByConnectionId(connection)) battle->battleServer->Link().Send(connection, result);
}

// --- Bots ---

bool StateBattleTeamSurvival::HasRoomForBot(int32_t reservedPlaces) const {
  // With at most 10 bots, 12 places and 4 of them reserved, the limit is 8. It counts the bots
  // begun so far, whether or not they have finished loading.
  const int32_t mostBots = std::min(battle->stageData->maxbotnum(), PlaceCount() - reservedPlaces);
  return joinedUserCount < PlaceCount() && std::ssize(botCreations) < mostBots;
}

// No name comes twice in a match.
std::string StateBattleTeamSurvival::DrawBotName() {
  if (unusedBotNames.empty()) unusedBotNames = ListBotNames();
  const std::string name = DrawOne(unusedBotNames);
  // Removes all equal entries, so a name listed twice is used up by one draw.
  std::erase(unusedBotNames, name);
  return name;
}

// Not a coroutine itself: the bot leaves the queue and gets its name during the call, so two calls
// in a row can't pick the same planned bot.
Task<> StateBattleTeamSurvival::CreateNextBotPlayer() {
  if (plannedBots.empty()) plannedBots.push_back(CreateRandomBotUser());
  Battle::UserData user = std::move(plannedBots.front());
  plannedBots.pop_front();
  if (user.name.empty()) user.name = DrawBotName();
  return CreateBotPlayer(std::move(user));
}

Task<> StateBattleTeamSurvival::CreateBotPlayer(Battle::UserData user) {
  const Ref<PlayerServer> bot = co_await TakePlace(std::move(user));
  // Marked as a bot before Setup. The post-initialisation is put off, because InitBot runs in
  // FillWithBots once the teams are known.
  bot->SetBot(true, {.postInit = false});
  bot->Setup();
  bot->status.AddGold(PlayerShared::GetPlayerInitialGold());
}

Task<> StateBattleTeamSurvival::FillWithBots() {
  // Reserves nothing, as the greeting is over and online no more users are let in. One bot is
  // begun per frame, which spreads the load.
  while (HasRoomForBot(0)) {
    botCreations.push_back(CreateNextBotPlayer().EndWith(this));
    co_await NextFrame();
  }
  // Includes the bots begun during the greeting. The list must not grow while this loop waits;
  // StepGreeting, which also adds to it, no longer runs in this phase.
  for (const Task<>& creation : botCreations) {
    const Outcome<void> outcome = co_await Try(creation);
    // One failed bot is logged and skipped, so the others still get their initialisation and the
    // start isn't held up by the error.
    if (!outcome) Log::Warning("a bot could not be made: {}", Log::Describe(outcome.failure));
  }
  // The teams are complete, so each can choose its leader.
  for (const Ref<PlayerServer>& player : battle->battleServer->players) {
    if (player->IsBot()) player->InitBot();
  }
}

}  // namespace Qel
