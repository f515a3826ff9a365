/*
 * Turns a request message into a serialized answer. Respond picks the session, OpenSession makes a
 * new one, and Continue checks the request id and repeats the last answer for a resend. CarryOut
 * then runs the handler of the call or, for a "get" call without one, loads the stored record. The
 * handler's work and the session's new state are saved inside one Transact, so that a resend finds
 * the answer that belongs to the stored data. A Refusal thrown on the way becomes an answer with a
 * result code in Respond.
 */
#include "tools/homeserver/Calls.h"

#include "engine/base/Log.h"
#include "proto/home.pb.h"

namespace Qel::Serving {
namespace {

// Counts sessions, since Continue keeps at most one secret answer for each. The 65th pushes out
// the oldest.
constexpr size_t RememberedSecrets = 64;

::Home::Response NewResponse(const Clock& clock) {
  ::Home::Response response;
  auto& header = *response.mutable_header();
  header.set_timestamp(clock.UnixTime());
  header.set_hostname("local-001");
  header.set_serverversion("local");
  return response;
}

// The case of a oneof is the number of the field that is set, so the descriptor finds that field
// by it. Without a body the case is 0, which is no field, so the caller has to make sure that
// there is one.
const google::protobuf::FieldDescriptor& BodyOf(const ::Home::Request& request) {
  return *request.GetDescriptor()->FindFieldByNumber(request.body_case());
}

// What the client always shows.
std::array<int64_t, 3> BalanceOf(Store& store, int64_t userId) {
  const auto user = store.Load<::common::User>(userId);
  return {user.dollar(), user.credit().charged(), user.credit().free()};
}

}  // namespace

Calls::Calls(Store& store, const Site& site, GamesService& games, VoiceService& voice, const Handlers& handlers)
    : store(store), site(site), games(games), voice(voice), handlers(handlers) {}

Answer Calls::Refuse(::enm::Result result, const std::string& reason) const {
  ::Home::Response response = NewResponse(site.clock);
  response.mutable_header()->set_result(result);
  response.mutable_header()->set_errormessage(reason);
  return {.body = response.SerializeAsString()};
}

Answer Calls::Respond(const ::Home::Request& request, std::string_view token) {
  try {
    // This is tested before the token, so such a call gets a new session even if the client still
    // sends an old cookie.
    if (request.has_serversource()) return OpenSession(request);
    if (auto session = store.FindSession(token)) return Continue(request, *session);
    // A client whose first call was refused for maintenance has no session yet.
    if (!request.has_checkmaintenance()) throw Refusal(::enm::ERROR_INVALID_SESSION, "no such session");
    // This session is never saved, so the call has no check of its id and no stored answer for a
    // resend.
    Session none;
    Outbox outbox;
    return {.body = CarryOut(request, none, outbox)};
  } catch (const Refusal& refusal) {
    return Refuse(refusal.result, refusal.what());
  } catch (const DatabaseError& failure) {
    Log::Failure("home server");
    return Refuse(::enm::ERROR_EXCEPTION_DB, failure.what());
  }
}

Answer Calls::OpenSession(const ::Home::Request& request) {
  const std::string token = NewSecret();
  // The client alone gets the token, and the session is keyed by its hash. Starting from the
  // request's own id lets Continue accept any first id from 1 on.
  Session session{.key = HashOf(token), .lastRequestId = request.header().requestid()};
  Answer answer = Continue(request, session);
  answer.cookies = {fmt::format("{}={}; Path=/; HttpOnly", SessionCookie, token), "AWSALB=local; Path=/"};
  return answer;
}

// The last id is repeated when its answer was lost: with the same body if the client resends, or with its next call if
// it gave up. Then it loads everything anew if it has missed a change of its balance.
Answer Calls::Continue(const ::Home::Request& request, Session& session) {
  const int64_t id = request.header().requestid();
  // After request 7 only 7 and 8 pass. As id is at least 1 by the second test, id - 1 can't
  // overflow.
  if (id < 1 || (id != session.lastRequestId && id - 1 != session.lastRequestId)) {
    throw Refusal(::enm::ERROR_INVALID_REQUEST_ID, fmt::format("request {} after {}", id, session.lastRequestId));
  }
  // The hash covers the header too, so a call with the same body but another id is no resend.
  const std::string hash = HashOf(request.SerializeAsString());
  if (session.lastRequest == hash) return {.body = session.lastAnswer};
  // The session stores nothing of a secret answer, so a resend of such a call is recognized here.
  const auto secret = std::ranges::find(secretAnswers, session.key, &SecretAnswer::sessionKey);
  if (secret != secretAnswers.end() && secret->request == hash) return {.body = secret->answer};
  if (id == session.lastRequestId && session.changedBalance)
    throw Refusal(::enm::ERROR_DATA_MISMATCH, "the client shows an outdated balance");

  Outbox outbox;
  std::string answer;
  const Handlers::Entry* handler = handlers.Find(BodyOf(request).message_type());
  const bool isSecret = handler && handler->isSecret;
  store.Transact([&] {
    // Both balances are those of the account from before the call. A login would otherwise compare
    // two different accounts.
    const int64_t userId = session.userId;  // a login changes it
    const auto balance = BalanceOf(store, userId);
    // If this throws, the lines below don't record the id, and the client can use it again.
    answer = CarryOut(request, session, outbox);
    session.changedBalance = BalanceOf(store, userId) != balance;
    session.lastRequestId = id;
    session.lastRequest = isSecret ? std::string() : hash;
    session.lastAnswer = isSecret ? std::string() : answer;
    store.Save(session);
  });
  // Handlers must leave secretAnswers alone, since `secret` was found before they ran. The old
  // entry goes whether or not the new answer is secret, because only the last call can be resent.
  if (secret != secretAnswers.end()) secretAnswers.erase(secret);
  if (isSecret) secretAnswers.push_back({session.key, hash, answer});
  if (secretAnswers.size() > RememberedSecrets) secretAnswers.pop_front();
  // The outbox is sent after the transaction, by whoever runs `afterwards`. That function holds
  // `this`, so Calls has to outlive the answer.
  return {.body = std::move(answer), .afterwards = [this, outbox = std::move(outbox)]() mutable { outbox.Send(site); }};
}

std::string Calls::CarryOut(const ::Home::Request& request, Session& session, Outbox& outbox) {
  const auto& question = BodyOf(request);
  ::Home::Response response = NewResponse(site.clock);
  // The answer is the field of the response with the same number as the question has in the
  // request, so home.proto must keep the two in step.
  auto& answer = *response.GetReflection()->MutableMessage(
      &response, response.GetDescriptor()->FindFieldByNumber(question.number()));

  const Handlers::Entry* handler = handlers.Find(question.message_type());
  // A call without a handler needs a login too, since it reads the records of the session's user.
  if (session.userId == 0 && (!handler || handler->access == Access::Player)) {
    throw Refusal(::enm::ERROR_UNAUTHORIZED, question.name() + " needs a login");
  }
  if (handler) {
    Call call{{store, site, outbox}, games, voice, session};
    handler->run(call, request.GetReflection()->GetMessage(request, &question), answer);
  } else if (question.name().starts_with("get")) {
    store.Load(session.userId, answer);
  } else {
    throw Refusal(::enm::ERROR_NO_HANDLER, "this server doesn't carry out " + question.name());
  }
  return response.SerializeAsString();
}

}  // namespace Qel::Serving
