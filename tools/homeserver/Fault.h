#pragma once

#include <chrono>
#include <string>
#include <variant>

namespace Qel::Serving {

// A fault that the home server is told to simulate: `server.Inject({.on = "login", .action = Fault::Result{122}})`.
struct Fault {
  // These three refuse: the request is not carried out.
  struct Drop {};  // closes the connection without a word
  struct Result {  // answers a call with this `enm::Result`
    int code = 0;
  };
  struct Status {  // 503 with a text is what a maintenance looks like
    int status = 0;
    std::string text;
  };
  // These carry the request out and spoil the answer.
  struct Body {  // status 200 with these bytes
    std::string bytes;
  };
  struct Stream {  // these bytes in place of any HTTP; then the connection is closed, or left silent
    std::string bytes;
    bool staysOpen = false;
  };

  static constexpr int Always = -1;

  // A call as the envelope spells it ("serverSource"), "call" for any of them, "masterData", "content", "push" for
  // the opening of a push channel, or "heartbeat", which any fault leaves unanswered. A call's own fault comes before
  // one for any call.
  std::string on = "call";
  int times = 1;
  std::chrono::milliseconds delay{};  // holds the answer back, be it the true one or not
  std::variant<std::monostate, Drop, Result, Status, Body, Stream> action;
};

}  // namespace Qel::Serving
