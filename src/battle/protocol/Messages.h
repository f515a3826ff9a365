/*
 * Holds the list of message types and runs a generic visitor over it, during compilation or at run
 * time. The order of the list is the order of the visits, so moving an entry changes the text that
 * MessageHash digests.
 */
#pragma once

#include <tuple>

#include "battle/protocol/records/BattleResult.h"
#include "battle/protocol/records/Chat.h"
#include "battle/protocol/records/Damages.h"
#include "battle/protocol/records/Join.h"
#include "battle/protocol/records/Notices.h"
#include "battle/protocol/records/PlayerStateChanges.h"
#include "battle/protocol/records/PlayerUpdate.h"
#include "battle/protocol/records/WorldSnapshot.h"

namespace Qel::Packet {

// Every message. Framing and the protocol hash follow from this list.
using Messages = std::tuple<JoinRequest, JoinResponse, LeaveRequest, LeaveResponse, PlayerJoin, PlayerUpdate,
                            PlayerSync, MapPinSync, AudienceUpdate, ItemSync, TreasureChestSync, BulletSync, DroneSync,
                            PlayerStateChanges, BattleSync, BattleResult, WorldSnapshotDiff, WorldSnapshotACK,
                            PlayerUpdates, Damages, ChatRequest, Chat, ObjectDestroy, Error, DebugMessage, WorldDebug>;

// Calls `visit.operator()<M>()` for each message type M.
template <class Visit>
constexpr void ForEachMessage(Visit&& visit) {
  // The null pointer is never followed; its type lets the compiler deduce M..., and the comma fold
  // then visits from left to right.
  [&]<class... M>(std::tuple<M...>*) { (visit.template operator()<M>(), ...); }(static_cast<Messages*>(nullptr));
}

}  // namespace Qel::Packet
