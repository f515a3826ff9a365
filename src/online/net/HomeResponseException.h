#pragma once

#include <stdexcept>
#include <string>

#include "online/net/Results.h"

namespace Qel {

// A failed request as an exception. what() names only the result, since it may end up in the log.
class HomeResponseException : public std::runtime_error {
 public:
  explicit HomeResponseException(::enm::Result result, std::string message = {})
      : runtime_error("home server: " + ProtocolEx::OriginalName(result)),
        result(result),
        message(std::move(message)) {}

  ::enm::Result Result() const { return result; }
  const std::string& Message() const { return message; }

 private:
  ::enm::Result result;
  std::string message;
};

}  // namespace Qel
