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

  Calls(Store& store, const Site& site, GamesService& games);

  // `request` has a header and a body; `token` is the value of the session cookie.
  Answer Respond(const ::Home::Request& request, std::string_view token);
  static Answer Refuse(::enm::Result result, const std::string& reason = {});

 private:
  // Answers hold user codes, so they stay in memory: after a restart a resend is carried out again.
  struct CachedAnswer {
    std::string sessionKey;
    std::string request;
    std::string answer;
  };

  Answer OpenSession(const ::Home::Request& request);
  std::string Continue(const ::Home::Request& request, Session& session);
  std::string CarryOut(const ::Home::Request& request, Session& session);

  Store& store;
  const Site& site;
  GamesService& games;
  Handlers handlers;
  std::deque<CachedAnswer> lastAnswers;  // one for each of the sessions that called last
};

}  // namespace Qel::Serving
