#include <cstdlib>

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "proto/home.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Service.h"

namespace Qel::Serving {
namespace {

// A server with one player who is logged in, so that the input reaches the handlers.
class Target {
 public:
  Target() {
    Log::SetThreshold(Log::Level::Error);
    ::Home::Request request;
    request.mutable_serversource();
    Call(request);
    request.mutable_register_()->set_name("Fuzz");
    request.mutable_register_()->set_iconid(3);
    const std::string userCode = Call(request).register_().usercode();
    request.mutable_login()->set_usercode(userCode);
    userId = Call(request).login().user().profile().userid();
    if (userId == 0) std::abort();

    Assets assets = OwnAssets();  // so that the input can pay
    assets.User().mutable_credit()->set_charged(1'000'000);
    assets.User().mutable_credit()->set_free(1'000'000);
    for (const int ticketId : {1, 2, 3, 4}) assets.GiveTickets(ticketId, 1'000'000);
    assets.Save();
  }

  // The first byte chooses the call: the generated parser can't guide the fuzzer to its cases.
  void Feed(uint8_t choice, const std::string& bytes) {
    ::Home::Request request;
    const auto& calls = *request.GetDescriptor()->FindOneofByName("body");
    const auto* call = calls.field(choice % calls.field_count());
    const bool parsed = request.GetReflection()->MutableMessage(&request, call)->ParseFromString(bytes);
    if (parsed && !request.has_serversource()) Call(request);

    Ask({"POST", "/public/protocol/", {{"cookie", bytes}}, bytes});
    Ask({"PUT", "/public/master_data/param/", {}, bytes});
    Ask({"GET", "/public/push/", {{"cookie", cookie}, {"userid", bytes}}, {}, true});
    Ask({"GET", bytes});
    service.Hear(1, bytes);
    CheckWealth();
  }

 private:
  Answer Ask(const Question& question) {
    Answer answer = service.Respond(question);
    if (answer.status == Answer::InternalError) std::abort();
    return answer;
  }

  Assets OwnAssets() { return {service.Storage(), service.Place(), userId}; }

  // Nobody can owe anything.
  void CheckWealth() {
    Assets assets = OwnAssets();
    const ::common::User& user = assets.User();
    if (user.dollar() < 0 || user.credit().charged() < 0 || user.credit().free() < 0) std::abort();
    for (const auto& ticket : assets.Tickets().ticket()) {
      if (ticket.count() < 0) std::abort();
    }
  }

  // Whatever a call holds, its answer has a header, and after a success the same case.
  ::Home::Response Call(::Home::Request request) {
    request.mutable_header()->set_requestid(requestId);
    const Answer answer = Ask({"POST", "/public/protocol/", {{"cookie", cookie}}, request.SerializeAsString()});
    if (!answer.cookies.empty()) cookie = answer.cookies.front();
    ::Home::Response response;
    if (!response.ParseFromString(answer.body) || !response.has_header()) std::abort();
    if (response.header().result() == ::enm::SUCCESS) {
      if (static_cast<int>(response.body_case()) != request.body_case()) std::abort();
      ++requestId;
    }
    return response;
  }

  const google::protobuf::LogSilencer quiet;
  Service service{{}, "http://here", nullptr};
  std::string cookie;
  int64_t requestId = 1;
  int64_t userId = 0;
};

}  // namespace
}  // namespace Qel::Serving

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static Qel::Serving::Target target;
  if (size > 0) target.Feed(data[0], std::string(Qel::AsText({data + 1, size - 1})));
  return 0;
}
