#pragma once

#include "battle/ai/PlayerIntelligencePadControl.h"
#include "battle/ai/bots/PlayerNavigator.h"

namespace Qel {

class AimTarget;
class LocalPlayer;
class PlayerServer;
class StateBattle;

// How well a scripted user plays.
struct UserSkill {
  float reactionSeconds = 0;   // from seeing somebody to turning to them
  float degreesPerSecond = 0;  // the fastest turn of the camera
  float aimError = 0;          // degrees
  float holdsFireRate = 0;     // how often it forgets to shoot
  float restRate = 0;          // how often it stands still in place of going on
  float lifeToFlee = 0;        // the share of its life below which it runs away
  bool strafes = false;        // it moves while it shoots
  bool dashes = false;
  bool usesSkills = false;  // its cards and the special skill

  // Idle only leaves the bus.
  static const UserSkill Idle, Clumsy, Able;
};

// A user for the soak run, which tells whether a match suits people. It plays as they do: through the pad's driver and
// the camera, with the faults of its skill. It loots what lies nearby, and fights whom it sees.
class ScriptedUser final : public PlayerIntelligence {
 public:
  ScriptedUser(LocalPlayer& player, StateBattle& battle, const UserSkill& skill);

  void Update(float deltaTime) override;

 private:
  void OnHurt(int32_t attackerId);
  void Ride(float deltaTime);
  void Look(float deltaTime);
  void Decide();
  void Act(float deltaTime);
  void Fight(float deltaTime);
  void GoOn(float deltaTime);

  Ref<AimTarget> FindOpponent() const;
  Ref<AimTarget> FindChest(float reach) const;
  bool IsInView(const AimTarget& target) const;
  // Turns the camera towards the point, as fast as it can. Returns how many degrees are left.
  float TurnTo(const Vec3& point, float deltaTime);
  void Walk(const Vec3& direction);
  void UseSkills(float deltaTime);

  LocalPlayer& player;
  StateBattle& battle;
  const UserSkill& skill;
  PlayerIntelligencePadControl pad;
  PlayerNavigator navi;

  float secondsOnBus = 0;
  float jumpAfter;
  float lookTimer = 0;
  float decisionTimer = 0;
  bool isResting = false;
  Ref<AimTarget> seen;  // it has not reacted to this one yet
  float seenSeconds = 0;
  Ref<AimTarget> target;
  float missingSeconds = 0;
  Vec2 aimError;
  float aimErrorTimer = 0;
  float strafeSide = 1;
  bool holdsFire = false;
};

}  // namespace Qel
