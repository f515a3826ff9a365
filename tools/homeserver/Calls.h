#pragma once

#include <deque>
#include <string>
#include <string_view>

#include "proto/Forward.h"
#include "tools/homeserver/Handlers.h"
#include "tools/homeserver/Http.h"

namespace Qel::Serving {

// What all calls of home.proto share: the envelope, the session, request ids and resends. The Service owns it.
class Calls {
 public:
  static constexpr std::string_view SessionCookie = "qel.cookie";

  Calls(Store& store, const Site& site, GamesService& games, VoiceService& voice, const Handlers& handlers);

  // `request` has a header and a body; `token` is the value of the session cookie.
  Answer Respond(const ::Home::Request& request, std::string_view token);
  Answer Refuse(::enm::Result result, const std::string& reason = {}) const;

 private:
  // An answer that holds a secret stays in memory: after a restart a resend of its call is carried out again.
  struct SecretAnswer {
    std::string sessionKey;
    std::string request;  // its hash
    std::string answer;
  };

  Answer OpenSession(const ::Home::Request& request);
  Answer Continue(const ::Home::Request& request, Session& session);
  std::string CarryOut(const ::Home::Request& request, Session& session, Outbox& outbox);

  Store& store;
  const Site& site;
  GamesService& games;
  VoiceService& voice;
  const Handlers& handlers;
  std::deque<SecretAnswer> secretAnswers;  // of the sessions that got one last
};

}  // namespace Qel::Serving
