#pragma once

#include "battle/protocol/records/WorldSnapshot.h"

namespace Qel::Packet {

// A delta matches entries by position, so one object that enters or leaves a viewer's share of the world would shift
// all that follow, and each of them would travel whole. This puts every record where its object was in `previous`,
// the snapshot that the viewer got last. A player who is out of sight keeps their last record, which costs one bit:
// a client knows it by its unchanged `localTimeCount`.
void KeepPlaces(WorldSnapshot& next, const WorldSnapshot& previous);

}  // namespace Qel::Packet
