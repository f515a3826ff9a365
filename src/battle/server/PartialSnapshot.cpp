/*
 * Cuts a snapshot of the world down to what one player is to see. It finds that player's record,
 * lays a grid around its position, and keeps the players, drones, bullets and items within the
 * range set for their kind; the battle state and the chests go along whole. Some records pass at
 * whatever distance: the top player, players given away by an effect, and items in the Complete
 * state. When there is no player to center on, the complete snapshot is returned as it is.
 */
#include "battle/server/PartialSnapshot.h"

#include "battle/protocol/values/TeamSurvivalProgress.h"

namespace Qel {

namespace {

using Id = Game::Skill::Id;

// The squares of the level grid around one point. Each viewer asks it about every object of the world.
class Surroundings {
 public:
  // With squares of 10, a center at (23, -4) has its corner at (20, -10), as floor rounds down
  // below zero too.
  Surroundings(const Packet::Maybe<Packet::Vec3>& center, float cellSize)
      : cellSize(cellSize), corner(glm::floor(OnTheLevel(center) / cellSize) * cellSize) {}

  // The range counts squares on each side of the center's own. With squares of 10, a corner at 20
  // and a range of 2, x is inside from 0 up to but not including 50. What is seen so changes only
  // when the center enters another square.
  bool Contains(const Packet::Maybe<Packet::Vec3>& position, int32_t rangeInCells) const {
    const Vec2 offset = OnTheLevel(position) - corner;
    const float range = float(rangeInCells) * cellSize, end = range + cellSize;
    return offset.x >= -range && offset.y >= -range && offset.x < end && offset.y < end;
  }

 private:
  // Height plays no part, and a missing position counts as the default one.
  static Vec2 OnTheLevel(const Packet::Maybe<Packet::Vec3>& position) {
    const Packet::Vec3& packed = position.OrDefault();
    return {packed.x.ToFloat(), packed.z.ToFloat()};
  }

  float cellSize;
  Vec2 corner;  // the lowest one of the point's own square
};

// A marking card shows the players within its reach.
int32_t PlayerRangeOf(const Packet::PlayerSync& viewer, const BattleParamSettings::Environment& limits) {
  constexpr float LongestReach = 200;
  int32_t range = limits.worldSnapshotPlayerPositionSampleRangeThreshold;
  for (const auto& effect : viewer.statusEffects) {
    if (effect->type != Id::Marking || effect->param.empty()) continue;
    const float reach = std::min(effect->param.front(), LongestReach);
    // Rounded up, so that the whole reach is covered: 45 with squares of 10 makes 5 of them. A
    // card can widen the usual range but not narrow it.
    range = std::max(range, int32_t(std::ceil(reach / limits.worldSnapshotPositionSampleSize)));
  }
  return range;
}

bool IsGivenAway(const Packet::PlayerSync& player) {
  return std::ranges::any_of(player.statusEffects, [](const auto& effect) {
    return effect->type == Id::Paint || effect->type == Id::Discovered;
  });
}

template <class Record, class Test>
void CopyIf(const Packet::List<Packet::Shared<Record>>& from, Packet::List<Packet::Shared<Record>>& to, Test isSeen) {
  to.reserve(from.size());
  for (const Packet::Shared<Record>& record : from) {
    if (isSeen(*record)) to.push_back(record);
  }
}

}  // namespace

const Packet::PlayerSync* FindPlayerSync(const Packet::WorldSnapshot& snapshot, int32_t objectId) {
  for (const auto& player : snapshot.playerSyncs) {
    if (player->objectId == objectId) return &*player;
  }
  return nullptr;
}

Packet::Shared<Packet::WorldSnapshot> CreatePartialWorldSnapshot(const Packet::Shared<Packet::WorldSnapshot>& complete,
                                                                 int32_t centerObjectId, FarPlayers farPlayers,
                                                                 const BattleParamSettings::Environment& limits) {
  const Packet::PlayerSync* viewer = FindPlayerSync(*complete, centerObjectId);
  // Without battleSync neither the phase nor the top player can be read, and both are needed
  // below.
  if (!viewer || !complete->battleSync) return complete;
  const auto progress = static_cast<TeamSurvivalProgress>(complete->battleSync->progress);
  if (progress == TeamSurvivalProgress::Greeting || progress == TeamSurvivalProgress::Finish) return complete;

  Packet::Shared<Packet::WorldSnapshot> shared;
  Packet::WorldSnapshot& partial = shared.Edit();
  partial.frame = complete->frame;
  partial.battleSync = complete->battleSync;
  partial.treasureChestSyncs = complete->treasureChestSyncs;
  partial.worldDebug = complete->worldDebug;

  const Surroundings near(viewer->position, limits.worldSnapshotPositionSampleSize);
  const int32_t playerRange = PlayerRangeOf(*viewer, limits);
  CopyIf(complete->playerSyncs, partial.playerSyncs, [&](const Packet::PlayerSync& player) {
    return farPlayers == FarPlayers::Include || near.Contains(player.position, playerRange) ||
           player.objectId == complete->battleSync->topPlayerObjectId || IsGivenAway(player);
  });
  CopyIf(complete->droneSyncs, partial.droneSyncs, [&](const Packet::DroneSync& drone) {
    return near.Contains(drone.position, limits.worldSnapshotDronePositionSampleRangeThreshold);
  });
  CopyIf(complete->bulletSyncs, partial.bulletSyncs, [&](const Packet::BulletSync& bullet) {
    return near.Contains(bullet.position, limits.worldSnapshotBulletPositionSampleRangeThreshold);
  });
  // Everybody learns of each pick-up, or they would show gold that has gone.
  CopyIf(complete->itemSyncs, partial.itemSyncs, [&](const Packet::ItemSync& item) {
    return item.state == ItemState::Complete ||
           near.Contains(item.position, limits.worldSnapshotItemPositionSampleRangeThreshold);
  });
  return shared;
}

}  // namespace Qel
