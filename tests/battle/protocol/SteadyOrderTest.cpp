#include <gmock/gmock.h>

#include "battle/protocol/snapshot/SteadyOrder.h"

namespace Qel::Packet {
namespace {

TEST(SteadyOrderTest, ObjectsKeepTheirPlacesAndOnlyPlayersOutOfSightStay) {
  const auto worldOf = [](std::initializer_list<int32_t> ids) {
    WorldSnapshot world;
    for (const int32_t id : ids) {
      world.playerSyncs.emplace_back(PlayerSync{.objectId = id});
      world.itemSyncs.emplace_back(ItemSync{.objectId = id});
    }
    return world;
  };
  const auto idsOf = [](const auto& records) {
    std::vector<int32_t> ids;
    for (const auto& record : records) ids.push_back(record->objectId);
    return ids;
  };
  const WorldSnapshot previous = worldOf({2, 3, 4, 5, 6});
  WorldSnapshot next = worldOf({1, 3, 5});
  next.playerSyncs[1].Edit().hp = 7;
  KeepPlaces(next, previous);
  EXPECT_THAT(idsOf(next.itemSyncs), testing::ElementsAre(1, 3, 5));
  EXPECT_THAT(idsOf(next.playerSyncs), testing::ElementsAre(2, 3, 4, 5, 6, 1));
  EXPECT_TRUE(next.playerSyncs[0].IsCopyOf(previous.playerSyncs[0]));
  EXPECT_EQ(next.playerSyncs[1]->hp, 7);

  next = worldOf({3, 4, 5, 6});
  KeepPlaces(next, previous);
  EXPECT_THAT(idsOf(next.itemSyncs), testing::ElementsAre(6, 3, 4, 5));
}

}  // namespace
}  // namespace Qel::Packet
