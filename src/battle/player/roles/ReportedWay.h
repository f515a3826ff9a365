#pragma once

#include <memory>
#include <optional>

#include "engine/base/Math.h"

namespace Qel {

class PlayerNavigator;
class PlayerServer;

// How a player on the server follows the positions that its client reports. A client owns its position, but the server
// moves the player too, by the same keys. It follows only where the player can have got: no faster than they are, and
// never through the stage. Whoever has a wall between them and their figure, as after a stall, is led around it.
class ReportedWay {
 public:
  explicit ReportedWay(PlayerServer& player);
  ~ReportedWay();

  // Once a frame, before the reports and after them.
  void BeginFrame(float deltaTime);
  void EndFrame();
  // How near the player comes to a report of this frame.
  Vec3 Follow(const Vec3& reported);
  // The client will jump up to so far from here, as soon as it hears of it.
  void AllowJump(float distance);

 private:
  Vec3 LeadAround(const Vec3& reported);
  void ReturnToGround();

  PlayerServer& player;
  Vec3 start;     // where the last report has put the player
  Vec3 previous;  // where the last frame has left them
  // How far from `start` they can be by now, seen from above, and how much higher. Down they go as fast as they fall.
  float reach = 0;
  float climb = 0;
  float saved = 0;    // of the reach, when the last report came
  float silence = 0;  // seconds since the last report
  std::unique_ptr<PlayerNavigator> detour;
  float detourAge = 0;
  std::optional<Vec3> lastStand;
  Vec3 jumpStart;
  float jumpDistance = 0;
  float jumpTime = 0;  // for which it is still allowed
};

}  // namespace Qel
