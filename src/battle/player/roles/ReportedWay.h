#pragma once

#include <memory>
#include <optional>

#include "battle/player/roles/TravelAllowance.h"
#include "engine/base/Math.h"

namespace Qel {

class PlayerNavigator;
class PlayerServer;

// How a player on the server follows the positions that its client reports. A client owns its position, but the server
// moves the player too, by the same keys. It follows only where the player can have got: as far as their
// TravelAllowance goes, and never through the stage, unless a warp card or a skill lets them jump. Whoever has a wall
// between them and their figure, as after a stall, is led around it.
//
// All distances count from the place to which the last report was followed. The figure itself may be elsewhere: a
// dodge, a landing and others move it without a look at the reports.
class ReportedWay {
 public:
  explicit ReportedWay(PlayerServer& player);
  ~ReportedWay();

  // Once a frame, before its updates and after them. `isHeard` tells whether there are any.
  void BeginFrame(float deltaTime, bool isHeard);
  void EndFrame();
  // Returns the place to which the player follows a report of this frame.
  Vec3 Follow(const Vec3& reported);
  // For an update that reports no position: the player is where the server has them.
  void FollowServer();
  // The client will jump up to so far, as soon as it hears of it. Only a jump may lead through the stage.
  void AllowJump(float distance) { allowance.AllowJump(distance); }

 private:
  Vec3 Approach(const Vec3& reported, float highest);
  Vec3 LeadAround(const Vec3& reported);
  float HeightWithoutClimbing(const Vec3& reported) const;
  void ReturnToGround();

  PlayerServer& player;
  TravelAllowance allowance;
  Vec3 start;      // where the last report has put the player
  Vec3 previous;   // where the last frame has left their figure
  float lift = 0;  // how much the server itself has raised the figure since the last report; less than 0 for a fall
  std::unique_ptr<PlayerNavigator> detour;
  float detourAge = 0;
  std::optional<Vec3> lastStand;
};

}  // namespace Qel
