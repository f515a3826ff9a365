/*
 * Carries the players of a team battle along their routes and lets them off. Init collects the
 * routes, StartRun begins the intro or the drive, and Step then keeps to the clock, moves the
 * passengers, handles arrivals and ends the run once all buses are there. A player's busRouteIndex
 * ties it to a route and its Invisible state marks it as riding, and the same tests serve the
 * objects of the server and of the client. The phase and localArrived keep work from being done
 * too early or twice.
 */
#include "battle/rules/team/BusrunController.h"

#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/stage/BusController.h"
#include "battle/stage/BusRoute.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"
#include "engine/task/Awaiters.h"
#include "shell/GameManager.h"

namespace Qel {

namespace {

const Registered<BusrunController> busrunClass;

constexpr std::string_view DriveStartSound = "Sound/SE/Battle/se_btl_bus_drive01a";
constexpr std::string_view DriveLoopSound = "Sound/SE/Battle/se_btl_bus_drive01b";
constexpr std::string_view DriveEndSound = "Sound/SE/Battle/se_btl_bus_drive01c";

// The state is the only mark of a passenger: whoever leaves it is no longer carried or counted.
bool IsRiding(const PlayerShared& player) { return !player.IsEnemy() && player.GetState() == PlayerStateId::Invisible; }

// Only the yaw is kept, so a bus on a slope doesn't tilt its seats: angles of 10, 90 and 5 give 0,
// 90 and 0.
Quat GetBusRotation(const BusController& bus) { return FromEuler({0, ToEuler(bus.object->Rotation()).y, 0}); }

}  // namespace

void BusrunController::Fields(FieldVisitor& f) { f("useIntro", useIntro); }

void BusrunController::Init(Ref<StateBattle> owner) {
  battle = owner;
  // The order of the children gives the routes their indices, which busRouteIndex and BusSync rely
  // on.
  for (const Ref<BusRoute>& parts : object->GetAllInChildren<BusRoute>(Inactive::Include)) {
    routes.push_back({.parts = parts, .bus = parts->busController});
    parts->busController->object->SetActive(false);
    parts->busController->Init();
    if (parts->cameraRoot) parts->cameraRoot->SetActive(false);
    if (parts->introTimeline) parts->introTimeline->object->SetActive(false);
  }
}

// --- Who rides where ---

void BusrunController::SetTeamInfo(int32_t teamId, int64_t userId) {
  std::vector<int64_t>& members = teamDictionary[teamId];
  // The place in the list becomes the turn, so a second call for the same user must not add
  // another entry.
  if (std::ranges::count(members, userId) == 0) members.push_back(userId);
}

int BusrunController::GetRouteIndexByTeamId(int32_t teamId, int64_t userId) const {
  constexpr int64_t FirstTurn = 2;
  if (routes.empty()) return 0;
  int64_t turn = teamId;
  // With three routes, the first member of a listed team gets (0 + 2) % 3 = 2, the second 0 and
  // the third 1. A user missing from the list counts as one past the last. Without a list the
  // team's id is the turn, so all of team 1 gets route 0.
  if (const auto team = teamDictionary.find(teamId); team != teamDictionary.end()) {
    turn = std::ranges::find(team->second, userId) - team->second.begin();
  }
  return int((turn + FirstTurn) % RouteCount());
}

const BusrunController::RouteData* BusrunController::RouteOf(const PlayerShared& player) const {
  return player.busRouteIndex >= 0 && player.busRouteIndex < RouteCount() ? &routes[size_t(player.busRouteIndex)]
                                                                          : nullptr;
}

Ref<PlayerShared> BusrunController::ViewedPlayer() const {
  const Ref<PlayerShared> viewed = battle->cockpit ? battle->cockpit->targetPlayer : nullptr;
  // A player without a valid route counts as nobody, so callers may dereference RouteOf for the
  // result.
  return viewed && RouteOf(*viewed) ? viewed : nullptr;
}

std::optional<Vec3> BusrunController::ViewedBusStartPosition() const {
  const Ref<PlayerShared> viewed = ViewedPlayer();
  return viewed ? std::optional(RouteOf(*viewed)->bus->GetStartPosition()) : std::nullopt;
}

float BusrunController::Progress(int routeIndex) const { return routes.at(size_t(routeIndex)).bus->Progress(); }

Packet::Shared<Packet::BusSync> BusrunController::CreateBusSync() const {
  Packet::Shared<Packet::BusSync> sync;
  if (phase != Phase::Run) return sync;
  for (const RouteData& route : routes) sync.Edit().playerCounts.push_back(route.passengerCount);
  return sync;
}

void BusrunController::SyncMemberCount(const Packet::BusSync& sync) {
  // The counts are matched by index, so a list of another length is dropped whole.
  if (phase != Phase::Run || sync.playerCounts.size() != routes.size()) return;
  for (size_t i = 0; i < routes.size(); ++i) routes[i].passengerCount = sync.playerCounts[i];
}

// --- The start ---

void BusrunController::StartRun() {
  phase = Phase::Intro;
  const Ref<PlayerShared> viewed = ViewedPlayer();
  if (viewed) {
    // Must be set first, as SetRideCameraActive uses it as an index and NoRoute is not a valid
    // one.
    localPlayerRouteIndex = viewed->busRouteIndex;
    SetRideCameraActive(true);
    battle->cockpit->OnBusBoarded();
    onBoarding();
  }
  if (!useIntro || routes.empty()) return StartRoutes();

  const Ref<PlayableDirectorController> intro = (viewed ? *RouteOf(*viewed) : routes.front()).parts->introTimeline;
  // Whole seconds only: an intro of 7.8 s lasts 7. If the route has no timeline, the drive starts
  // after one second. Where nobody is viewed, the first route's intro gives the time but isn't
  // shown.
  introSecondsLeft = intro ? std::floor(intro->Duration()) : 1;
  if (intro && viewed) intro->object->SetActive(true);
}

void BusrunController::SetRideCameraActive(bool active) const {
  const Ref<SceneObject> camera = routes[size_t(localPlayerRouteIndex)].parts->cameraRoot;
  if (camera) camera->SetActive(active);
}

void BusrunController::FollowViewedPlayer() {
  const Ref<PlayerShared> viewed = ViewedPlayer();
  if (!viewed || localPlayerRouteIndex == NoRoute || localArrived) return;
  // Turns off the old route's camera, so it must come before the index changes.
  SetRideCameraActive(false);
  localPlayerRouteIndex = viewed->busRouteIndex;
  SetRideCameraActive(true);
  // During the intro this is left to StartRoutes, which makes the call for the new route.
  if (phase == Phase::Run) battle->cockpit->OnBusDeparted(*this);
}

void BusrunController::StartRoutes() {
  phase = Phase::Run;
  for (const RouteData& route : routes) {
    route.bus->object->SetActive(true);
    route.bus->SetCurDistance(0);
    if (GameManager::IsServer()) route.bus->DisableRenderers();
  }
  if (localPlayerRouteIndex != NoRoute) battle->cockpit->OnBusDeparted(*this);
  if (battle->battleClient) delayBusSeLoop = PlayDriveSound().EndWith(this);
}

Task<> BusrunController::PlayDriveSound() {
  SoundManager::I()->PlaySe(DriveStartSound);
  co_await NextTime(std::max(0.1f, float(SoundManager::I()->GetClipDuration(DriveStartSound))));
  loopSeSlotIndex = SoundManager::I()->PlaySe(DriveLoopSound, /*isLoop=*/true);
}

// --- The ride ---

void BusrunController::Step(float deltaTime, float gameTime) {
  // When the intro runs out, the same step goes on with the drive.
  if (phase == Phase::Intro && (introSecondsLeft -= deltaTime) <= 0) StartRoutes();
  // Set only where there is a client. It stands before the check of the phase, so it goes on after
  // the run has ended.
  if (localArrived) HideBusesAtTheCamera();
  if (phase != Phase::Run) return;

  FollowClock(deltaTime, gameTime);
  if (battle->battleServer) CarryServerPlayers();
  if (battle->battleClient && battle->battleClient->localPlayer) Carry(*battle->battleClient->localPlayer);
  for (RouteData& route : routes) {
    if (!route.hasArrived && route.bus->Progress() >= 1) SetBusArrived(route);
  }

  const Ref<PlayerShared> viewed = ViewedPlayer();
  if (viewed && !IsRiding(*viewed)) OnLocalPlayerArrived();
  // With no routes this holds at once, so the run ends in its first step.
  if (std::ranges::all_of(routes, &RouteData::hasArrived)) EndRun();
}

void BusrunController::FollowClock(float deltaTime, float gameTime) {
  constexpr float LargestDrift = 0.5f;
  // Small differences are left alone, so the buses aren't moved by a jump in each step. At a local
  // time of 10 s, a game time of 10.4 changes nothing, while 10.6 sets the clock and the buses
  // that still drive.
  if (std::abs(localGameTime - gameTime) > LargestDrift) {
    localGameTime = gameTime;
    for (const RouteData& route : routes) {
      if (!route.hasArrived) route.bus->SetProgressByTime(gameTime);
    }
  }
  localGameTime += deltaTime;
}

// A driving bus has no body, so it drives through those who have landed on its road. It mustn't fill their view
// meanwhile.
void BusrunController::HideBusesAtTheCamera() {
  const Vec3 eye = battle->cockpit->camera->object->Position();
  const Ref<PlayerShared> viewed = battle->cockpit->targetPlayer;
  for (const RouteData& route : routes) {
    const bool isInTheWay = route.bus->IsNear(eye) || (viewed && route.bus->IsNear(viewed->GetOwnerPosition()));
    route.bus->SetHidden(isInTheWay && !route.hasArrived);
  }
}

// Above the road behind the bus, so that whoever jumps off in a bend does not land in a house. Team mates jump
// together, so they sit side by side.
Vec3 BusrunController::SeatOf(const PlayerShared& player, const BusController& bus) const {
  constexpr std::array Sides{0.0f, -1.5f, 1.5f};
  // The number of team mates with a smaller object id gives the side: 0 sits in the middle, 1 at
  // -1.5, 2 at 1.5, and 3 in the middle again. The order of the list doesn't matter.
  const auto sitsBefore = [&](const Ref<PlayerShared>& other) {
    return !other->IsEnemy() && other->teamId == player.teamId && other->GetObjectId() < player.GetObjectId();
  };
  const auto seat = player.IsServerObject() ? std::ranges::count_if(battle->battleServer->players, sitsBefore)
                                            : std::ranges::count_if(battle->battleClient->players, sitsBefore);
  return bus.PointBehind(8) + Axis::Up * 4.0f + GetBusRotation(bus) * Axis::Right * Sides[size_t(seat) % Sides.size()];
}

void BusrunController::Carry(PlayerShared& player) const {
  const RouteData* route = RouteOf(player);
  if (!route || !IsRiding(player)) return;
  player.SetStartPosition(SeatOf(player, *route->bus));
  if (player.localCurrentKey.trgBusTakeOff) player.SetTakeOff(GetBusRotation(*route->bus));
}

void BusrunController::CarryServerPlayers() {
  // Counted anew in each step, so nobody has to subtract those who leave.
  for (RouteData& route : routes) route.passengerCount = 0;
  for (const Ref<PlayerServer>& player : battle->battleServer->players) {
    Carry(*player);
    if (IsRiding(*player) && RouteOf(*player)) ++routes[size_t(player->busRouteIndex)].passengerCount;
  }
}

// --- The end ---

void BusrunController::SetBusArrived(RouteData& route) {
  // Facing back along the road: a bus at yaw 90 throws its riders out at 270.
  const Quat backwards = FromEuler({0, 180, 0}) * GetBusRotation(*route.bus);
  const auto throwOut = [&](const auto& players) {
    for (const auto& player : players) {
      // RouteOf is compared by address, so the route passed in must be the element of routes
      // itself and not a copy.
      if (!IsRiding(*player) || RouteOf(*player) != &route || player->IsPlayerClientAndLocalPlayer()) continue;
      player->SetStartDirection(route.bus->GetEndPosition());
      player->SetTakeOff(backwards);
    }
  };
  if (battle->battleServer) throwOut(battle->battleServer->players);
  if (battle->battleClient) throwOut(battle->battleClient->players);
  if (battle->battleClient && battle->battleClient->localPlayer)
    throwOut(std::array{battle->battleClient->localPlayer});

  route.hasArrived = true;
  route.bus->SetEnabled(false);
  route.bus->SetEnableRigidbody();
  route.bus->DisableEffect();
  route.bus->PlayStopEffect();
  if (route.parts->routeLine) route.parts->routeLine->SetActive(false);
}

void BusrunController::EndRun() {
  phase = Phase::Arrival;
  OnLocalPlayerArrived();
  if (!battle->battleClient) return;
  // Cancelled first, or a loop still waiting for the start sound could begin after the end sound.
  delayBusSeLoop.Cancel();
  SoundManager::I()->PlayLoopEndSe(loopSeSlotIndex, DriveLoopSound, DriveEndSound);
}

void BusrunController::OnLocalPlayerArrived() {
  // Step can call this again and again, and EndRun calls it once more; only the first call does
  // the work.
  if (!battle->battleClient || std::exchange(localArrived, true)) return;
  if (localPlayerRouteIndex == NoRoute) return;

  SoundManager::I()->PlaySe("Sound/SE/Battle/se_btl_bus_dooropen01");
  SetRideCameraActive(false);
  battle->cockpit->OnBusLeft();
  onLanding();
}

}  // namespace Qel
