/*
 * Stands in for the mobile services with local results: a token from the profile's own file, a web
 * address handed back, and log lines for attribution.
 */
#include "engine/platform/desktop/DesktopServices.h"

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/platform/desktop/Identifier.h"
#include "engine/platform/desktop/Launch.h"

namespace Qel {

Task<bool> DesktopPush::CheckAvailable() { co_return !Application::I()->isServer; }

Task<> DesktopPush::RequestPermission() {
  // Raised before the task completes, so listeners must be attached before the request is made.
  tokenReceived(PersistentIdentifier("push_token"));
  co_return;
}

Task<> DesktopPush::SetSubscribed(std::string topic, bool) {
  throw std::runtime_error(fmt::format("a desktop gets no messages on the topic \"{}\"", topic));
  // Never reached, but it makes the function a coroutine, so the exception is delivered through
  // the task and not thrown at the call.
  co_return;
}

Task<std::string> DesktopShortLinks::Shorten(ShortLinkRequest request) {
  const std::optional<std::string> address = AsWebAddress(request.longLink);
  if (!address) throw std::invalid_argument("only a web address can be shared");
  co_return *address;
}

void DesktopAttribution::Start(const AttributionConfig&) { Log::Debug("attribution: nothing leaves this machine"); }

void DesktopAttribution::Track(const AttributionEvent& event) {
  const std::string revenue =
      event.revenue ? fmt::format(", {} {}", event.revenue->amount, event.revenue->currency) : "";
  Log::Debug("attribution: event {}{}", event.token, revenue);
}

}  // namespace Qel
