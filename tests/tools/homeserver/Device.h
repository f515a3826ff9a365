#pragma once

#include <functional>
#include <string>

#include "proto/home.pb.h"
#include "tools/homeserver/Http.h"

namespace Qel::Serving {

// The least client: keeps its cookies and counts its requests, over whatever carries a question to the server.
class Device {
 public:
  using Carrier = std::function<Answer(const Question&)>;

  explicit Device(Carrier carrier) : carrier(std::move(carrier)) {}

  // `body` is a Home.Request in protobuf's text form, without the header.
  Question Ask(const std::string& body) const;
  // An answer that is no 200 gives ERROR_HTTP.
  ::Home::Response Send(const std::string& body);
  ::enm::Result ResultOf(const std::string& body) { return Send(body).header().result(); }

  void Boot();
  ::Home::Response LogIn();
  // Boots, registers and logs in. Gives the user id.
  int64_t Join(const std::string& name = "Mika");

  Carrier carrier;
  std::vector<std::string> cookies;
  int64_t requestId = 1;
  std::string userCode;
};

}  // namespace Qel::Serving
