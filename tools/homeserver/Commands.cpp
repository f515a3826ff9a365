/*
 * Reads a command as text, carries it out on a HomeServer and returns a short report. RunCommand
 * takes the verb, and Words hands out the arguments from left to right, so the code must read them
 * in the order in which CommandHelp lists them. Commands for push channels and for faults have
 * their own functions, which get a copy of the remaining words. Input that can't be read ends in
 * std::invalid_argument.
 */
#include "tools/homeserver/Commands.h"

#include <charconv>

#include <fmt/ranges.h>
#include <google/protobuf/util/json_util.h>

#include "engine/crypto/Encoding.h"
#include "proto/home_push.pb.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel::Serving {

// The verbs are compared one by one in RunCommand, so a change there has to be repeated in this
// text. It is also part of the error for an unknown verb.
const std::string_view CommandHelp = R"(Commands:
  status                            who listens for pushes
  match [STAGE [PORT RELAY]]        starts a battle server, and a match for all who listen; with PORT the server
                                      listens there, and the players are sent to the port RELAY
  maintenance [TEXT]                starts a maintenance
  open                              ends it
  advance MINUTES                   moves the server's clock ahead: 1440 leads to tomorrow
  end-sessions                      every client has to log in again
  push USER JSON                    as in: push all {"badgeEvent": {}}
  close-push USER [TEXT]            closes a push channel; USER is an id or `all`
  drop-push USER                    cuts it without a word
  delay WHAT TIMES MILLISECONDS     WHAT is a call such as `login`, `call` for any other, `masterData`,
  drop WHAT TIMES                     `content`, `push` or `heartbeat`; TIMES is a number or `always`
  result WHAT TIMES CODE            answers with a result code
  http WHAT TIMES STATUS [TEXT]     answers with an HTTP status
  body WHAT TIMES [HEX]             answers 200 with these bytes
  stream WHAT TIMES [HEX]           sends these bytes in place of HTTP, and closes
  clear                             forgets all faults)";

namespace {

constexpr int DefaultStageId = 103;

// Reads a command word by word.
class Words {
 public:
  // Only a view is kept, so the text must outlive this object. A copy of Words reads on by itself
  // and doesn't move the original.
  explicit Words(std::string_view text) : rest(text) {}

  // From "push all {}" this returns "push" and leaves "all {}". At the end of the text it returns
  // an empty word.
  std::string Next() {
    const std::string word(rest.substr(0, rest.find(' ')));
    // If only spaces or nothing follow, the search gives npos, and the minimum then removes just
    // what is left.
    rest.remove_prefix(std::min(rest.find_first_not_of(' ', word.size()), rest.size()));
    return word;
  }

  template <class Integer>
  Integer Number() {
    const std::string word = Next();
    Integer number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    // The whole word has to be a number: "12x" stops too early, an empty word has no digits, and
    // 70000 doesn't fit a uint16_t.
    if (error != std::errc() || end != word.data() + word.size() || number < 0) {
      throw std::invalid_argument(fmt::format("expected a number, not \"{}\"", word));
    }
    return number;
  }

  template <class Integer>
  Integer NumberOr(std::string_view keyword, Integer meaning) {
    // A copy looks at the next word, so that Number can still read it if it isn't the keyword.
    if (Words(rest).Next() != keyword) return Number<Integer>();
    Next();
    return meaning;
  }

  std::string Rest() const { return std::string(rest); }

  std::string Hex() const {
    try {
      return std::string(AsText(FromHex(rest)));
    } catch (const CryptoError& error) {
      // Turns the decoder's error into the type that the other bad arguments throw.
      throw std::invalid_argument(error.what());
    }
  }

 private:
  std::string_view rest;
};

::Push ReadPush(const std::string& json) {
  ::Push push;
  const auto status = google::protobuf::util::JsonStringToMessage(json, &push);
  if (!status.ok()) throw std::invalid_argument("that is no push: " + status.ToString());
  return push;
}

int RunChannelCommand(HomeServer& server, std::string_view verb, Words words) {
  const int64_t userId = words.NumberOr("all", HomeServer::Everybody);
  if (verb == "push") return server.Push(userId, ReadPush(words.Rest()));
  // Any verb other than the first two cuts the channel, so the caller must let only the three
  // channel verbs through.
  return verb == "close-push" ? server.ClosePush(userId, words.Rest()) : server.DropPush(userId);
}

Fault ReadFault(std::string_view verb, Words words) {
  // Braces evaluate their initializers from left to right, so the first word is the target and the
  // second the number of times. The arguments of a function call would have no such order.
  Fault fault{.on = words.Next(), .times = words.NumberOr("always", Fault::Always)};
  // A delay leaves the action at its default, while the verbs below set one and leave the delay.
  if (verb == "delay") fault.delay = std::chrono::milliseconds(words.Number<int>());
  if (verb == "drop") fault.action = Fault::Drop{};
  if (verb == "result") fault.action = Fault::Result{words.Number<int>()};
  if (verb == "http") fault.action = Fault::Status{words.Number<int>(), words.Rest()};
  if (verb == "body") fault.action = Fault::Body{words.Hex()};
  if (verb == "stream") fault.action = Fault::Stream{words.Hex()};
  return fault;
}

}  // namespace

std::string RunCommand(HomeServer& server, std::string_view command) {
  Words words(command);
  const std::string verb = words.Next();
  const auto isOneOf = [&](std::initializer_list<std::string_view> verbs) {
    return std::ranges::find(verbs, verb) != verbs.end();
  };
  if (verb == "status") {
    return fmt::format("serving on {}; users with a push channel: {}", server.Address(), server.Listeners());
  }
  if (isOneOf({"push", "close-push", "drop-push"})) {
    return fmt::format("push channels reached: {}", RunChannelCommand(server, verb, words));
  }
  if (verb == "match") {
    const int stageId = words.Rest().empty() ? DefaultStageId : words.Number<int>();
    std::optional<HomeServer::Detour> detour;
    // A port needs a relay after it. If that is missing, the second Number finds an empty word and
    // throws before a match is started. Here too the braces keep the two in order.
    if (!words.Rest().empty()) detour = {words.Number<uint16_t>(), words.Number<uint16_t>()};
    return fmt::format("players invited: {}", server.StartMatch(stageId, detour));
  }
  if (isOneOf({"delay", "drop", "result", "http", "body", "stream"})) {
    server.Inject(ReadFault(verb, words));
  } else if (verb == "clear") {
    server.ClearFaults();
  } else if (verb == "maintenance") {
    server.StartMaintenance(words.Rest());
  } else if (verb == "open") {
    server.EndMaintenance();
  } else if (verb == "advance") {
    // Number refuses negative values, so this command can't turn the clock back.
    server.Advance(std::chrono::minutes(words.Number<int>()));
  } else if (verb == "end-sessions") {
    server.EndSessions();
  } else {
    throw std::invalid_argument(fmt::format("there is no command \"{}\"\n{}", verb, CommandHelp));
  }
  // Reached by the commands that have no count or state to report.
  return "done";
}

}  // namespace Qel::Serving
