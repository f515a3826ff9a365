#pragma once

#include <vector>

#include "battle/ai/bots/PlayerNavigator.h"
#include "engine/object/Ref.h"

namespace Qel {

class DroneServer;
class PlayerServer;
struct BotSettings;

// The brain of a server's drone, which owns it. Each behaviour lasts for a time, and the drone looks for a target
// between two of them, and now and then while it travels.
class DroneIntelligence {
 public:
  enum class State { Idle = 1, RandomMove, Follow = 4, Return, Guard, Patrol, Attack, AttackDelay, Avoid };

  // Finds its leader and its team mates among what exists now.
  explicit DroneIntelligence(DroneServer& owner);

  // Forgets its target, and idles.
  void Reset();
  void UpdateIntelligence(float deltaTime);
  void OnDamage(PlayerServer& attacker);

  State GetState() const { return state; }
  Ref<PlayerServer> Target() const { return target; }

 private:
  void Enter(State next, float minSeconds, float maxSeconds);
  void SetIdle();
  void SetRandomMove();
  void SetMove();
  void SetAttack();
  void SetAvoid(const PlayerServer& attacker);
  // Returns whether it has a target, and so attacks.
  bool LookAround();
  void SetTravel(State next, float minSeconds, float maxSeconds);
  // Of the present behaviour, which is one that travels.
  Vec3 Goal() const;
  void UpdatePatrol(float deltaTime);
  void UpdateAttack(float deltaTime);
  void UpdateAvoid(float deltaTime);
  // Goes idle when it is that near, or the time is up.
  void Travel(float endDistance, float deltaTime);
  void UpdateDirection(const Vec3& point, float deltaTime);

  Ref<PlayerServer> SearchEnemy() const;
  bool IsOpponent(const PlayerServer& player) const;
  void RequestHelp(PlayerServer& attacker);
  void RequestedHelp(PlayerServer& attacker);
  float DistanceTo(const Vec3& point) const;
  float GetAngleToTarget(const Vec3& point) const;

  DroneServer& owner;
  const BotSettings& botData;
  Ref<PlayerServer> leader;                 // an enemy that it escorts
  std::vector<Ref<DroneServer>> teammates;  // the other drones of its area

  State state = State::Idle;
  float randomActionTimer = 0;  // what is left of the behaviour
  Ref<PlayerServer> target;
  Vec3 targetPosition;  // the aim of a burst, which doesn't follow the target; or the attacker that it avoids
  Vec3 moveDirection;
  PlayerNavigator navi;  // it goes straight while this has no path
  size_t curPatrolPointIndex = 0;
  float attackInterval = 0;
  Vec3 jammedPosition;
  float jammedTime = 0;
};

}  // namespace Qel
