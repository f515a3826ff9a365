#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/UserData.h"
#include "battle/protocol/values/ParticipantType.h"

namespace Qel::Packet {

// A client's first message. The answer is a JoinResponse or an Error.
struct JoinRequest {
  static constexpr MessageType Type = MessageType::JoinRequest;

  Shared<UserData> userData;
  ParticipantType participantType{};
  Text playerSessionId;
  Text gameSessionId;
  Text protocolHash;

  bool operator==(const JoinRequest&) const = default;
};

// Admits the client.
struct JoinResponse {
  static constexpr MessageType Type = MessageType::JoinResponse;

  int32_t error = 0;  // always 0

  bool operator==(const JoinResponse&) const = default;
};

// Refuses a join: see JoinRefusal.h.
struct Error {
  static constexpr MessageType Type = MessageType::Error;
  enum class Code : int32_t { Unknown = 0, JoinFailed = 1 };

  Code code{};
  List<int32_t> numbers;  // for JoinFailed, the first is the reason
  List<float> values;
  List<Text> messages;

  bool operator==(const Error&) const = default;
};

// Nobody sends it: the transport notices who has left.
struct LeaveRequest {
  static constexpr MessageType Type = MessageType::LeaveRequest;

  int64_t userId = 0;

  bool operator==(const LeaveRequest&) const = default;
};

// Nobody sends it.
struct LeaveResponse {
  static constexpr MessageType Type = MessageType::LeaveResponse;

  bool operator==(const LeaveResponse&) const = default;
};

// Nobody sends it: the snapshots show who has joined.
struct PlayerJoin {
  static constexpr MessageType Type = MessageType::PlayerJoin;

  Shared<UserData> userData;
  int32_t objectId = 0;
  int32_t teamId = 0;
  int32_t controlMasterId = 0;
  int32_t hitMasterId = 0;

  bool operator==(const PlayerJoin&) const = default;
};

}  // namespace Qel::Packet
