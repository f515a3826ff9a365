/*
 * Routes each request by method and path, and wraps the game's own requests in two layers. Distort
 * is the outer one: it notes the request and may replace the answer by an injected fault.
 * UnlessInMaintenance is the inner one and keeps the real handler from running. Push channels are
 * admitted here, but Connect, Disconnect and Hear are told separately what happens on them. Site
 * and Store are shared by the calls, the timetable and the absences, so all of it has to stay on
 * one thread.
 */
#include "tools/homeserver/Service.h"

#include "engine/base/Log.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "tools/homeserver/Absence.h"
#include "tools/homeserver/AppStore.h"
#include "tools/homeserver/ContentTree.h"
#include "tools/homeserver/Matches.h"

namespace Qel::Serving {
namespace {

constexpr size_t RememberedRequests = 1000;
constexpr int LowestStatus = 200;
constexpr int HighestStatus = 599;
constexpr std::string_view AnyCall = "call";
constexpr std::string_view UnreadableCall = "unreadable";
// These names are noted like calls, but a fault on "call" doesn't match them.
constexpr std::array<std::string_view, 4> OtherThanCalls = {"masterData", "content", "push", "heartbeat"};

bool IsCall(std::string_view name) { return std::ranges::find(OtherThanCalls, name) == OtherThanCalls.end(); }

}  // namespace

// Members are built in the order of the class, not of this list: site before the store that takes
// its clock, and games, voice and handlers before calls. The sendPush that does nothing serves
// until SendPushesWith, as an empty std::function would throw when called.
Service::Service(const Options& options, std::string url, Commander commander)
    : content(options.content),
      commander(std::move(commander)),
      site{.url = std::move(url),
           .contentKey = options.contentKey,
           .masterData = options.masterData,
           .language = options.language.empty() ? "jp" : options.language,
           .clock = Clock(options.clockStandsStill),
           .sendPush = [](int64_t, const std::string&) {}},
      store(options.database, site.clock),
      calls(store, site, games, voice, handlers),
      masterData(options.masterData) {
  // The members of groups were connected to the server that ran before, and have to come back.
  for (const int64_t userId : store.Members()) Disconnect(userId);
  // Without a secret file this stays empty, and OwnersWords then turns down every command and
  // sign-in.
  if (!options.secretFile.empty()) secrets = ControlSecrets::Create(options.secretFile);
}

Answer Service::Respond(const Question& question) {
  try {
    return Route(question);
  } catch (const std::exception&) {
    Log::Failure("home server");
    return {.status = Answer::InternalError};
  }
}

Answer Service::Route(const Question& question) {
  const auto is = [&](std::string_view method, std::string_view path) {
    return question.method == method && question.path == path;
  };
  if (is("POST", "/public/protocol/")) return AnswerCall(question);
  // The routes from here to the AppStore go through neither Distort nor UnlessInMaintenance, so
  // injected faults don't reach them and Seen doesn't list them.
  if (is("PUT", CommandPath)) return Obey(question);
  if (is("PUT", ScoresPath)) return TakeScores(store, site, question.body);
  if (is("PUT", GamesService::SignInPath)) return SignIn(question);
  if (is("PUT", VoiceService::LoginPath)) return voice.Login(question);
  if (is("PUT", VoiceService::ChannelPath)) return voice.Exchange(question);
  if (is("PUT", AppStore::Path)) return AppStore::Trade(store, question);
  if (is("PUT", "/public/master_data/param/")) {
    // Distort is outside, so a request in maintenance is still noted and still uses up its fault.
    return Distort("masterData",
                   [&] { return UnlessInMaintenance([&] { return masterData.Respond(question.body); }); });
  }
  if (is("GET", "/public/push/")) {
    return Distort("push", [&] { return UnlessInMaintenance([&] { return OpenPushChannel(question); }); });
  }
  // Has to come after the push route, which is a GET too. Files are served during maintenance as
  // well.
  if (question.method == "GET") return Distort("content", [&] { return ServeFile(content, question.path); });
  return {.status = Answer::NotFound};
}

Answer Service::AnswerCall(const Question& question) {
  ::Home::Request request;
  if (!request.ParseFromString(question.body) || !request.has_header()) {
    return Distort(UnreadableCall, [&] { return calls.Refuse(::enm::ERROR_SERIALIZE); });
  }
  request.DiscardUnknownFields();  // some records are stored as they come
  // The case is 0 if no request is set, which is also so for a request that this protocol doesn't
  // know. No field has that number, so the pointer is null.
  const auto* call = ::Home::Request::descriptor()->FindFieldByNumber(request.body_case());
  if (!call) return Distort(UnreadableCall, [&] { return calls.Refuse(::enm::ERROR_NO_HANDLER); });

  const auto truth = [&] { return calls.Respond(request, question.Cookie(Calls::SessionCookie)); };
  // The question whether there is maintenance has to be answered during it, so it alone goes past
  // that check.
  return Distort(call->name(), [&] { return request.has_checkmaintenance() ? truth() : UnlessInMaintenance(truth); });
}

Answer Service::OpenPushChannel(const Question& question) {
  if (!question.wantsWebSocket) return {.status = Answer::BadRequest};
  const auto session = store.FindSession(question.Cookie(Calls::SessionCookie));
  // The header is compared as text with the user of the session, so "07" doesn't match user 7. A
  // session with user 0 gets no channel.
  if (!session || session->userId == 0 || std::to_string(session->userId) != question.Header("userid")) {
    return {.status = Answer::Unauthorized};
  }
  return {.form = Answer::Form::PushChannel, .userId = session->userId};
}

// Other users and web pages can reach the loopback too. Hashes are compared so that the timing reveals nothing.
std::optional<std::string> Service::OwnersWords(const Question& question) const {
  // The secret is the first line and all after it is the message: "abc\nstop" gives "stop" if the
  // secret is "abc". A body without a line break is refused.
  const size_t lineEnd = question.body.find('\n');
  if (!secrets || lineEnd == std::string::npos ||
      HashOf(question.body.substr(0, lineEnd)) != HashOf(secrets->command)) {
    return std::nullopt;
  }
  return question.body.substr(lineEnd + 1);
}

Answer Service::SignIn(const Question& question) {
  const auto person = OwnersWords(question);
  return person ? games.SignIn(*person) : Answer{.status = Answer::Forbidden};
}

Answer Service::Obey(const Question& question) {
  const auto command = OwnersWords(question);
  if (!command) return {.status = Answer::Forbidden};
  // OwnersWords has returned something, so secrets is set here. The proof is the first line of the
  // answer, also when the command fails.
  const std::string proof = secrets->answer + "\n";
  try {
    return {.body = proof + commander(*command)};
  } catch (const std::invalid_argument& mistake) {
    return {.status = Answer::BadRequest, .body = proof + mistake.what()};
  }
}

Answer Service::UnlessInMaintenance(const std::function<Answer()>& answer) const {
  return site.maintenance ? Answer{.status = Answer::Unavailable, .body = *site.maintenance} : answer();
}

std::optional<std::string> Service::Hear(int64_t userId, const std::string& message) {
  ::Report report;
  if (!report.ParseFromString(message)) return std::nullopt;
  // Any fault on "heartbeat" holds the reply back, whatever its action. Notice is asked only for
  // heartbeats, so other reports aren't noted and use up nothing.
  if (report.has_heartbeat() && !Notice("heartbeat")) {
    ::Push push;
    push.mutable_reheartbeat();
    return push.SerializeAsString();
  }
  try {
    if (report.has_devbugreport()) store.AddBugReport(userId, report.devbugreport().report());
  } catch (const DatabaseError&) {
    Log::Failure("home server");
  }
  return std::nullopt;
}

void Service::Advance(Clock::Duration time) {
  // Goes from one due time to the next, so that each thing happens at its own time and may make
  // new ones due. From 0 to 10 with things due at 4 and 9, the timetable runs at 0, 4 and 9.
  const Clock::Duration target = site.clockTarget = site.clock.Now() + time;
  for (RunTimetable();; RunTimetable()) {
    const auto due = store.NextDue(site.clock.Now());
    if (!due || *due > target) break;
    site.clock.Advance(*due - site.clock.Now());
  }
  // A clock that doesn't stand still may have passed the target during the loop; it is never set
  // back.
  if (target > site.clock.Now()) site.clock.Advance(target - site.clock.Now());
}

void Service::Connect(int64_t userId) {
  site.connected.insert(userId);
  Do(store, site, [&](Context& context) { EndAbsence(context, userId); });
}

void Service::Disconnect(int64_t userId) {
  site.connected.erase(userId);
  Do(store, site, [&](Context& context) { StartAbsence(context, userId); });
}

void Service::Inject(Fault fault) {
  const auto* field = ::Home::Request::descriptor()->FindFieldByName(fault.on);
  // Accepted are the four other names, "call", and fields of a oneof. "unreadable" isn't among
  // them, but a fault on "call" covers it.
  if (IsCall(fault.on) && fault.on != AnyCall && !(field && field->containing_oneof())) {
    throw std::invalid_argument(fmt::format("no request is called \"{}\"", fault.on));
  }
  const auto* status = std::get_if<Fault::Status>(&fault.action);
  if (status && (status->status < LowestStatus || status->status > HighestStatus)) {
    throw std::invalid_argument(fmt::format("{} is no status to answer with", status->status));
  }
  // Zero times means no fault at all, and a negative number one that lasts until ClearFaults.
  if (fault.times != 0) faults.push_back(std::move(fault));
}

// Notes that a request came, and uses up the fault that waits for it.
std::optional<Fault> Service::Notice(std::string_view name) {
  Log::Debug("home server: {}", name);
  seen.emplace_back(name);
  if (seen.size() > RememberedRequests) seen.pop_front();

  // A fault on the exact name goes before one on "call"; among equal names the one injected first
  // is used.
  auto found = std::ranges::find(faults, name, &Fault::on);
  if (found == faults.end() && IsCall(name)) found = std::ranges::find(faults, AnyCall, &Fault::on);
  if (found == faults.end()) return std::nullopt;
  // Copied because erase would leave the iterator dangling. With times 2, the first request leaves
  // 1 and the second removes the fault.
  Fault fault = *found;
  if (found->times > 0 && --found->times == 0) faults.erase(found);
  return fault;
}

// Drop, Result and Status never run the truth, so the request changes nothing. Body and Stream run
// it and then replace its bytes: the server has acted, but the client can't see the result.
Answer Service::Distort(std::string_view name, const std::function<Answer()>& truth) {
  const Fault fault = Notice(name).value_or(Fault());
  Answer answer;
  if (std::holds_alternative<Fault::Drop>(fault.action)) {
    answer.form = Answer::Form::StreamAndClose;
  } else if (const auto* result = std::get_if<Fault::Result>(&fault.action)) {
    answer = calls.Refuse(static_cast<::enm::Result>(result->code));
  } else if (const auto* status = std::get_if<Fault::Status>(&fault.action)) {
    answer = {.status = status->status, .body = status->text};
  } else if (const auto* body = std::get_if<Fault::Body>(&fault.action)) {
    answer = truth();
    // Overrides even a refusal or maintenance, whereas Stream keeps the status of the truth.
    answer.status = Answer::Ok;
    answer.body = body->bytes;
  } else if (const auto* stream = std::get_if<Fault::Stream>(&fault.action)) {
    answer = truth();
    answer.body = stream->bytes;
    answer.form = stream->staysOpen ? Answer::Form::StreamAndSilence : Answer::Form::StreamAndClose;
  } else {
    answer = truth();
  }
  answer.delay = fault.delay;
  return answer;
}

}  // namespace Qel::Serving
