#pragma once

#include <string>
#include <string_view>

#include "core/Singleton.h"

namespace Qel {

// How the connection to a host is secured.
struct HostSecurity {
  bool ssl = false;
  bool selfSigned = false;  // also trusts the test root certificate
};

// Where the servers are, and the clock of the push channel. One of the managers.
class NetworkConfig : public Singleton<NetworkConfig> {
 public:
  static constexpr std::string_view HttpPath = "/public/protocol/";

  // Moves to "host" or "host:port": pushes and master data at once, requests with the next HomeRequest::Init.
  // Throws std::invalid_argument, and has then changed nothing.
  void OverrideStagingHost(std::string_view stagingHostPort, HostSecurity security);

  const std::string& ServiceURI() const { return serviceURI; }
  const std::string& WebSocketURI() const { return websocketURI; }
  bool SelfSigned() const { return selfSigned; }

  const std::string& WebViewURI() const { return webViewURI; }
  void SetWebViewURI(const std::string& address) { webViewURI = address + "web/"; }

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // The login learns these from the server.
  std::string assetBundleURI;
  std::string assetBundleEncryptKey;

  int websocketHeartbeatInterval = 30;  // seconds
  std::string testRootCertificate;      // PEM; trusted by every connection while SelfSigned()

 private:
  void OnCreate() override;
  void SetHostToURI(bool ssl);

  std::string baseHost;
  int httpPort = 0;
  bool selfSigned = false;
  std::string serviceURI;
  std::string websocketURI;
  std::string webViewURI;
  float timeSinceTick = 0;
};

}  // namespace Qel
