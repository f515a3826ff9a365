/*
 * Turns the server's records of a player's status effects into visible and audible changes on a
 * client. Merge replaces the list, compares it with the previous one by createId, and calls
 * OnSwitchedOff and OnSwitchedOn for what differs. These keep `playing`, with one entry per kind,
 * from which UpdateLoopSound picks the one looping sound. A warp's destination is chosen when its
 * effect goes on, and used when it goes off. Update runs apart from the records: it clears the
 * effects of a knocked-out player and works out the chase speed.
 */
#include "battle/status/StatusEffectDisplay.h"

#include "actor/Actor.h"
#include "audio/SeEmitter.h"
#include "audio/SoundManager.h"
#include "battle/attack/ShotRay.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/status/StatusKinds.h"
#include "battle/status/StatusSettings.h"
#include "engine/base/Random.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/EffectManager.h"

namespace Qel::Battle {

namespace {

using Id = Game::Skill::Id;

bool IsOn(StatusEffectList& list, int32_t createId) {
  const StatusEffect* effect = list.FindByCreateId(createId);
  return effect && effect->enable;
}

bool IsHeard(const StatusEffectSettings::Entry& look, const PlayerShared& player) {
  return player.IsLocalPlayer() || !look.isSoundForLocalPlayerOnly;
}

// Tries directions within the warp's angle. Takes the first that is free for long enough, or else the longest.
Vec3 FindWarpDestination(const StatusEffect& warp, const PlayerShared& player) {
  constexpr int Tries = 20;
  const float minDistance = warp.Param(0), maxDistance = warp.Param(1), opening = warp.Param(2);
  const float radius = player.colliderActor->Radius() * 0.9f;
  const QueryFilter obstacles(ObstacleLayers, *player.object);
  const float first = Random::Shared().Value();
  Vec3 longest;
  for (int i = 0; i < Tries && glm::length(longest) < minDistance; ++i) {
    // Spreads the tries evenly over the opening from a random start, and wraps round at its edge.
    // With an opening of 90 and a start of 0.92, the first yaws are 37.8 and 42.3, and the third
    // is -43.2.
    const float yaw = (Repeat(first + float(i) / Tries, 1) - 0.5f) * opening;
    const Vec3 direction = player.GetOwnerRotation() * FromEuler({0, yaw, 0}) * Axis::Forward;
    const Ray way{player.CenterPosition(), direction};
    const RaycastHit hit = Physics::SphereCast(way, radius, maxDistance, obstacles);
    // The ray has no width, so the radius is taken off to keep the body in front of the wall. A
    // wall nearer than the radius leaves 0.
    float free = hit ? hit.distance : maxDistance;
    // The sphere skips a wall that a runner has just got into.
    if (const RaycastHit wall = Physics::Raycast(way, free, obstacles)) free = std::max(wall.distance - radius, 0.0f);
    if (free > glm::length(longest)) longest = direction * free;
  }
  return player.GetOwnerPosition() + longest;
}

// Whether the great chest or the top player is ahead and within reach.
bool HasChaseTarget(const StatusEffect& chase, const PlayerOnClient& player) {
  const auto isAhead = [&](const AimTarget& target) {
    const Vec3 way = target.CenterPosition() - player.CenterPosition();
    // The height difference counts for the distance but not for the angle. An angle of 60 allows
    // 30 to either side.
    return target.IsValidAimTarget() && glm::length(way) <= chase.Param(1) &&
           Angle(player.GetOwnerRotation() * Axis::Forward, ProjectOnPlane(way, Axis::Up)) <= chase.Param(2) / 2;
  };
  const BattleClient& client = *player.battleClient;
  if (client.topPlayer && client.topPlayer->GetObjectId() != player.GetObjectId() && isAhead(*client.topPlayer))
    return true;
  return std::ranges::any_of(client.treasureChests,
                             [&](const auto& chest) { return chest->IsGreatTreasureChest() && isAhead(*chest); });
}

}  // namespace

void StatusEffectDisplay::Merge(const Packet::PlayerSync& sync) {
  StatusEffectList& effects = player.statusEffects;
  // The new list must be complete before the comparison, because OnSwitchedOff asks it whether
  // another effect of the kind is still on.
  std::swap(previous, effects);
  effects.Clear();
  for (const auto& record : sync.statusEffects) effects.Add(StatusEffect::FromPacket(*record));
  // The local player shows its own.
  if (player.IsPlayerClientAndLocalPlayer()) return;

  bool hasChanged = false;
  // Switching off comes first. If effect 7 is replaced by effect 8 of the same kind in one record,
  // the first loop leaves the kind playing and the second finds it there, so nothing restarts.
  for (const StatusEffect& effect : previous) {
    if (!effect.enable || IsOn(effects, effect.createId)) continue;
    OnSwitchedOff(effect);
    hasChanged = true;
  }
  for (const StatusEffect& effect : effects) {
    if (!effect.enable || IsOn(previous, effect.createId)) continue;
    OnSwitchedOn(effect);
    hasChanged = true;
  }
  if (hasChanged) UpdateLoopSound();
}

void StatusEffectDisplay::OnSwitchedOn(const StatusEffect& effect) {
  // Chosen now and kept until the effect goes off, where Warp uses it.
  if (effect.type == Id::WarpBullet && player.IsLocalPlayer()) warpDestination = FindWarpDestination(effect, player);

  const StatusEffectSettings::Entry* look = StatusEffectSettings::GetDataById(effect.type);
  if (!look || player.IsKnockOut() || std::ranges::count(playing, effect.type, &Playing::id) > 0) return;
  if (IsHeard(*look, player)) SoundManager::I()->PlaySe(look->sePath, player.GetOwnerPosition());
  Game::Effects& made = playing.emplace_back(Playing{effect.type}).effects;
  for (const Game::Fx& fx : look->fx)
    std::ranges::copy(fx.Play(player.actor.Get(), /*selfManageFx=*/false), std::back_inserter(made));
  player.actor->AddRendererCacheExclude(made);
}

void StatusEffectDisplay::OnSwitchedOff(const StatusEffect& effect) {
  if (effect.type == Id::WarpBullet && warpDestination) Warp();

  const StatusEffectSettings::Entry* look = StatusEffectSettings::GetDataById(effect.type);
  if (look && IsCircleSkill(effect.type) && !player.IsKnockOut()) {
    // Shown when the circle goes off, which is also when the server makes the blast. The scale is
    // half the radius: a radius of 6 gives 3.
    EffectManager::I()->CreateEffect(
        {.path = look->blastFxPath, .position = player.object->Position(), .scale = Vec3(effect.Param(0) / 2)});
  }
  const auto shown = std::ranges::find(playing, effect.type, &Playing::id);
  // Several effects of a kind share one entry, so it stays until the last enabled one is gone.
  if (shown == playing.end() || player.statusEffects.Has(effect.type)) return;
  Game::Fx::Stop(shown->effects, /*moveSceneRoot=*/false);
  playing.erase(shown);
}

void StatusEffectDisplay::UpdateLoopSound() {
  std::string_view wanted;
  for (const Playing& each : playing) {
    // The pointer can't be null: OnSwitchedOn adds an entry to `playing` only for a kind that has
    // settings.
    const StatusEffectSettings::Entry& look = *StatusEffectSettings::GetDataById(each.id);
    if (wanted.empty() && IsHeard(look, player)) wanted = look.loopSePath;
  }
  // Leaves a loop that is already right alone, so that it doesn't start over whenever some other
  // effect changes.
  if (wanted == (seEmitter ? seEmitter->FilePath() : std::string_view())) return;
  if (!seEmitter) {
    seEmitter = player.object->Add<SeEmitter>();
    seEmitter->option.enableWorldPosition = true;
  }
  wanted.empty() ? seEmitter->Cancel() : seEmitter->Reserve(wanted, /*isLoop=*/true);
}

void StatusEffectDisplay::StopAll() {
  for (Playing& each : playing) Game::Fx::Stop(each.effects, /*moveSceneRoot=*/false);
  playing.clear();
  Game::Fx::Stop(chaseEffects, /*moveSceneRoot=*/false);
  // Must follow the clearing of `playing`: with no entries left, no sound is wanted, and the loop
  // is cancelled.
  UpdateLoopSound();
}

void StatusEffectDisplay::Warp() {
  using enum PlayerStateId;
  // The destination is taken out before the checks below, so a warp that they refuse is dropped
  // and not made later.
  const Vec3 destination = *std::exchange(warpDestination, std::nullopt);
  const PlayerStateId state = player.GetState();
  if (player.IsKnockOut() || state == GangSkill) return;
  // The range relies on the order of the dash states in the enumeration.
  if ((state >= DashGetOver && state <= DashClimb) || state == GangActionCharging || state == GangAction)
    player.SetState(Idle);
  player.rigidbody->SetPosition(destination);
  // Without this the player would go on from the new place with the speed it had before.
  player.rigidbody->velocity = player.motion.moveVelocity = player.motion.forceVelocity = {};
}

void StatusEffectDisplay::Update() {
  if (player.IsKnockOut() && !playing.empty()) StopAll();

  const StatusEffect* chase =
      player.GetState() == PlayerStateId::Dash ? player.statusEffects.FindStrongest(Id::UpChaseSpeed) : nullptr;
  const float rate =
      chase && !player.IsPlayerClientAndLocalPlayer() && HasChaseTarget(*chase, player) ? chase->Param(0) : 0;
  // The new rate is stored on each call, but the effects change just when it crosses 0. From 0.2
  // to 0.3 they play on; from 0.3 to 0 they stop.
  if ((std::exchange(player.motion.chaseSpeedRate, rate) > 0) == (rate > 0)) return;
  Game::Fx::Stop(chaseEffects, /*moveSceneRoot=*/false);
  if (rate <= 0) return;
  for (const Game::Fx& fx : BattleParams().skill.fxValidChaseTarget) {
    std::ranges::copy(fx.Play(player.actor.Get(), /*selfManageFx=*/false), std::back_inserter(chaseEffects));
  }
}

}  // namespace Qel::Battle
