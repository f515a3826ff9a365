/*
 * Puts one request on the wire and turns whatever comes back into a HomeOutcome. Transmit builds
 * the post with ToPost, may resend it after a timeout, and hands an answer to Accept, which stores
 * the cookies, server version, server time and maintenance text. Accept also raises the request
 * id, so a request must be answered before the next one is built.
 */
#include <fmt/format.h>

#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/net/Http.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequest.h"
#include "online/net/NetworkConfig.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

constexpr double HeaderSeconds = 6;
constexpr double TotalSeconds = HeaderSeconds + 2;
constexpr int MaxResends = 1;
constexpr size_t MaxAnswerSize = 16 << 20;
constexpr int ServiceUnavailable = 503;

// Names the call and its id but none of its fields, which hold codes, tokens and receipts.
std::string DebugText(const std::exception_ptr& failure, const ::Home::Request& request) {
  const std::string& call = request.GetDescriptor()->FindFieldByNumber(request.body_case())->name();
  return fmt::format("http error.:{}\n({}, request {})", Log::Describe(failure), call, request.header().requestid());
}

}  // namespace

Task<HomeOutcome> HomeRequest::Transmit(Envelope request) {
  // Neither this loop nor SendWithPolicy resets resendCount, so a request that has used its one
  // resend gets none after a retry by the player.
  for (;; ++resendCount) {
    const Outcome<HttpResponse> answer = co_await Try(SendHttp(ToPost(*request)));
    if (answer) co_return Accept(*answer.value, *request);

    const auto* error = answer.FailedWith<NetError>();
    const bool timedOut = error && error->kind == NetError::Kind::TimedOut;
    if (timedOut && resendCount < MaxResends) continue;
    co_return HomeOutcome::HttpError(timedOut ? ::enm::ERROR_TIMEOUT : ::enm::ERROR_HTTP,
                                     baseAddress + "\n" + DebugText(answer.failure, *request));
  }
}

HttpRequest HomeRequest::ToPost(const ::Home::Request& request) const {
  HttpRequest post{.method = HttpMethod::Post,
                   .url = baseAddress + std::string(NetworkConfig::HttpPath),
                   .body = ToBytes(request.SerializeAsString()),
                   .headerSeconds = HeaderSeconds,
                   .totalSeconds = TotalSeconds,
                   .maxBodySize = MaxAnswerSize};
  // One header for each cookie. They can't be joined by a comma, because a date attribute contains one.
  for (const std::string& cookie : {cookieQEL, cookieAWS}) {
    if (!cookie.empty()) post.headers.Add("Cookie", cookie);
  }
  return post;
}

HomeOutcome HomeRequest::Accept(const HttpResponse& answer, ::Home::Request& request) {
  // Comes before the general check, which would report a 503 as ERROR_HTTP and so bypass
  // HandleMaintenance.
  if (answer.status == ServiceUnavailable) {
    maintenanceText = Utf8::Repaired(answer.Text());
    return HomeOutcome::HttpError(::enm::ERROR_UNDER_MAINTENANCE, maintenanceText);
  }
  if (!answer.IsSuccess()) {
    const std::string lead = answer.status == 0 ? baseAddress + "\n" : HttpStatusName(answer.status) + ":";
    return HomeOutcome::HttpError(::enm::ERROR_HTTP, lead + Utf8::Repaired(answer.reason));
  }

  // Cookies are taken before parsing, so an answer that can't be read or tells an error still
  // renews them.
  for (const std::string& cookie : answer.headers.All("Set-Cookie")) {
    if (cookie.starts_with("qel.cookie")) cookieQEL = cookie;
    if (cookie.starts_with("AWSALB")) cookieAWS = cookie;
  }
  const HomeOutcome outcome = HomeOutcome::Parse(answer.body, request.body_case());
  if (const ::Home::Header::Res* header = outcome.Header()) {
    serverVersion = header->serverversion();
    if (header->timestamp() >= 1) ServerTime.SetValue(header->timestamp());
  }
  // A failure keeps the id: if request 7 fails, it is sent again as 7, and only after its success
  // does the next go out as 8.
  if (outcome.Succeeded()) request.mutable_header()->set_requestid(request.header().requestid() + 1);
  return outcome;
}

std::string HomeRequest::GetCookies() const {
  std::string pairs;
  for (const std::string& cookie : {cookieAWS, cookieQEL}) {
    if (!pairs.empty() && !cookie.empty()) pairs += "; ";
    // Cuts off the attributes: "a=1; Path=/" gives "a=1". A cookie without a semicolon stays
    // whole, since find() then returns npos.
    pairs += cookie.substr(0, cookie.find(';'));
  }
  return pairs;
}

}  // namespace Qel
