#include "online/net/HomeRequest.h"

#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/NetworkConfig.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

// From the end of one request to the sending of the next.
constexpr double LeastGapSeconds = 0.010;

// Moves `body` into the case of the envelope that has its type.
void PutInto(::Home::Request& envelope, ::google::protobuf::Message& body) {
  const auto* schema = envelope.GetDescriptor();
  for (int i = 0; i < schema->field_count(); ++i) {
    if (schema->field(i)->message_type() != body.GetDescriptor()) continue;
    envelope.clear_body();
    body.GetReflection()->Swap(&body, envelope.GetReflection()->MutableMessage(&envelope, schema->field(i)));
    return;
  }
  throw std::logic_error(body.GetTypeName() + " is no call of the home server");
}

}  // namespace

HomeRequest::HomeRequest() : lastRequestTime(Time::Real()) {}

void HomeRequest::Init() {
  rebooting = {};  // the next session may begin in the frame of the reboot
  baseAddress = NetworkConfig::I()->ServiceURI();
  // Make a new envelope, so that a request still in progress doesn't advance its counter.
  envelope = std::make_shared<::Home::Request>();
  envelope->mutable_header()->set_requestid(1);
}

Task<HomeOutcome> HomeRequest::Ready(HomeRequestOption option, Record body) {
  // The callers end with their state. Answered sooner, they would go on to their next request or to a dialog.
  if (!rebooting.IsDone()) {
    co_await rebooting;
    co_return HomeOutcome::Cancelled();
  }
  const int sentIn = session;
  const Outcome<HomeOutcome> ended = co_await Try(TakeTurn(std::move(option), std::move(body)));
  if (sentIn != session) {
    co_await rebooting;
    co_return ended ? *ended.value : HomeOutcome::Cancelled();
  }
  if (throwException) {
    if (!ended) std::rethrow_exception(ended.failure);
    co_return *ended.value;
  }

  const HomeOutcome outcome =
      ended ? *ended.value : HomeOutcome::ClientError(::enm::ERROR_CLIENT_EXCEPTION, Log::Describe(ended.failure));
  const auto* thrown = ended.FailedWith<HomeResponseException>();
  if (ProtocolEx::IsRebootError(thrown ? thrown->Result() : outcome.Result())) co_await PrepareReboot();
  co_return outcome;
}

Task<HomeOutcome> HomeRequest::TakeTurn(HomeRequestOption option, Record body) {
  const int sentIn = session;
  const bool showsLoading = !option.dontShowLoading;
  ++queuedCount;
  if (showsLoading) ShowNetworkLoading();
  const Finally leave([this, showsLoading] {
    if (showsLoading) HideNetworkLoading();
    --queuedCount;
    lastRequestTime = Time::Real();
    resendCount = 0;
  });
  const Gate::Pass pass = co_await turn.Enter();
  if (cancelCount > 0) {
    --cancelCount;
    co_return HomeOutcome::Cancelled();
  }
  if (const double early = lastRequestTime + LeastGapSeconds - Time::Real(); early > 0) co_await Delay(early);
  if (sentIn != session) co_return HomeOutcome::Cancelled();
  try {
    const HomeOutcome outcome = co_await Dispatch(std::move(option), std::move(body));
    if (sentIn != session) co_return outcome;  // those that wait belong to the next session
    // Without a session, those that wait would fail too, and each would tell the player.
    if (ProtocolEx::IsRebootError(outcome.Result())) cancelCount = queuedCount - 1;
    co_return outcome;
  } catch (...) {
    if (sentIn == session) cancelCount = queuedCount - 1;
    throw;
  }
}

Task<HomeOutcome> HomeRequest::Dispatch(HomeRequestOption option, Record body) {
  if (!envelope) throw std::logic_error("a request was sent before HomeRequest::Init");
  PutInto(*envelope, *body);
  co_return co_await SendWithPolicy(std::move(option), envelope);
}

Task<> HomeRequest::PrepareReboot() {
  if (rebooting.IsDone()) rebooting = EndSession();
  return rebooting;
}

Task<> HomeRequest::EndSession() {
  ++session;
  co_await HomeWebSocket::I()->Close(/*clearUserId=*/true);
  ForgetUser();
  DoReboot();
  co_await EndOfFrame();  // after it, the state that was running is destroyed
  co_await NextFrame();
}

}  // namespace Qel
