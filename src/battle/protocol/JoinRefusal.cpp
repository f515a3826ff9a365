#include "battle/protocol/JoinRefusal.h"

#include <fmt/format.h>

#include "battle/protocol/MessageUtility.h"

namespace Qel::Packet {
namespace {

std::string_view Describe(JoinRefusal refusal) {
  switch (refusal) {
    case JoinRefusal::BattleFull: return "バトルに参加できません";
    case JoinRefusal::BattleRunning: return "只今バトル中です";
    case JoinRefusal::OtherProtocol: return "プロトコルバージョンが一致しません。";
    default: return "JoinFailedエラー。(不明)";
  }
}

}  // namespace

std::optional<JoinRefusal> CheckJoin(const JoinRequest& request, std::string_view gameSessionId) {
  if (request.protocolHash != MessageUtility::MessageHash()) return JoinRefusal::OtherProtocol;
  if (!gameSessionId.empty() && request.gameSessionId != gameSessionId) return JoinRefusal::OtherSession;
  return std::nullopt;
}

Error ToError(JoinRefusal refusal) {
  return {.code = Error::Code::JoinFailed, .numbers = {static_cast<int32_t>(refusal)}};
}

std::optional<std::string> RefusalMessage(const Error& error) {
  if (error.code != Error::Code::JoinFailed) return std::nullopt;
  const JoinRefusal refusal{error.numbers.empty() ? 0 : error.numbers.front()};
  return fmt::format("{}\nホーム画面に戻ります", Describe(refusal));
}

}  // namespace Qel::Packet
