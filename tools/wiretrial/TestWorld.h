#pragma once

#include "battle/protocol/records/WorldSnapshot.h"
#include "battle/protocol/values/ParticipantType.h"
#include "engine/base/Random.h"

namespace Qel {

// A synthetic battle that uses the real records, for tests and benchmarks. It is deterministic, so a client can run its
// own copy to know what the server must have sent.
class TestWorld {
 public:
  static constexpr int FramesPerSecond = 20;

  // With 10 spawned objects and 2 chests for every 3 players.
  explicit TestWorld(int playerCount = 60);

  // The next frame: a tenth of everything moves, in seven fields of a player and four of the others.
  void Move();
  // The same, and now and then things appear and vanish, lists grow and shrink, texts turn empty and absent.
  void Step();

  int32_t Frame() const { return snapshot->frame; }
  const Packet::Shared<Packet::WorldSnapshot>& Snapshot() const { return snapshot; }
  // A spectator sees half of the spawned objects.
  Packet::Shared<Packet::WorldSnapshot> SeenBy(ParticipantType viewer) const;

 private:
  Packet::PlayerSync NewPlayer();
  Packet::BulletSync NewObject();
  Packet::TreasureChestSync NewChest();
  Packet::Vec3 RandomPlace();
  Packet::Half RandomAngle();
  void Nudge(Packet::Half& value);
  void Upset(Packet::PlayerSync& player);
  void Stir(Packet::WorldSnapshot& world);
  template <class Record, class Change>
  void ChangeATenth(Packet::List<Packet::Shared<Record>>& records, Change change);

  Random random;
  int32_t lastObjectId = 0;
  Packet::Shared<Packet::WorldSnapshot> snapshot;
};

}  // namespace Qel
