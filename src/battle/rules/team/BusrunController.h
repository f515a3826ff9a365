#pragma once

#include <map>
#include <optional>
#include <vector>

#include "battle/protocol/records/BattleSync.h"
#include "engine/object/Event.h"
#include "engine/scene/Component.h"
#include "engine/task/Task.h"

namespace Qel {

class BusController;
class BusRoute;
class PlayerShared;
class StateBattle;

// The ride into a team battle. Each player is hidden and rides on the bus of its route until it jumps off, or is thrown
// out at the route's end. Both roles drive their own buses by the rule's clock. It sits on the stage's bus-run
// template, whose BusRoute children are the routes, and the rule steps it.
class BusrunController : public Component {
 public:
  enum class Phase { Ready, Intro, Run, Arrival };
  static constexpr int NoRoute = -1;

  void Fields(FieldVisitor& f) override;
  void Init(Ref<StateBattle> owner);
  // The players are hidden already.
  void StartRun();
  void Step(float deltaTime, float gameTime);

  // The members of a team from the lobby ride one route after the other. Any other team rides together.
  void SetTeamInfo(int32_t teamId, int64_t userId);
  int GetRouteIndexByTeamId(int32_t teamId, int64_t userId) const;

  Phase CurPhase() const { return phase; }
  int RouteCount() const { return int(routes.size()); }
  // That of the bus which the camera and the map follow, or NoRoute if nobody was viewed when the run started.
  int ViewedRouteIndex() const { return localPlayerRouteIndex; }
  // From 0 to 1.
  float Progress(int routeIndex) const;
  int32_t PassengerCount(int routeIndex) const { return routes.at(size_t(routeIndex)).passengerCount; }
  std::optional<Vec3> ViewedBusStartPosition() const;
  // Moves the camera and the map to the bus that the viewed player has changed over to.
  void FollowViewedPlayer();

  // Absent unless the buses are driving.
  Packet::Shared<Packet::BusSync> CreateBusSync() const;
  void SyncMemberCount(const Packet::BusSync& sync);

  Event<> onBoarding;
  Event<> onLanding;  // the viewed player has left the bus

 private:
  struct RouteData {
    Ref<BusRoute> parts;
    Ref<BusController> bus;
    int32_t passengerCount = 0;
    bool hasArrived = false;
  };

  // Null for a player whose route doesn't exist.
  const RouteData* RouteOf(const PlayerShared& player) const;
  Ref<PlayerShared> ViewedPlayer() const;
  void SetRideCameraActive(bool active) const;
  void StartRoutes();
  Task<> PlayDriveSound();
  void FollowClock(float deltaTime, float gameTime);
  Vec3 SeatOf(const PlayerShared& player, const BusController& bus) const;
  // Moves a passenger along, and lets it off if it asks to.
  void Carry(PlayerShared& player) const;
  void CarryServerPlayers();
  void SetBusArrived(RouteData& route);
  void EndRun();
  void HideBusesAtTheCamera();
  void OnLocalPlayerArrived();

  bool useIntro = false;

  Ref<StateBattle> battle;
  std::vector<RouteData> routes;
  std::map<int32_t, std::vector<int64_t>> teamDictionary;
  Phase phase = Phase::Ready;
  int localPlayerRouteIndex = NoRoute;
  float introSecondsLeft = 0;
  float localGameTime = 0;
  bool localArrived = false;
  Task<> delayBusSeLoop;
  int loopSeSlotIndex = -1;
};

}  // namespace Qel
