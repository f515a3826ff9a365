/*
 * Plays a battle as the local player, through the same keys and camera that a person uses. Each
 * Update clears the held keys, lets Look choose whom to attend to and Act decide what to do, and
 * then hands the keys to the pad. An opponent is first only `seen`, and becomes the `target` after
 * the reaction time of the UserSkill. With a target Act fights it, and without one it follows a
 * path to a goal that Decide picks anew every few seconds.
 */
#include "tests/game/ScriptedUser.h"

#include "battle/ai/Draws.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/drones/DroneClient.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Vectors.h"
#include "engine/render/Camera.h"

namespace Qel {

namespace {

constexpr float SightDistance = 28;
// To either side of the view, so the whole field is 70 degrees wide.
constexpr float HalfFieldOfView = 35;

}  // namespace

// No time seen ever reaches an infinite reaction time, so an opponent never becomes a target. The
// rest rate of 1 keeps it from walking off.
const UserSkill UserSkill::Idle{.reactionSeconds = std::numeric_limits<float>::infinity(), .restRate = 1};
const UserSkill UserSkill::Clumsy{
    .reactionSeconds = 1.6f, .degreesPerSecond = 80, .aimError = 7, .holdsFireRate = 0.5f, .restRate = 0.4f};
const UserSkill UserSkill::Able{.reactionSeconds = 0.35f,
                                .degreesPerSecond = 300,
                                .aimError = 1.2f,
                                .lifeToFlee = 0.35f,
                                .strafes = true,
                                .dashes = true,
                                .usesSkills = true};

ScriptedUser::ScriptedUser(LocalPlayer& player, StateBattle& battle, const UserSkill& skill)
    : PlayerIntelligence(player),
      player(player),
      battle(battle),
      skill(skill),
      pad(player),
      jumpAfter(Draws::Between(1, 8)) {
  // Damage is heard from the server's copy of the player, not from the local one.
  battle.battleServer->GetPlayer(player.GetObjectId())
      ->onDamage.Add(this, [this](PlayerShared&, const AttackParam& attack) { OnHurt(attack.ownerObjectId); });
}

void ScriptedUser::Update(float deltaTime) {
  KeyInput& key = player.localTempKey;
  // Held keys last for one update only. Whatever should stay pressed has to be set again each time
  // by the calls below.
  key.isInputWalk = key.isInputDash = key.boolLongTouch = false;
  key.screenDirection = {};
  key.screenDistance = 0;
  if (player.GetState() == PlayerStateId::Invisible) {
    Ride(deltaTime);
  } else if (!player.IsKnockOut() && player.cockpit) {
    Look(deltaTime);
    Act(deltaTime);
  }
  // Comes last, so that it works on the keys of this frame. It runs for a player who is knocked
  // out as well, with the keys released.
  pad.Update(deltaTime);
}

// It turns round to whoever has hit it, after a moment.
void ScriptedUser::OnHurt(int32_t attackerId) {
  // A hit can end a rest: with a rest rate of 0.4 the user stays idle in four cases out of ten. A
  // hit never starts one.
  isResting = isResting && Draws::Chance(skill.restRate);
  // Someone already noticed or fought keeps the attention.
  if (seen || target) return;
  seen = battle.battleClient->GetPlayer(attackerId);
  for (const Ref<DroneClient>& drone : battle.battleClient->drones) {
    if (drone && drone->GetObjectId() == attackerId) seen = drone;
  }
  // Puts off the next look until the reaction time is over. By then `seenSeconds` has grown as
  // long, and Look takes the attacker as target even if it stands behind the user.
  lookTimer = skill.reactionSeconds;
  seenSeconds = 0;
}

void ScriptedUser::Ride(float deltaTime) {
  // Counts only from when the bus may be left, so the drawn delay begins there and not at the
  // start of the ride.
  if (battle.rule->CanLeaveBus()) secondsOnBus += deltaTime;
  if (secondsOnBus > jumpAfter) player.localTempKey.trgBusTakeOff = true;
}

// --- What it sees ---

bool ScriptedUser::IsInView(const AimTarget& other) const {
  const Vec3 way = other.GetOwnerPosition() - player.GetOwnerPosition();
  // The view is the camera's, not the body's, and only the yaw counts. Something far above or
  // below can still be in view.
  const float yaw = ToEuler(player.cockpit->camera->object->Rotation()).y;
  return glm::length(way) < SightDistance && std::abs(DeltaAngle(yaw, YawOf(way))) < HalfFieldOfView &&
         player.IsTargetInsight(other, 360);
}

Ref<AimTarget> ScriptedUser::FindOpponent() const {
  Ref<AimTarget> nearest;
  float distance = SightDistance;
  const auto consider = [&](const Ref<AimTarget>& other) {
    if (!other || other->TeamId() == player.teamId || !other->IsValidAimTarget()) return;
    const float each = glm::distance(other->GetOwnerPosition(), player.GetOwnerPosition());
    // `distance` shrinks with each find, so the last one kept is the nearest. The test of the view
    // comes after it and is spared for those farther away.
    if (each >= distance || !IsInView(*other)) return;
    nearest = other;
    distance = each;
  };
  for (const Ref<PlayerClient>& other : battle.battleClient->players) consider(other);
  for (const Ref<DroneClient>& drone : battle.battleClient->drones) consider(drone);
  return nearest;
}

// Gives the nearest chest within reach, even behind a wall or behind the user. A caller who needs
// to see it has to check that.
Ref<AimTarget> ScriptedUser::FindChest(float reach) const {
  Ref<AimTarget> nearest;
  for (const Ref<TreasureChestClient>& chest : battle.battleClient->treasureChests) {
    if (!chest || !chest->IsValidAimTarget()) continue;
    const float distance = glm::distance(chest->GetOwnerPosition(), player.GetOwnerPosition());
    if (distance >= reach) continue;
    nearest = chest;
    reach = distance;
  }
  return nearest;
}

void ScriptedUser::Look(float deltaTime) {
  constexpr float LookInterval = 0.2f, Memory = 1.5f;
  // The timers run in each frame, though the looking below happens only every 0.2 seconds.
  seenSeconds = seen ? seenSeconds + deltaTime : 0;
  missingSeconds += deltaTime;
  lookTimer -= deltaTime;
  if (lookTimer > 0) return;
  lookTimer = LookInterval;
  // Must come before FindOpponent, which replaces `seen` by what is in view. An attacker from
  // behind, noted by OnHurt, would be lost there.
  if (!target && seen && seen->IsValidAimTarget() && seenSeconds >= skill.reactionSeconds) {
    target = seen;
    missingSeconds = 0;
  }

  const bool isNear = target && glm::distance(target->GetOwnerPosition(), player.GetOwnerPosition()) < SightDistance;
  // For a known target the field of view doesn't matter, only the distance and a clear sight.
  if (isNear && target->IsValidAimTarget() && player.IsTargetInsight(*target, 360)) missingSeconds = 0;
  // A target out of sight is remembered for 1.5 seconds, so stepping behind a corner for a moment
  // doesn't end the fight.
  if (target && (!target->IsValidAimTarget() || missingSeconds > Memory)) target = nullptr;
  const Ref<AimTarget> opponent = FindOpponent();
  // Someone new in view starts the reaction time from zero.
  if (std::exchange(seen, opponent) != opponent) seenSeconds = 0;
  // A chest is given up for an opponent, but a fight goes on with the same opponent even if
  // another comes nearer.
  const bool isFighting = target && !target.As<TreasureChestClient>();
  if (!isFighting && seen && seenSeconds >= skill.reactionSeconds) {
    target = seen;
    missingSeconds = 0;
  }
}

// Turns the camera part of the way to the point and returns how many degrees of yaw were missing
// before this turn, the aim error included.
float ScriptedUser::TurnTo(const Vec3& point, float deltaTime) {
  Cockpit& cockpit = *player.cockpit;
  const SceneObject& camera = *cockpit.camera->object;
  const Vec3 way = point - camera.Position();
  const Vec3 now = ToEuler(camera.Rotation());
  const float yaw = DeltaAngle(now.y, YawOf(way) + aimError.y);
  // The sign is turned because a positive pitch looks down, while a point above has a positive
  // height.
  const float pitch = DeltaAngle(now.x, -Degrees(std::atan2(way.y, glm::length(ToVector2XZ(way)))) + aimError.x);
  // The camera follows a little late, so a full correction in each frame would swing past the point.
  const float most = skill.degreesPerSecond * deltaTime;
  // At 300 degrees per second and 60 frames per second `most` is 5. A gap of 90 degrees asks for
  // 27 and gets 5, and a gap of 10 gets 3.
  cockpit.lookPointEulerAngles.y += std::clamp(yaw * 0.3f, -most, most);
  cockpit.SetLookPointPitch(cockpit.lookPointEulerAngles.x + std::clamp(pitch * 0.3f, -most, most));
  return std::abs(yaw);
}

// --- What it does ---

void ScriptedUser::Act(float deltaTime) {
  aimErrorTimer -= deltaTime;
  if (aimErrorTimer <= 0) {
    aimErrorTimer = Draws::Between(0.3f, 0.7f);
    // x is pitch and y is yaw, so the error up and down is half as large: for an `aimError` of 7,
    // up to 3.5 against 7 degrees. It holds until the next draw, so the aim drifts off for a while
    // instead of trembling in each frame.
    aimError = {Draws::Between(-skill.aimError, skill.aimError) / 2, Draws::Between(-skill.aimError, skill.aimError)};
    strafeSide = Draws::Sign();
    holdsFire = Draws::Chance(skill.holdsFireRate);
  }
  if (target) return Fight(deltaTime);
  GoOn(deltaTime);
}

void ScriptedUser::Fight(float deltaTime) {
  const bool isChest = bool(target.As<TreasureChestClient>());
  // Without a weapon the range is 0, so the user only walks up to the target and never gets to the
  // shooting below.
  const float range = player.status.CurrentWeapon() ? player.status.CurrentWeapon()->Range() : 0;
  const Vec3 way = target->GetOwnerPosition() - player.GetOwnerPosition();
  TurnTo(target->GetAimTargetPosition(), deltaTime);
  // It flees backwards, as TurnTo has already turned the view to the opponent. A chest is no
  // reason to flee.
  if (!isChest && player.GetOwnerHPRate() < skill.lifeToFlee) return Walk(-way);
  // Goes on to 80 percent of the range, so a target that steps back a little stays in reach. With
  // a range of 20 it stops at 16.
  if (glm::length(way) > range * 0.8f) return Walk(way);

  player.localTempKey.boolLongTouch = isChest || !holdsFire;
  if (isChest) return;
  if (skill.strafes && player.GetState() == PlayerStateId::Aim) {
    // The cross product with the up axis is level and at right angles to the way. `strafeSide`
    // picks left or right, and changes with the aim error.
    Walk(Normalized(glm::cross(Axis::Up, way)) * strafeSide);
  }
  if (skill.usesSkills) UseSkills(deltaTime);
}

void ScriptedUser::UseSkills(float deltaTime) {
  constexpr float UsesPerSecond = 0.3f;
  // Scaled by the frame's time, so the rate doesn't depend on the frame rate: at 60 frames per
  // second the chance is 0.005 per frame, or 0.3 uses a second on average.
  if (!Draws::Chance(UsesPerSecond * deltaTime)) return;
  KeyInput& key = player.localTempKey;
  const int slot = Random::Shared().Range(0, Battle::Card::SlotCount);
  const Battle::Card* card = player.GetCard(slot);
  if (card && card->IsAvailable()) {
    key.useCardTimeCounts[slot] = 0.2f;
    // One bit per slot, so slot 2 sets the value 4 and leaves the other bits alone.
    key.trgUseCardBitField |= 1 << slot;
  }
  if (player.CanUseGangSkill() && player.status.GangSkillPowerRate() >= 1) key.GangSkill(player);
}

void ScriptedUser::Decide() {
  constexpr float ChestReach = 60, GoldReach = 12;
  decisionTimer = Draws::Between(2, 5);
  isResting = Draws::Chance(skill.restRate);
  // The old path stays in `navi`, but GoOn doesn't follow it during a rest.
  if (isResting) return;
  // Later finds overwrite this goal: first a point 25 away in a random direction, then a chest
  // within 60, and last the nearest item within 12 that can be picked up.
  Vec3 goal = player.GetOwnerPosition() + FromEuler({0, Draws::Between(0, 360), 0}) * Vec3(0, 0, 25);
  if (const Ref<AimTarget> chest = FindChest(ChestReach)) goal = chest->GetOwnerPosition();
  float reach = GoldReach;
  for (const Ref<ItemClient>& pile : battle.battleClient->items) {
    if (!pile || pile->GetState() != ItemState::CanGet) continue;
    const float distance = glm::distance(pile->object->Position(), player.GetOwnerPosition());
    if (distance >= reach) continue;
    reach = distance;
    goal = pile->object->Position();
  }
  navi.FindPath(player.GetOwnerPosition(), goal);
}

void ScriptedUser::GoOn(float deltaTime) {
  constexpr float ChestRange = 8;
  decisionTimer -= deltaTime;
  if (decisionTimer <= 0) Decide();
  if (isResting) return;
  if (const Ref<AimTarget> chest = FindChest(ChestRange); chest && player.IsTargetInsight(*chest, 360)) {
    // The next update fights the chest like a target, which includes walking up to it and
    // shooting.
    target = chest;
    missingSeconds = 0;
    return;
  }
  const PlayerNavigator::Status way = navi.Update(player.GetOwnerPosition());
  if (way == PlayerNavigator::Status::Searching) return;
  if (way != PlayerNavigator::Status::Walking) {
    // The path has ended or failed, so the next update decides on a new goal at once instead of
    // waiting for the timer.
    decisionTimer = 0;
    return;
  }
  const Vec3 next = navi.GetWaypoint();
  // Looks at a point above the waypoint, so the view doesn't sink to the ground as the user comes
  // near.
  const Vec3 ahead = next + Axis::Up * 1.5f;
  const float turnLeft = TurnTo(ahead, deltaTime);
  Walk(next - player.GetOwnerPosition());
  // Dashes only on a long stretch, when the view is within 10 degrees of the way, so it doesn't
  // run past a turn.
  if (!skill.dashes || turnLeft > 10 || glm::distance(next, player.GetOwnerPosition()) < 10) return;
  KeyInput& key = player.localTempKey;
  key.isInputDash = key.boolLongTouch = true;
}

void ScriptedUser::Walk(const Vec3& direction) {
  const float yaw = ToEuler(player.cockpit->camera->object->Rotation()).y;
  // Takes the camera's yaw out of the direction, since the stick is relative to the view. If the
  // camera looks along the wanted way, the result is straight up, (0, 1), whatever the yaw. Height
  // is dropped first, so a slope doesn't shorten the push.
  const Vec3 stick = Normalized(FromEuler({0, -yaw, 0}) * ProjectOnPlane(direction, Axis::Up));
  KeyInput& key = player.localTempKey;
  key.screenDirection = ToVector2XZ(stick);
  key.isInputWalk = true;
}

}  // namespace Qel
