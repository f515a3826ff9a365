/*
 * Turns what a bot wants to do into the key input of its player, once per frame. Update clears the
 * turn request, lets the virtual UpdateInternal work the keys or releases them if the bot can't
 * act, and then calls CreateKey and the player's state update. The movement and aim methods all
 * write to the player's one localTempKey, so a later call in a frame overrides an earlier one.
 * PostInit has to run first, since it finds the team and the leader and lifts the block on acting.
 */
#include "battle/ai/bots/PlayerIntelligenceBotControl.h"

#include "battle/ai/Draws.h"
#include "battle/attack/ShotRay.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Vectors.h"
#include "engine/physics/Physics.h"

namespace Qel {

// The settings are kept by reference and must outlive the driver. The handlers call virtual
// methods when an event fires, so the overrides of a derived class run.
PlayerIntelligenceBotControl::PlayerIntelligenceBotControl(PlayerServer& owner, const BotSettings& botData)
    : PlayerIntelligence(owner), player(owner), botData(botData) {
  owner.onHurt.Add(this, [this](Ref<AimTarget> attacker, int32_t) { OnDamage(attacker); });
  owner.onHitDealt.Add(this, [this](AimTarget&) { OnAttack(); });
}

// --- The team ---

void PlayerIntelligenceBotControl::PostInit() {
  // A human mate is preferred as leader, then a bot that already leads. Since IsLeader is false
  // before a mate's own PostInit, the order of the calls decides: if bots A, B and C start in
  // turn, A finds nobody and leads, and B and C take A.
  SearchTeammate();
  auto found = std::ranges::find_if(teammates, [](const auto& mate) { return !mate->IsBot(); });
  if (found == teammates.end()) {
    found = std::ranges::find_if(teammates, [](const auto& mate) { return mate->intelligenceBotControl->IsLeader(); });
  }
  leader = found == teammates.end() ? nullptr : *found;
  isInitialized = true;
}

// An enemy's team are the enemies of its spawn area.
void PlayerIntelligenceBotControl::SearchTeammate() {
  teammates.clear();
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    if (other == &player || other->IsEnemy() != player.IsEnemy() || teammates.size() == MaxTeammates) continue;
    // The area is tested for null first, or enemies without an area would all count as one team.
    const bool isMate = player.IsEnemy() ? player.enemySpawnArea && other->enemySpawnArea == player.enemySpawnArea
                                         : other->teamId == player.teamId;
    if (isMate) teammates.push_back(other);
  }
}

Ref<PlayerServer> PlayerIntelligenceBotControl::Leader() const {
  return leader && !leader->IsKnockOut() ? leader : nullptr;
}

bool PlayerIntelligenceBotControl::IsLeader() const { return isInitialized && !Leader(); }

// --- The frame ---

void PlayerIntelligenceBotControl::Update(float deltaTime) {
  KeyInput& key = Key();
  // Unlike the held keys, a turn lasts for one frame, so whoever wants to go on turning must ask
  // again each time.
  key.targetRotationYaw = KeyInput::NoYaw;
  key.actionRotationY = ToEuler(player.GetOwnerRotation()).y;
  const bool canAct = isInitialized && !player.IsKnockOut() && player.GetState() != PlayerStateId::Invisible &&
                      player.battle->rule->CanPlayerControl();
  // Releasing matters here because keys stay held: a bot that is knocked out while walking would
  // otherwise keep its last input.
  canAct ? UpdateInternal(deltaTime) : ReleaseKeys();
  CreateKey();
  player.UpdateStateIntel(deltaTime);
}

Vec3 PlayerIntelligenceBotControl::Position() const { return player.GetOwnerPosition(); }

// --- The hands ---

KeyInput& PlayerIntelligenceBotControl::Key() const { return player.localTempKey; }

void PlayerIntelligenceBotControl::ReleaseKeys() {
  Stand();
  ReleaseAim();
  Key().isInputGangAction = false;
}

void PlayerIntelligenceBotControl::Stand() { Walk({}); }

void PlayerIntelligenceBotControl::Walk(const Vec3& direction) {
  KeyInput& key = Key();
  key.worldDirection = Normalized(ProjectOnPlane(direction, Axis::Up));
  // The stick is read as if a camera stood behind the bot.
  key.screenDirection = ToVector2XZ(glm::inverse(player.GetOwnerRotation()) * key.worldDirection);
  // This relies on Normalized giving zero for a zero vector, which is how Stand stops the bot.
  key.isInputWalk = key.worldDirection != Vec3();
  // Drag and dash are cleared here, so callers must set them after Walk.
  key.screenDistance = 0;
  key.isInputDash = false;
}

void PlayerIntelligenceBotControl::MoveToPosition(const Vec3& position, Pace pace) {
  // The two limits keep a dash from flickering: at 25 degrees off course a running dash goes on,
  // but a new one doesn't start.
  constexpr float StartDashAngle = 10;
  constexpr float EndDashAngle = 40;
  Walk(position - Position());
  if (pace == Pace::Walk || player.IsEnemy()) return;

  KeyInput& key = Key();
  const bool isDashing = player.GetState() == PlayerStateId::Dash;
  const float heading = isDashing ? player.States().dash.moveDirectionYaw : key.actionRotationY;
  const float error = DeltaAngle(heading, YawOf(key.worldDirection));
  key.isInputDash = std::abs(error) < (isDashing ? EndDashAngle : StartDashAngle);
  if (isDashing) DragSideways(error);
}

void PlayerIntelligenceBotControl::DragSideways(float error) {
  constexpr float FullLockAngle = 12;
  constexpr float FullDrag = 220;  // in the units of the pad
  Key().screenDirection = {error < 0 ? -1 : 1, 0};
  // The drag grows with the error up to 12 degrees. An error of -6 pulls to the left with 110,
  // half of the full drag.
  Key().screenDistance = FullDrag * Clamp01(std::abs(error) / FullLockAngle);
}

void PlayerIntelligenceBotControl::SteerTo(const Vec3& position) {
  Walk(position - Position());
  DragSideways(DeltaAngle(ToEuler(player.GetOwnerRotation()).y, YawOf(Key().worldDirection)));
}

void PlayerIntelligenceBotControl::RotateToPosition(const Vec3& position) {
  ReleaseKeys();
  Key().targetRotationYaw = YawOf(position - Position());
}

void PlayerIntelligenceBotControl::Dodge(const Vec3& direction) {
  ReleaseAim();
  Walk(direction);
  // The flick copies the direction that Walk has just flattened and normalized, so Walk must come
  // first.
  Key().worldDirectionFlick = Key().worldDirection;
  Key().Dodge(player);
}

void PlayerIntelligenceBotControl::HoldAim(Trigger trigger) {
  KeyInput& key = Key();
  key.boolLongTouch = true;
  // Aiming waits until the player can attack, while the long touch is held regardless.
  key.boolAiming = player.CanAttack();
  key.boolAttack = key.bool3DTouch = trigger == Trigger::Pulled;
}

void PlayerIntelligenceBotControl::ReleaseAim() {
  KeyInput& key = Key();
  key.boolLongTouch = key.boolAiming = key.boolAttack = key.bool3DTouch = false;
}

void PlayerIntelligenceBotControl::AimAt(const Vec3& point) {
  const Vec3 way = point - player.GetAimTargetPosition();
  KeyInput& key = Key();
  player.botAimPosition = point;
  // The angle is negated, so looking up is negative: a point 3 higher and 4 away gives about -37
  // degrees.
  key.attackRotationX = -Degrees(std::atan2(way.y, glm::length(ToVector2XZ(way))));
  key.attackRotationY = key.targetRotationYaw = YawOf(way);
  // A walking bot keeps its own heading while the weapon turns, so the walking keys must be set
  // before this call.
  if (!key.isInputWalk) key.actionRotationY = key.targetRotationYaw;
}

bool PlayerIntelligenceBotControl::IsWayFree(const Vec3& direction, float distance) const {
  constexpr float KneeHeight = 0.6f;
  constexpr float DeepestStep = 1.5f;
  const Vec3 start = Position() + Axis::Up * KneeHeight;
  const Vec3 end = start + Normalized(direction) * distance;
  // The line at knee height looks for walls. The ray down from its far end is 2.1 long, so it
  // accepts ground up to 1.5 below the bot's feet.
  return !Physics::Linecast(start, end, {ObstacleLayers, *player.object}) &&
         Physics::Raycast({end, -Axis::Up}, KneeHeight + DeepestStep, {GroundLayers, *player.object});
}

Vec3 PlayerIntelligenceBotControl::GetRandomMoveDirection() const {
  constexpr float LookAhead = 5;
  Vec3 direction;
  // If all six draws are blocked, the last one is returned anyway, and the caller isn't told.
  for (int triesLeft = 6; triesLeft > 0; --triesLeft) {
    direction = FromEuler({0, Draws::Between(0, 360), 0}) * Axis::Forward;
    if (IsWayFree(direction, LookAhead)) break;
  }
  return direction;
}

}  // namespace Qel
