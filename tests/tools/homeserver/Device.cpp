/*
 * Turns requests in text form into numbered protobuf questions, hands them to the carrier and
 * parses the answers. The session lives in the cookies and the request number, which Boot starts
 * afresh; Join then registers and logs in with the user code it was given.
 */
#include "tests/tools/homeserver/Device.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "tests/proto/ReadRecord.h"

namespace Qel::Serving {

Question Device::Ask(const std::string& body) const {
  auto request = ReadRecord<::Home::Request>(body);
  request.mutable_header()->set_requestid(requestId);
  Question question{.method = "POST", .path = "/public/protocol/", .body = request.SerializeAsString()};
  for (const std::string& cookie : cookies) question.headers.emplace("cookie", cookie);
  return question;
}

::Home::Response Device::Send(const std::string& body) {
  const Answer answer = carrier(Ask(body));
  ::Home::Response response;
  if (answer.status != Answer::Ok) {
    response.mutable_header()->set_result(::enm::ERROR_HTTP);
    return response;
  }
  EXPECT_TRUE(response.ParseFromString(answer.body) && response.has_header());
  if (!answer.cookies.empty()) cookies = answer.cookies;
  // A failed request keeps its number, so the next one uses it again.
  if (response.header().result() == ::enm::SUCCESS) ++requestId;
  return response;
}

void Device::Boot() {
  requestId = 1;
  // Old cookies would carry on the previous session.
  cookies.clear();
  EXPECT_EQ(ResultOf("serverSource {}"), ::enm::SUCCESS);
}

::Home::Response Device::LogIn() { return Send(fmt::format("login {{ userCode: '{}' }}", userCode)); }

int64_t Device::Join(const std::string& name) {
  Boot();
  userCode = Send(fmt::format("register {{ name: '{}' iconId: 3 }}", name)).register_().usercode();
  return LogIn().login().user().profile().userid();
}

}  // namespace Qel::Serving
