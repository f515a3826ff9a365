#pragma once

#include <optional>
#include <string_view>

#include "battle/protocol/records/Join.h"

namespace Qel::Packet {

// Why the server doesn't let a client in.
enum class JoinRefusal : int32_t { BattleFull = 1, BattleRunning = 2, OtherProtocol = 3, OtherSession = 4 };

// The checks that need no look at the battle. A server whose `gameSessionId` is empty accepts any.
std::optional<JoinRefusal> CheckJoin(const JoinRequest& request, std::string_view gameSessionId);

// The server's answer.
Error ToError(JoinRefusal refusal);

// The reason, which may be any number; nothing for an error that is no refusal.
std::optional<JoinRefusal> RefusalOf(const Error& error);

}  // namespace Qel::Packet
