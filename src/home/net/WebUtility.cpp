/*
 * Fills the placeholders in an address with the configured base of the web pages.
 */
#include "home/net/WebUtility.h"

#include <string_view>

#include "home/net/NetworkConfig.h"

namespace Qel::WebUtility {

std::string GetWebURL(std::string url) {
  const std::string& base = NetworkConfig::I()->WebViewURI();
  for (const std::string_view marker : {"${BASE_URL}", "{WEBVIEW_URL}"}) {
    // The search resumes behind the inserted text, so a base that contains a marker can't cause an
    // endless loop.
    for (size_t at = url.find(marker); at != std::string::npos; at = url.find(marker, at + base.size())) {
      url.replace(at, marker.size(), base);
    }
  }
  return url;
}

}  // namespace Qel::WebUtility
