#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/BattleSync.h"
#include "battle/protocol/records/BulletSync.h"
#include "battle/protocol/records/DroneSync.h"
#include "battle/protocol/records/ItemSync.h"
#include "battle/protocol/records/PlayerSync.h"
#include "battle/protocol/records/TreasureChestSync.h"
#include "battle/protocol/stream/Format.h"

namespace Qel::Packet {

// The server's counters, for developers.
struct WorldDebug {
  static constexpr MessageType Type = MessageType::WorldDebug;

  int32_t totalSessionPlayerNum = 0;
  int32_t createdPlayerNum = 0;
  int32_t createdBotNum = 0;
  int32_t readyPlayerNum = 0;
  int32_t serverFPS = 0;

  bool operator==(const WorldDebug&) const = default;
};

// The world in one frame, or the share of it that one viewer sees. It travels only as a delta, which matches entries
// by position: keep each list in the same order from frame to frame.
struct WorldSnapshot {
  int32_t frame = 0;  // from 1
  Shared<BattleSync> battleSync;
  List<Shared<PlayerSync>> playerSyncs;
  List<Shared<BulletSync>> bulletSyncs;
  List<Shared<ItemSync>> itemSyncs;
  List<Shared<DroneSync>> droneSyncs;
  List<Shared<TreasureChestSync>> treasureChestSyncs;
  Maybe<WorldDebug> worldDebug;

  bool operator==(const WorldSnapshot&) const = default;
};

// A snapshot as the difference from one that the client has acknowledged.
struct WorldSnapshotDiff {
  static constexpr MessageType Type = MessageType::WorldSnapshotDiff;

  int32_t baselineFrame = 0;  // 0: from nothing
  int32_t frame = 0;
  BitRun delta;  // the rest of the frame; it is read while it is merged onto the baseline

  bool operator==(const WorldSnapshotDiff&) const = default;
};

// The client has rebuilt this frame.
struct WorldSnapshotACK {
  static constexpr MessageType Type = MessageType::WorldSnapshotACK;

  int32_t frame = 0;

  bool operator==(const WorldSnapshotACK&) const = default;
};

}  // namespace Qel::Packet
