#pragma once

#include "engine/platform/IAttributionService.h"
#include "engine/platform/IPushService.h"
#include "engine/platform/IShortLinkService.h"

// Desktop substitutes for the mobile providers' services. None of them uses the network.
namespace Qel {

// Issues one token per profile, so that sending it to the server really runs. It never receives a message.
class DesktopPush final : public IPushService {
 public:
  // Not on a server, which has no player to tell.
  Task<bool> CheckAvailable() override;
  Task<> RequestPermission() override;
  // Always fails.
  Task<> SetSubscribed(std::string topic, bool subscribed) override;
};

// Returns a web address unshortened, and refuses any other.
class DesktopShortLinks final : public IShortLinkService {
 public:
  Task<std::string> Shorten(ShortLinkRequest request) override;
};

// Writes to the log, at its most detailed level, what a phone would send.
class DesktopAttribution final : public IAttributionService {
 public:
  void Start(const AttributionConfig& config) override;
  void Track(const AttributionEvent& event) override;
};

}  // namespace Qel
