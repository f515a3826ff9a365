#pragma once

#include <stdexcept>
#include <string>

namespace Qel {

// Why talking to another machine failed. The message holds nothing of what was sent or received.
struct NetError : std::runtime_error {
  enum class Kind {
    BadRequest,  // the address or a header can't be sent as it is
    NameNotFound,
    CannotConnect,
    Untrusted,  // no secure connection came about: mostly the certificate
    TimedOut,
    CannotWrite,  // the connection broke while we sent
    NoAnswer,     // ... before the first byte of the answer
    Interrupted,  // ... after it
    Malformed,    // the answer breaks the protocol
    TooLarge,
    BadRedirect,  // too many, or to a place that is less secure
  };

  NetError(Kind kind, const std::string& message) : runtime_error(message), kind(kind) {}

  Kind kind;
};

}  // namespace Qel
