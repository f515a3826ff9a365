#pragma once

#include <concepts>
#include <cstdint>

namespace Qel::Packet {

// The number at the start of a frame.
enum class MessageType : int32_t {
  None = 0,
  JoinRequest = 1,
  JoinResponse = 2,
  LeaveRequest = 3,
  LeaveResponse = 4,
  PlayerJoin = 10,
  PlayerUpdate = 11,
  PlayerSync = 12,
  MapPinSync = 13,
  AudienceUpdate = 14,
  ItemSync = 20,
  TreasureChestSync = 21,
  BulletSync = 23,
  DroneSync = 25,
  PlayerStateChanges = 26,
  BattleSync = 30,
  BattleResult = 31,
  WorldSnapshotDiff = 41,
  WorldSnapshotACK = 42,
  PlayerUpdates = 51,
  Damages = 54,
  ChatRequest = 80,
  Chat = 81,
  ObjectDestroy = 90,
  Error = 201,
  DebugMessage = 202,
  WorldDebug = 203,
};

// A record that can be a frame of its own.
template <class T>
concept Message = std::same_as<decltype(T::Type), const MessageType>;

enum class Delivery { Reliable, Unreliable, UnreliableTwice };

// What the next message of its kind makes worthless is not worth waiting for.
constexpr Delivery DeliveryOf(MessageType type) {
  switch (type) {
    case MessageType::WorldSnapshotDiff:
    case MessageType::PlayerStateChanges:
    case MessageType::AudienceUpdate: return Delivery::Unreliable;
    case MessageType::WorldSnapshotACK:
    case MessageType::Damages: return Delivery::UnreliableTwice;
    default: return Delivery::Reliable;
  }
}

}  // namespace Qel::Packet
