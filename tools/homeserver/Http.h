#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Qel::Serving {

// An HTTP request, independent of the library that parsed it.
struct Question {
  std::string method;
  std::string path;                                              // without the query, still percent-encoded
  std::multimap<std::string, std::string, std::less<>> headers;  // by their names in lower case
  std::string body;
  bool wantsWebSocket = false;

  // Each is empty if there is none.
  std::string_view Header(std::string_view name) const;
  std::string_view Cookie(std::string_view name) const;
};

// The response to an HTTP request.
struct Answer {
  enum Status : int {
    Ok = 200,
    BadRequest = 400,
    Unauthorized = 401,
    Forbidden = 403,
    NotFound = 404,
    InternalError = 500,
    Unavailable = 503
  };
  enum class Form {
    Http,
    PushChannel,       // the connection becomes the push channel of `userId`
    StreamAndClose,    // the body alone, without HTTP around it
    StreamAndSilence,  // the same, but the connection stays open
  };

  int status = Ok;
  std::string body;
  std::vector<std::string> cookies;  // a Set-Cookie line each
  std::chrono::milliseconds delay{};
  Form form = Form::Http;
  int64_t userId = 0;
  std::function<void()> afterwards;  // if there is any, it has to run once the answer is written or lost
};

}  // namespace Qel::Serving
