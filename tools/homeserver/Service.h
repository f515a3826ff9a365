#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tools/homeserver/Calls.h"
#include "tools/homeserver/Control.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Fault.h"
#include "tools/homeserver/Http.h"
#include "tools/homeserver/MasterData.h"
#include "tools/homeserver/Options.h"
#include "tools/homeserver/Store.h"
#include "tools/homeserver/Timetable.h"

namespace Qel::Serving {

// The home server without its sockets: it routes each request, and applies maintenance and injected faults to the
// response. The HomeServer owns it and uses it on one thread.
class Service {
 public:
  using Commander = std::function<std::string(std::string_view command)>;
  using SendPush = std::function<void(int64_t userId, const std::string& push)>;

  static constexpr const char* CommandPath = "/control";

  // `url` is the server's own, without a closing slash.
  Service(const Options& options, std::string url, Commander commander);

  // Neither throws. `Hear` takes a message of a push channel and returns the reply, if one is due.
  Answer Respond(const Question& question);
  std::optional<std::string> Hear(int64_t userId, const std::string& message);

  void Inject(Fault fault);
  void ClearFaults() { faults.clear(); }
  void HostMatches(BattleServers& battleServers) { site.battleServers = &battleServers; }
  void SendPushesWith(SendPush sendPush) { site.sendPush = std::move(sendPush); }
  // Tells that the push channel of a user is open, or that the last one is closed.
  void Connect(int64_t userId);
  void Disconnect(int64_t userId);

  // Does what is due. Call it a few times a second.
  void RunTimetable() { Serving::RunTimetable(store, site, handlers); }
  // Moves the clock ahead, and does on the way what becomes due.
  void Advance(Clock::Duration time);

  void SetMaintenance(std::optional<std::string> text) { site.maintenance = std::move(text); }
  std::vector<std::string> Seen() const { return {seen.begin(), seen.end()}; }
  Store& Storage() { return store; }
  const Site& Place() const { return site; }

 private:
  Answer Route(const Question& question);
  Answer AnswerCall(const Question& question);
  Answer OpenPushChannel(const Question& question);
  // What follows the owner's secret in the body; nothing if that is wrong.
  std::optional<std::string> OwnersWords(const Question& question) const;
  Answer Obey(const Question& question);
  Answer SignIn(const Question& question);
  Answer UnlessInMaintenance(const std::function<Answer()>& answer) const;
  Answer Distort(std::string_view name, const std::function<Answer()>& truth);
  std::optional<Fault> Notice(std::string_view name);

  const std::filesystem::path content;
  const Commander commander;
  std::optional<ControlSecrets> secrets;
  Site site;
  Store store;
  GamesService games;
  VoiceService voice;
  const Handlers handlers = Domain::Collect();
  Calls calls;
  MasterData masterData;
  std::vector<Fault> faults;
  std::deque<std::string> seen;
};

}  // namespace Qel::Serving
