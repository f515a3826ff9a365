#pragma once

#include "proto/common.pb.h"
#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// One of them, with the caption that lists show.
::common::Reward MakeReward(const Site& site, int credits, int dollars, int ticketId);

// What a row of a table with these columns gives.
template <class Row>
::common::Reward RewardOf(const Site& site, const Row& row) {
  return MakeReward(site, row.credits(), row.dollars(), row.ticketid());
}

}  // namespace Qel::Serving
