/*
 * Runs a client as a loop of polling and acting. The handlers set in the constructor store what
 * arrives during Poll, and Act then answers on that fresh state. WirePlayer's Act steers by a
 * random course, aims at a rival in reach and leaves the sending to its batcher. A new snapshot
 * replaces the world as a whole, so a pointer from PlayerOf mustn't be kept beyond the next Step.
 */
#include "tools/crowd/WireClient.h"

#include "battle/protocol/values/KeyFlag.h"

namespace Qel {
namespace {

constexpr size_t SnapshotHistorySize = 64;

}  // namespace

// The request is declared before the generator and so is ready when its user id becomes the seed.
// It must carry userData.
WireClient::WireClient(uint16_t port, Packet::JoinRequest joinRequest)
    : request(std::move(joinRequest)),
      random(uint64_t(request.userData->userId)),
      link(MakeOwn<Packet::ClientLink>(SnapshotHistorySize)) {
  // The handlers are in place before Connect is called, so no event can come too early for them.
  link->connected.Add(link.Get(), [this] { link->Send(request); });
  link->On<Packet::JoinResponse>([this](const Packet::JoinResponse&) { isAdmitted = true; });
  link->On<Packet::Error>([this](const Packet::Error&) { isRefused = true; });
  link->On<Packet::BattleResult>([this](const Packet::BattleResult& message) { result = message; });
  link->On<Packet::WorldSnapshotDiff>([this](const Packet::WorldSnapshotDiff& diff) {
    ++snapshotCount;
    // If the link can't make a snapshot of the diff, the former world stays, though the diff has
    // been counted.
    if (auto snapshot = link->Accept(diff)) world = std::move(snapshot);
  });
  link->Connect("127.0.0.1", port, {.disconnectTimeout = std::chrono::seconds(30)});
}

void WireClient::Step(float deltaTime) {
  link->Poll();
  if (link->IsConnected()) Act(deltaTime);
}

TeamSurvivalProgress WireClient::Progress() const {
  return TeamSurvivalProgress{World().battleSync.OrDefault().progress};
}

const Packet::PlayerSync* WireClient::PlayerOf(int64_t userId) const {
  for (const auto& player : World().playerSyncs) {
    if (player->userData->userId == userId) return &*player;
  }
  return nullptr;
}

Packet::PlayerUpdate WireClient::NextUpdate() {
  const Packet::PlayerSync* own = OwnPlayer();
  // Each call takes a new frame number, so several updates in one frame still differ. The object
  // id is 0 until a snapshot holds the own player.
  return {.objectId = own ? own->objectId : 0,
          .localTimeCount = ++frame,
          .attackTargetId = -1,
          .battleProgress = Progress(),
          .flag = static_cast<int32_t>(ClientFlag::Ready)};
}

const Packet::PlayerSync* WirePlayer::NearestRival(const Packet::PlayerSync& own) const {
  const Packet::PlayerSync* nearest = nullptr;
  // The search starts with the limit as the shortest distance, so a rival at 25 or more is never
  // chosen.
  float shortest = 25;
  for (const auto& other : World().playerSyncs) {
    const float distance = glm::distance(Unpack(other->position), Unpack(own.position));
    if (other->teamId == own.teamId || other->hp <= 0 || distance >= shortest) continue;
    shortest = distance;
    nearest = &*other;
  }
  return nearest;
}

void WirePlayer::Act(float deltaTime) {
  const Packet::PlayerSync* own = OwnPlayer();
  if (!own) return;
  // It starts at 0, so the first call draws a course at once.
  if ((secondsOnCourse -= deltaTime) <= 0) {
    secondsOnCourse = random.Range(0.5f, 2.0f);
    course = random.Range(0.0f, 360.0f);
    wantsToJump = random.Value() < 0.3f;
  }

  Packet::PlayerUpdate update = NextUpdate();
  Packet::KeyInput& key = update.key.Edit();
  key.screenDirection = Packet::Pack(Vec2(0, 1));
  key.screenDistance = 1;
  key.worldDirection = Packet::Pack(FromEuler({0, course, 0}) * Axis::Forward);
  key.actionRotationY = course;
  Packet::SetFlag(key.flag, KeyFlag::InputWalk);
  Packet::SetFlag(key.flag, KeyFlag::BusTakeOff, wantsToJump && own->state == PlayerStateId::Invisible);

  if (const Packet::PlayerSync* rival = NearestRival(*own)) {
    const Vec3 way = Unpack(rival->position) - Unpack(own->position);
    // The yaw counts from the z axis towards x: a rival straight along x gives 90, one along z
    // gives 0. Only the aim turns; the player keeps walking its course.
    key.actionRotationY = glm::degrees(std::atan2(way.x, way.z));
    key.attackRotation = key.targetRotation = Packet::Pack(Vec2(0, key.actionRotationY));
    update.attackTargetId = rival->objectId;
    for (const KeyFlag flag : {KeyFlag::LongTouch, KeyFlag::Aiming, KeyFlag::Attack, KeyFlag::Touch3D})
      Packet::SetFlag(key.flag, flag);
  }
  update.lookPointEulerAngles = Packet::Pack(Vec2(0, key.actionRotationY));
  updates.Add(update);
  updates.Step(deltaTime, Link());
}

}  // namespace Qel
