/*
 * Sends a catalogue's name and the digest held to the home server, and turns the answer into
 * bytes, nothing or a ParamException. AskForCatalogue builds the request through RequestFor on
 * each try and hands the response to BodyOf, which sorts it by status. A time-out alone leads to
 * another try; a refusal or any other network error ends the exchange at once.
 */
#include "online/masterdata/Exchange.h"

#include "engine/base/Utf8.h"
#include "engine/net/Http.h"
#include "online/masterdata/MasterConfig.h"
#include "online/masterdata/ParamException.h"
#include "proto/tables/MasterData.pb.h"

namespace Qel {
namespace {

constexpr double HeaderSeconds = 2;
// For one try, so two time-outs keep the caller waiting for about 8 seconds.
constexpr double TotalSeconds = 4;
constexpr int Tries = 2;
constexpr int MaintenanceStatus = 503;

HttpRequest RequestFor(const std::string& name, const std::string& digest) {
  const Ref<MasterConfig> config = MasterConfig::I();
  if (!config || config->MasterDataURI().empty()) throw ParamException::Network("The master data has no server yet.");
  ::master::Request asked;
  asked.set_name(name);
  asked.set_digest(digest);
  return {.method = HttpMethod::Put,
          .url = config->MasterDataURI() + "param/",
          .body = ToBytes(asked.SerializeAsString()),
          .headerSeconds = HeaderSeconds,
          .totalSeconds = TotalSeconds};
}

Bytes BodyOf(HttpResponse response) {
  if (response.IsSuccess()) return std::move(response.body);
  const std::string reason = Utf8::Repaired(response.reason);  // it is shown to the player
  if (response.status == MaintenanceStatus) throw ParamException::Maintenance(Utf8::Repaired(response.Text()), reason);
  throw ParamException::Network(reason);
}

}  // namespace

// The strings are taken by value because the coroutine needs them again after its first
// suspension.
Task<std::optional<Bytes>> AskForCatalogue(std::string name, std::string digest) {
  for (int attempt = 0; attempt < Tries; ++attempt) {
    try {
      HttpResponse response = co_await SendHttp(RequestFor(name, digest));
      co_return BodyOf(std::move(response));
    } catch (const NetError& error) {
      // Only NetError is caught here, so the ParamExceptions of RequestFor and BodyOf go straight
      // to the caller.
      if (error.kind != NetError::Kind::TimedOut) throw ParamException::Network(error.what());
    }
  }
  // Differs from empty bytes, which mean "unchanged": ParamBase::Refresh goes on with its rows
  // here, or throws if it has none.
  co_return std::nullopt;
}

}  // namespace Qel
