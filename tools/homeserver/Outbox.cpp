/*
 * Gathers pushes and match starts in memory until Send lets them go, battle servers first and then
 * the letters.
 */
#include "tools/homeserver/Outbox.h"

#include <utility>

#include "engine/base/Log.h"
#include "tools/homeserver/Matches.h"

namespace Qel::Serving {

void Outbox::Push(int64_t userId, const ::Push& push) { letters.push_back({userId, push.SerializeAsString()}); }

void Outbox::Start(Match match) { matches.push_back(std::make_shared<const Match>(std::move(match))); }

void Outbox::Send(const Site& site) {
  // Emptied before the work begins, so nothing goes out twice. A match that fails to start is
  // logged and holds up neither the others nor the letters.
  for (const auto& match : std::exchange(matches, {})) {
    try {
      if (site.battleServers) site.battleServers->Start(*match);
    } catch (const std::exception&) {
      Log::Failure("home server");
    }
  }
  for (const Letter& letter : std::exchange(letters, {})) site.sendPush(letter.userId, letter.push);
}

}  // namespace Qel::Serving
