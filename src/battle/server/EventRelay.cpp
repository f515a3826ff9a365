/*
 * Gathers hits and state changes in `fresh`, then on Update sends them to the live viewers and
 * queues a copy if anyone is delayed. A queued entry goes out once it is as old as the audience
 * delay. Send trims the messages to what happens near the object the viewer is centered on, taking
 * its position from a snapshot of matching age. Hits have to be added before Update to go out with
 * it.
 */
#include "battle/server/EventRelay.h"

#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/server/PartialSnapshot.h"
#include "battle/server/WorldSnapshotComponentServer.h"
#include "battle/session/StateBattle.h"

namespace Qel {

namespace {

// An absent point isn't near anything. Comparing squares avoids the root: at a distance of 10, an
// offset of (6, 0, 8) gives 100 <= 100 and still counts.
bool IsNear(const Packet::Maybe<Packet::Vec3>& point, const Packet::PlayerSync& viewer, float distance) {
  return point && SquaredLength(Unpack(point) - Unpack(viewer.position)) <= distance * distance;
}

bool Concerns(const Packet::Damage& damage, const Packet::PlayerSync& viewer) {
  const float distance = BattleParams().environment.damageDistanceThreshold;
  return damage.objectId == viewer.objectId || std::ranges::any_of(damage.attackParams, [&](const auto& attack) {
           return attack->ownerId == viewer.objectId || attack->senderId == viewer.objectId ||
                  IsNear(attack->hitPosition, viewer, distance) || IsNear(attack->from, viewer, distance) ||
                  IsNear(attack->to, viewer, distance);
         });
}

}  // namespace

void EventRelay::AddDamage(int32_t objectId, const DamageQueue& hits) {
  // The first hit since the last send opens the message and numbers it; later ones join it under
  // that number.
  if (!fresh.damages) fresh.damages.Edit().frame = ++damageFrame;
  hits.ToPacket(fresh.damages.Edit().damages.emplace_back().Edit(), objectId);
}

void EventRelay::CollectStateChanges(float deltaTime) {
  const BattleParamSettings::Environment& limits = BattleParams().environment;
  stateChangeTimer += deltaTime;
  if (limits.playerStateChangeDistanceThreshold <= 0 || stateChangeTimer < limits.playerStateChangeSendingInterval)
    return;
  stateChangeTimer = 0;
  for (const Ref<PlayerServer>& player : server.players) {
    if (auto change = player->TakeStateChange()) fresh.stateChanges.Edit().values.push_back(std::move(change));
  }
}

void EventRelay::Update(float deltaTime, std::span<Viewer> viewers) {
  CollectStateChanges(deltaTime);
  const float now = fresh.time = server.battle->ElapsedTime();
  if (fresh.damages || fresh.stateChanges) {
    for (Viewer& viewer : viewers) {
      if (!viewer.IsDelayed()) Send(fresh, viewer, 0);
    }
    if (std::ranges::any_of(viewers, &Viewer::IsDelayed)) delayed.push_back(fresh);
    fresh = {};
  }

  const float delay = BattleParams().environment.audienceDelayTime;
  // The oldest is in front, so the loop can stop at the first entry that isn't due. With a delay
  // of 5, one stamped 12 goes out at 17.
  for (; !delayed.empty() && now - delayed.front().time >= delay; delayed.pop_front()) {
    for (Viewer& viewer : viewers) {
      if (viewer.IsDelayed()) Send(delayed.front(), viewer, delay);
    }
  }
}

void EventRelay::Send(const News& news, Viewer& viewer, float age) {
  // A viewer who has just begun to lag has heard some of this already.
  if (news.time <= viewer.sentNewsTime) return;
  viewer.sentNewsTime = news.time;
  const Packet::WorldSnapshot* world = snapshots.SnapshotOfAge(age);
  const Packet::PlayerSync* center = world ? FindPlayerSync(*world, viewer.CenterObjectId()) : nullptr;

  if (news.damages) {
    Packet::Shared<Packet::Damages> message = news.damages;
    // Without a center, as for a viewer of the whole world or one whose object isn't in the
    // snapshot, nothing is removed.
    if (center) std::erase_if(message.Edit().damages, [&](const auto& damage) { return !Concerns(*damage, *center); });
    if (!message->damages.empty()) server.Link().Send(viewer.connection, *message);
  }
  if (news.stateChanges) {
    const float distance = BattleParams().environment.playerStateChangeDistanceThreshold;
    Packet::Shared<Packet::PlayerStateChanges> message = news.stateChanges;
    if (center) {
      std::erase_if(message.Edit().values,
                    [&](const auto& change) { return !IsNear(change->position, *center, distance); });
    }
    if (!message->values.empty()) server.Link().Send(viewer.connection, *message);
  }
}

}  // namespace Qel
