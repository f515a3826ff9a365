#include "tools/homeserver/Calls.h"

#include "engine/base/Log.h"
#include "proto/home.pb.h"
#include "tools/homeserver/Matches.h"

namespace Qel::Serving {
namespace {

constexpr size_t RememberedSessions = 64;

::Home::Response NewResponse() {
  ::Home::Response response;
  auto& header = *response.mutable_header();
  header.set_timestamp(UnixTime());
  header.set_hostname("local-001");
  header.set_serverversion("local");
  return response;
}

}  // namespace

Calls::Calls(Store& store, const Site& site, GamesService& games) : store(store), site(site), games(games) {
  AddAccountCalls(handlers);
  AddPlayerCalls(handlers);
  AddBattleCalls(handlers);
}

Answer Calls::Refuse(::enm::Result result, const std::string& reason) {
  ::Home::Response response = NewResponse();
  response.mutable_header()->set_result(result);
  response.mutable_header()->set_errormessage(reason);
  return {.body = response.SerializeAsString()};
}

Answer Calls::Respond(const ::Home::Request& request, std::string_view token) {
  try {
    if (request.has_serversource()) return OpenSession(request);
    if (auto session = store.FindSession(token)) return {.body = Continue(request, *session)};
    // A client whose first call was refused for maintenance has no session yet.
    if (!request.has_checkmaintenance()) throw Refusal(::enm::ERROR_INVALID_SESSION, "no such session");
    Session none;
    return {.body = CarryOut(request, none)};
  } catch (const Refusal& refusal) {
    return Refuse(refusal.result, refusal.what());
  } catch (const DatabaseError& failure) {
    Log::Failure("home server");
    return Refuse(::enm::ERROR_EXCEPTION_DB, failure.what());
  }
}

Answer Calls::OpenSession(const ::Home::Request& request) {
  const std::string token = NewSecret();
  Session session{.key = HashOf(token), .lastRequestId = request.header().requestid()};
  return {.body = Continue(request, session),
          .cookies = {fmt::format("{}={}; Path=/; HttpOnly", SessionCookie, token), "AWSALB=local; Path=/"}};
}

// The last id is repeated when its answer was lost: with the same body if the client resends, or with its next call if
// it gave up.
std::string Calls::Continue(const ::Home::Request& request, Session& session) {
  const int64_t id = request.header().requestid();
  if (id < 1 || (id != session.lastRequestId && id - 1 != session.lastRequestId)) {
    throw Refusal(::enm::ERROR_INVALID_REQUEST_ID, fmt::format("request {} after {}", id, session.lastRequestId));
  }
  std::string bytes = request.SerializeAsString();
  const auto last = std::ranges::find(lastAnswers, session.key, &CachedAnswer::sessionKey);
  if (last != lastAnswers.end() && last->request == bytes) return last->answer;

  std::string answer;
  session.lastRequestId = id;
  store.Transact([&] {
    answer = CarryOut(request, session);
    store.Save(session);
  });
  if (last != lastAnswers.end()) lastAnswers.erase(last);
  lastAnswers.push_back({session.key, std::move(bytes), answer});
  if (lastAnswers.size() > RememberedSessions) lastAnswers.pop_front();
  return answer;
}

std::string Calls::CarryOut(const ::Home::Request& request, Session& session) {
  const int number = request.body_case();
  const auto& question = *request.GetDescriptor()->FindFieldByNumber(number);
  ::Home::Response response = NewResponse();
  auto& answer =
      *response.GetReflection()->MutableMessage(&response, response.GetDescriptor()->FindFieldByNumber(number));

  const Handlers::Entry* handler = handlers.Find(question.message_type());
  if (session.userId == 0 && (!handler || handler->access == Access::Player)) {
    throw Refusal(::enm::ERROR_UNAUTHORIZED, question.name() + " needs a login");
  }
  if (handler) {
    Call call{store, site, games, session};
    handler->run(call, request.GetReflection()->GetMessage(request, &question), answer);
  } else {
    store.Load(session.userId, answer);
  }
  return response.SerializeAsString();
}

}  // namespace Qel::Serving
