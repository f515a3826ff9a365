#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <stdexcept>
#include <string>

#include "proto/Forward.h"
#include "tools/homeserver/Clock.h"
#include "tools/homeserver/GamesService.h"
#include "tools/homeserver/Outbox.h"
#include "tools/homeserver/Store.h"
#include "tools/homeserver/VoiceService.h"

namespace Qel::Serving {

class BattleServers;

// What handlers know of the server.
struct Site {
  std::string url;
  std::string contentKey;
  std::filesystem::path masterData;
  std::string language;                    // "jp" or "us", of the texts that the server sends
  std::optional<std::string> maintenance;  // its text, while there is one
  BattleServers* battleServers = nullptr;  // null if players get no matches
  Clock clock;
  Clock::Duration clockTarget{};  // where `Service::Advance` moves the clock to, or has moved it
  std::set<int64_t> connected;    // the users with a push channel
  std::function<void(int64_t userId, const std::string& push)> sendPush;
};

// What all work on the server's data uses. Its changes to the store are kept together and its outbox is sent, or
// neither if it throws.
struct Context {
  Store& store;
  const Site& site;
  Outbox& outbox;
};

// What a handler works with.
struct Call : Context {
  GamesService& games;
  VoiceService& voice;
  Session& session;
};

// Thrown by a handler: the call is answered with this result.
struct Refusal : std::runtime_error {
  Refusal(::enm::Result result, const std::string& reason) : runtime_error(reason), result(result) {}

  ::enm::Result result;
};

enum class Access { Anybody, Player };

// The functions that carry calls out, by the type of their request, and what the timetable does. A `Get...` call that
// has none needs a login, and is answered with the record of its answer's type that the account owns, else with an
// empty one. Every other call without a handler is refused.
class Handlers {
 public:
  using Message = google::protobuf::Message;

  struct Entry {
    Access access;
    bool isSecret;
    std::function<void(Call&, const Message& request, Message& answer)> run;
  };
  struct Step {
    const Message& type;
    std::function<void(Context&, int64_t id)> run;
  };

  template <class Request, class Response>
  void Add(Access access, void (*handler)(Call&, const Request&, Response&)) {
    Add(access, false, handler);
  }
  // The answer holds a secret, so it isn't stored for a resend after a restart.
  template <class Request, class Response>
  void AddSecret(Access access, void (*handler)(Call&, const Request&, Response&)) {
    Add(access, true, handler);
  }
  // A call that is answered with an empty record.
  template <class Rpc>
  void Acknowledge(Access access) {
    Add<typename Rpc::Req, typename Rpc::Res>(access, [](Call&, const typename Rpc::Req&, typename Rpc::Res&) {});
  }

  // Runs when a group with this record is due. The group is not due any more, unless the step saves it so.
  template <class Record>
  void AddStep(void (*step)(Context&, Group<Record>&)) {
    steps.push_back({Record::default_instance(), [step](Context& context, int64_t id) {
                       auto group = context.store.FindGroup<Record>(id);
                       if (group) step(context, *group);
                     }});
  }

  const Entry* Find(const google::protobuf::Descriptor* request) const {
    const auto found = entries.find(request);
    return found == entries.end() ? nullptr : &found->second;
  }
  const std::vector<Step>& Steps() const { return steps; }

 private:
  template <class Request, class Response>
  void Add(Access access, bool isSecret, void (*handler)(Call&, const Request&, Response&)) {
    const auto run = [handler](Call& call, const Message& request, Message& answer) {
      handler(call, static_cast<const Request&>(request), static_cast<Response&>(answer));
    };
    entries[Request::descriptor()] = {access, isSecret, run};
  }

  std::map<const google::protobuf::Descriptor*, Entry> entries;
  std::vector<Step> steps;
};

}  // namespace Qel::Serving
