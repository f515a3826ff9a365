#pragma once

#include <string>

namespace Qel::WebUtility {

// Puts the address of the server's web pages in place of every "${BASE_URL}" and "{WEBVIEW_URL}".
std::string GetWebURL(std::string url);

}  // namespace Qel::WebUtility
