#pragma once

#include "engine/platform/IAttributionService.h"
#include "engine/platform/IPushService.h"
#include "engine/platform/IShortLinkService.h"

// What stands in for the suppliers' services on a desktop. None of them talks to the network.
namespace Qel {

// Issues one token for the profile, so that its way to the server is real. No message ever comes to it.
class DesktopPush final : public IPushService {
 public:
  // Not on a server, which has no player to tell.
  Task<bool> CheckAvailable() override;
  Task<> RequestPermission() override;
  // Always fails.
  Task<> SetSubscribed(std::string topic, bool subscribed) override;
};

// Gives a web address back as long as it is, and refuses any other.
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
