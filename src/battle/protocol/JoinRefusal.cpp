/*
 * Decides whether a join request fits this server, and carries a refusal inside an Error as its
 * first number.
 */
#include "battle/protocol/JoinRefusal.h"

#include "battle/protocol/MessageUtility.h"

namespace Qel::Packet {

std::optional<JoinRefusal> CheckJoin(const JoinRequest& request, std::string_view gameSessionId) {
  if (request.protocolHash != MessageUtility::MessageHash()) return JoinRefusal::OtherProtocol;
  if (!gameSessionId.empty() && request.gameSessionId != gameSessionId) return JoinRefusal::OtherSession;
  return std::nullopt;
}

Error ToError(JoinRefusal refusal) {
  return {.code = Error::Code::JoinFailed, .numbers = {static_cast<int32_t>(refusal)}};
}

std::optional<JoinRefusal> RefusalOf(const Error& error) {
  if (error.code != Error::Code::JoinFailed) return std::nullopt;
  // Without a number the reason becomes 0, which no JoinRefusal names, so a switch over it needs a
  // default.
  return JoinRefusal{error.numbers.empty() ? 0 : error.numbers.front()};
}

}  // namespace Qel::Packet
