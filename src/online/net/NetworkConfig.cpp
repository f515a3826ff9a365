/*
 * Builds the home server's addresses from a host, a port and the choice of TLS, and passes them on
 * to the master data. A startup pass checks the command-line option; OnCreate then applies it over
 * the values from the fields. OnCreate and OverrideStagingHost both go through SetHostToURI, which
 * keeps the two addresses in step. FrameStep drives the push channel about once a second.
 */
#include "online/net/NetworkConfig.h"

#include <fmt/format.h>

#include "engine/app/Option.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/net/Trust.h"
#include "engine/net/Url.h"
#include "online/masterdata/MasterConfig.h"
#include "online/net/HomeWebSocket.h"

namespace Qel {
namespace {

const Registered<NetworkConfig> registered;
Option homeOption("home", "HOST:PORT", "the home server: over TLS, unless it is 127.0.0.1 or localhost");

constexpr uint16_t TlsPort = 443;
constexpr float TickSeconds = 1;
constexpr char HostRule[] = "a home server is HOST or HOST:PORT, with a port from 1 to 65535";

// Without a colon, find returns npos and substr keeps the whole text.
std::string_view FirstPiece(std::string_view text) { return text.substr(0, text.find(':')); }

bool IsThisMachine(std::string_view host) { return host == "127.0.0.1" || host == "localhost"; }

struct HostAndPort {
  std::string_view host;
  uint16_t port;
};

std::optional<HostAndPort> ParseHostAndPort(std::string_view text) {
  const std::string_view host = FirstPiece(text);
  // For "localhost:8080" the host has 9 characters, so the port is read from index 10. The sizes
  // are equal only if there is no colon, and then the port is 443.
  const auto port = host.size() < text.size() ? ParsePort(FirstPiece(text.substr(host.size() + 1))) : TlsPort;
  // A host that escaping would alter can't stand in an address as it is, so it is refused.
  if (!port || host.empty() || EscapeUrl(host) != host) return std::nullopt;
  return HostAndPort{host, *port};
}

// Checked before the managers are created, which would only log the error and use the build's default server.
const FramePass checking(FrameStage::Startup, "NetworkConfig", [] {
  if (homeOption && !ParseHostAndPort(homeOption.Text())) throw UsageError(fmt::format("--home: {}", HostRule));
});

}  // namespace

void NetworkConfig::Fields(FieldVisitor& f) {
  f("baseHost", baseHost);
  f("httpPort", httpPort);
  f("selfSigned", selfSigned);
  f("testRootCertificate", testRootCertificate);
}

void NetworkConfig::OnCreate() {
  // The addresses from the fields come first, with TLS; without the option they stay.
  SetHostToURI(true);
  if (!homeOption) return;
  const std::string home = homeOption.Text();
  OverrideStagingHost(home, {.ssl = !IsThisMachine(FirstPiece(home)), .selfSigned = selfSigned});
}

void NetworkConfig::OverrideStagingHost(std::string_view stagingHostPort, HostSecurity security) {
  const std::optional<HostAndPort> server = ParseHostAndPort(stagingHostPort);
  // Thrown before the first assignment, so that a bad text leaves the old host in use.
  if (!server) throw std::invalid_argument(HostRule);
  baseHost = server->host;
  httpPort = server->port;
  selfSigned = security.selfSigned;
  SetHostToURI(security.ssl);
}

void NetworkConfig::SetHostToURI(bool ssl) {
  serviceURI = fmt::format("{}://{}:{}", ssl ? "https" : "http", baseHost, httpPort);
  websocketURI = fmt::format("{}://{}:{}/public/push/", ssl ? "wss" : "ws", baseHost, httpPort);
  // The master data's configuration may not exist yet; it is then skipped.
  if (const Ref<MasterConfig> master = MasterConfig::I()) master->SetHostToURI(ssl, baseHost, httpPort);
  SetExtraRoot(selfSigned ? testRootCertificate : "");
}

void NetworkConfig::FrameStep() {
  timeSinceTick += Time::Delta();
  // Tick gets the whole time gathered, not a fixed second: with frames of 0.4 s it is called on
  // the third, with about 1.2, and the count restarts at 0.
  if (timeSinceTick >= TickSeconds) HomeWebSocket::I()->Tick(std::exchange(timeSinceTick, 0));
}

}  // namespace Qel
