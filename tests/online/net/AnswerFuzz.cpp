/*
 * Feeds arbitrary bytes to the parser of server answers, as the answer to a login, and then reads
 * the result as a caller would. It aborts if an answer without a header still claims success or a
 * body.
 */
#include <cstdlib>

#include "engine/frame/Frame.h"
#include "online/net/HomeResponse.h"
#include "online/net/ServerDateTime.h"
#include "proto/home.pb.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  const google::protobuf::LogSilencer quiet;
  const HomeResponse<::Home::Login::Res> response(HomeOutcome::Parse({data, size}, ::Home::Request::kLogin));
  if (!response.Header()) {
    if (response.Succeeded() || response.HasBody()) std::abort();
    return 0;
  }
  response.Cause();
  if (response.HasBody()) response.Body().ByteSizeLong();
  ServerDateTime::I()->ServerTimeChanged(response.Header()->timestamp());
  ServerDateTime::FromUnixTimeToString(ServerDateTime::I()->NowUnixTime());
  Frame::Shutdown();
  return 0;
}
