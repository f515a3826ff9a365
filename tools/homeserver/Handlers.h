#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>

#include "proto/Forward.h"
#include "tools/homeserver/GamesService.h"
#include "tools/homeserver/Store.h"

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
};

// What a handler works with. Its changes to the store and the session are kept together, or not at all if it throws.
struct Call {
  Store& store;
  const Site& site;
  GamesService& games;
  Session& session;
};

// Thrown by a handler: the call is answered with this result.
struct Refusal : std::runtime_error {
  Refusal(::enm::Result result, const std::string& reason) : runtime_error(reason), result(result) {}

  ::enm::Result result;
};

enum class Access { Anybody, Player };

// The functions that carry calls out, by the type of their request. A call that has none needs a login, and is
// answered with the record of its answer's type that the account owns, else with an empty one.
class Handlers {
 public:
  using Message = google::protobuf::Message;

  struct Entry {
    Access access;
    std::function<void(Call&, const Message& request, Message& answer)> run;
  };

  template <class Request, class Response>
  void Add(Access access, void (*handler)(Call&, const Request&, Response&)) {
    const auto run = [handler](Call& call, const Message& request, Message& answer) {
      handler(call, static_cast<const Request&>(request), static_cast<Response&>(answer));
    };
    entries[Request::descriptor()] = {access, run};
  }

  const Entry* Find(const google::protobuf::Descriptor* request) const {
    const auto found = entries.find(request);
    return found == entries.end() ? nullptr : &found->second;
  }

 private:
  std::map<const google::protobuf::Descriptor*, Entry> entries;
};

// The way in: servers, registration, login, take-over, account link.
void AddAccountCalls(Handlers& handlers);
// What a player owns and sets.
void AddPlayerCalls(Handlers& handlers);

}  // namespace Qel::Serving
