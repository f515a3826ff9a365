/*
 * Walks the descriptors of the request and response envelopes of both protocols, so no message is
 * built or sent. Each request in the oneof is matched to a response by field number, and then the
 * names and the message types must agree.
 */
#include <gtest/gtest.h>

#include "proto/Forward.h"
#include "proto/home.pb.h"
#include "proto/home_debug.pb.h"

namespace Qel {
namespace {

// Sending and answering are written once for all calls, and rest on this rule.
void ExpectPairedCalls(const google::protobuf::Descriptor& request, const google::protobuf::Descriptor& response) {
  const auto& calls = *request.FindOneofByName("body");
  // The loop below starts from the requests, so a response without a request would show here
  // alone.
  EXPECT_EQ(calls.field_count(), response.FindOneofByName("body")->field_count());
  for (int index = 0; index < calls.field_count(); ++index) {
    const auto& question = *calls.field(index);
    const auto* answer = response.FindFieldByNumber(question.number());
    ASSERT_NE(answer, nullptr) << question.name();
    // The message must be nested in one named after its call, as Home.VivoxJoin.Req is, because a
    // top-level one has no containing type to ask.
    const std::string call = question.message_type()->containing_type()->full_name();
    EXPECT_EQ(answer->name(), question.name());
    EXPECT_EQ(question.message_type()->full_name(), call + ".Req");
    EXPECT_EQ(answer->message_type()->full_name(), call + ".Res");
  }
}

TEST(Schema, EveryCallHasOneNumberAndNameInBothEnvelopes) {
  ExpectPairedCalls(*::Home::Request::descriptor(), *::Home::Response::descriptor());
  ExpectPairedCalls(*::HomeDebug::Request::descriptor(), *::HomeDebug::Response::descriptor());
}

}  // namespace
}  // namespace Qel
