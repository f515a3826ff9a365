/*
 * Two relays share one template that queues and sends, while each derived class fills `fresh` and
 * decides in Filter what a viewer gets. Flush stamps the fresh message, sends it to the live
 * viewers, queues it if anyone is delayed, and then sends what has come due. Each relay keeps its
 * last sent time in its own field of Viewer, so hits and state changes don't hold each other back.
 */
#include "battle/server/EventRelays.h"

#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/server/PartialSnapshot.h"
#include "battle/server/WorldSnapshotComponentServer.h"
#include "battle/session/StateBattle.h"

namespace Qel {

namespace {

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

template <class Message>
void EventRelay<Message>::Flush(std::span<Viewer> viewers) {
  const float now = server.battle->ElapsedTime();
  if (fresh) {
    const TimestampedPacket packet{now, std::exchange(fresh, {})};
    for (Viewer& viewer : viewers) {
      if (!viewer.IsDelayed()) FilterAndSendPacket(packet, viewer, 0);
    }
    // Not queued when nobody is delayed, so the queue doesn't grow for no one.
    if (std::ranges::any_of(viewers, &Viewer::IsDelayed)) packetQueue.push_back(packet);
  }
  const float delay = BattleParams().environment.audienceDelayTime;
  // `due` stops at the first message that is too young, and all before it are erased together.
  // With a delay of 10 at time 30, those stamped 18 and 20 go, and one stamped 21 stays.
  auto due = packetQueue.begin();
  for (; due != packetQueue.end() && now - due->time >= delay; ++due) {
    for (Viewer& viewer : viewers) {
      if (viewer.IsDelayed()) FilterAndSendPacket(*due, viewer, delay);
    }
  }
  packetQueue.erase(packetQueue.begin(), due);
}

template <class Message>
void EventRelay<Message>::FilterAndSendPacket(const TimestampedPacket& packet, Viewer& viewer, float age) {
  // A viewer who turns from live to delayed has had the latest messages already; this keeps the
  // queue from repeating them.
  if (packet.time <= viewer.*sentTime) return;
  // Set before the filter, so a message that held nothing for this viewer counts as dealt with
  // too.
  viewer.*sentTime = packet.time;

  const Packet::WorldSnapshot* world = snapshots.SnapshotOfAge(age);
  const Packet::PlayerSync* center = world ? FindPlayerSync(*world, viewer.CenterObjectId()) : nullptr;
  Packet::Shared<Message> message = packet.message;
  if (center && !Filter(message.Edit(), *center)) return;
  viewer.totalSentBytes += server.Link().Send(viewer.connection, *message);
}

// The template's bodies are in this file, so the two versions that others link against must be
// made here.
template class EventRelay<Packet::Damages>;
template class EventRelay<Packet::PlayerStateChanges>;

// --- Hits ---

DamageComponentServer::DamageComponentServer(BattleServer& server, const WorldSnapshotComponentServer& snapshots)
    : EventRelay(server, snapshots, &Viewer::sentDamageTime) {}

void DamageComponentServer::AddDamage(int32_t objectId, const DamageQueue& hits) {
  if (!fresh) fresh.Edit().frame = ++frame;
  hits.ToPacket(fresh.Edit().damages.emplace_back().Edit(), objectId);
}

bool DamageComponentServer::Filter(Packet::Damages& message, const Packet::PlayerSync& center) const {
  std::erase_if(message.damages, [&](const auto& damage) { return !Concerns(*damage, center); });
  return !message.damages.empty();
}

// --- Changes of state ---

PlayerStateChangeComponentServer::PlayerStateChangeComponentServer(BattleServer& server,
                                                                   const WorldSnapshotComponentServer& snapshots)
    : EventRelay(server, snapshots, &Viewer::sentStateChangeTime) {}

void PlayerStateChangeComponentServer::Update(float deltaTime, std::span<Viewer> viewers) {
  const BattleParamSettings::Environment& limits = BattleParams().environment;
  if (limits.playerStateChangeDistanceThreshold <= 0) return;
  sendingTimer += deltaTime;
  if (sendingTimer >= limits.playerStateChangeSendingInterval) {
    // Set to zero, not reduced by the interval, so one long frame leads to one collection and not
    // several.
    sendingTimer = 0;
    CreatePlayerStateChanges();
  }
  // Runs between collections too, since queued messages can come due at any frame.
  Flush(viewers);
}

void PlayerStateChangeComponentServer::CreatePlayerStateChanges() {
  for (const Ref<PlayerServer>& player : server.players) {
    // Edit is called only for a real change. Without one `fresh` stays empty, and Flush has
    // nothing new to send.
    if (auto change = player->TakeStateChange()) fresh.Edit().values.push_back(std::move(change));
  }
}

bool PlayerStateChangeComponentServer::Filter(Packet::PlayerStateChanges& message,
                                              const Packet::PlayerSync& center) const {
  const float distance = BattleParams().environment.playerStateChangeDistanceThreshold;
  std::erase_if(message.values, [&](const auto& change) { return !IsNear(change->position, center, distance); });
  return !message.values.empty();
}

}  // namespace Qel
