#pragma once

#include "battle/player/KeyInput.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "battle/settings/ActionSettings.h"

namespace Qel {

class PlayerShared;
class SceneObject;
struct AttackParam;

// Where the other end of the wire has a player, and how much of the way there to go in this step.
struct SyncTarget {
  Vec3 position;
  Quat rotation;
  float positionRate = 1;
  float heightRate = 1;
  float rotationRate = 1;
};

// The behaviour of a player in one state. A player owns one object for each state (PlayerStates.h), and each frame
// calls the present one: UpdateIntel decides, UpdateAction acts, UpdateRotation turns. UpdateMove runs in each fixed
// step. Most states differ from one another only in their Traits and in what they decide.
class PlayerState {
 public:
  using State = PlayerStateId;

  // How the state follows the other end of the wire.
  enum class Sync { Full, PositionOnly, WithoutHeight, None };
  // Steered: the stick speeds the body up, within the action's limits. Pushed: only pushes and gravity move it.
  enum class Moves { Steered, Pushed, Not };
  enum class Turns { Not, ToTargetYaw };
  struct Traits {
    State state;
    Sync sync = Sync::Full;
    Moves moves = Moves::Steered;
    Turns turns = Turns::Not;
    bool isDashAction = false;  // the dash input speeds the body up too
  };

  // The bits of a clip's cancel moment: what may cut the motion short.
  enum CancelAttr { CancelByAim = 1, CancelByDash = 2, CancelByDodge = 4, CancelByGangAction = 8, CancelBySkill = 16 };

  PlayerState(PlayerShared& owner, const Traits& traits) : owner(owner), traits(traits) {}
  virtual ~PlayerState() = default;

  // Resets the timers and applies the action's push. Every override calls it.
  virtual void OnEnter(State previous);
  virtual void OnExit(State /*next*/) {}
  virtual void OnDamage(const AttackParam&) {}
  virtual void OnEffectPlayed(SceneObject& /*effect*/) {}
  virtual void OnCancelable(int32_t /*cancelAttr*/) {}

  // Not on remote players, whose states come from the server. It may change the key, to use a trigger up.
  void UpdateIntel(KeyInput& key, float deltaTime);
  virtual void UpdateAction(const KeyInput& key, float deltaTime);
  virtual void UpdateRotation(const KeyInput& key, float deltaTime);
  virtual void UpdateMove(const KeyInput& key, float deltaTime);

  // A new report of the player's pose has come. The server adopts it.
  virtual void OnChangeSyncTransform();
  virtual void UpdateSyncTransform(const SyncTarget& target);

  // Whether the camera turns with the player.
  virtual bool IsFollowPlayer() const { return false; }
  bool IsDashAction() const { return traits.isDashAction; }
  const ActionSettings::Action& Action() const;
  // The speed that the stick can reach in this state, or 0 if it has no effect.
  float TopSpeed() const;

  // The ways to move and turn (Movement.cpp), which weapons and skills use too.
  void Move(const KeyInput& key, float deltaTime, Moves moves = Moves::Steered);
  void Stay(float deltaTime);
  // By the clip's root motion.
  void MoveMotionTransformDelta(float deltaTime);
  void TurnTowards(float yaw, float maxDegrees);
  void TurnToTargetYaw(const KeyInput& key, float deltaTime);
  void SyncTransform(const SyncTarget& target, Sync sync);
  // Puts the server's body where its client has reported it, if the rule allows that.
  void AdoptReportedTransform();

  // Seconds in the state, as the two steps count them.
  float intelTimer = 0;
  float actionTimer = 0;

 protected:
  virtual void Decide(KeyInput& key, float deltaTime) = 0;
  virtual void ApplyInitialForce();
  virtual Vec3 GetInitialForceDirection() const;
  virtual bool IsCanAddSpeed() const { return true; }

  // Each of these returns whether it has changed the state or holds the player still.
  bool CheckCancelAction(const KeyInput& key, int32_t cancelAttr);
  bool WaitForGangSkill(const KeyInput& key);
  bool TryGangAction(const KeyInput& key);
  // Dash, Walk or Idle, as the stick says.
  void ResumeMoving(const KeyInput& key);

  PlayerShared& owner;

 private:
  void Accelerate(const KeyInput& key, float speedGain);
  void ApplyVelocity(const Vec3& groundNormal, float deltaTime);

  const Traits traits;
};

}  // namespace Qel
