#pragma once

#include "engine/base/Math.h"
#include "engine/base/Recycled.h"
#include "engine/object/Ref.h"

namespace Qel {

class AttackServer;
class PlayerServer;

// The places near a bot where a team mate's attack strikes again and again, such as a dome or a ring of fire. Only a
// user's attacks hurt their mates, so the bots' own don't count.
class BotHazards {
 public:
  explicit BotHazards(const PlayerServer& player) : player(player) {}

  // Once a frame.
  void Update(float deltaTime);
  // The horizontal direction that leads out of those that reach within `margin` metres of the point. Zero if none does.
  Vec3 WayOut(const Vec3& point, float margin) const;

 private:
  struct Hazard {
    Ref<AttackServer> volume;
    Vec3 from;  // it lies around this line, or around the point if both are the same
    Vec3 to;
    float radius = 0;
    float secondsLeft = 0;
  };

  bool IsHazard(const AttackServer& volume) const;
  void Note(const Ref<AttackServer>& volume);

  const PlayerServer& player;
  RecycledVector<Hazard> hazards;
};

}  // namespace Qel
