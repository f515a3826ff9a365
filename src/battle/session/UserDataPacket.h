#pragma once

#include "battle/protocol/records/UserData.h"
#include "battle/session/UserData.h"

// The share of a participant that travels between client and server.
namespace Qel::Battle {

Packet::UserData ToPacket(const UserData& user);
// Throws PacketError if one of the inner records is absent.
UserData FromPacket(const Packet::UserData& packet);

}  // namespace Qel::Battle
