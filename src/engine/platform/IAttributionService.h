#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "engine/object/Object.h"

namespace Qel {

// What the service has issued for this program, and how its client is to behave.
struct AttributionConfig {
  void Fields(auto& f) {
    f("appToken", appToken);
    f("appSecret", appSecret);
    f("sendInBackground", sendInBackground);
    f("eventBuffering", eventBuffering);
    f("launchDeferredDeepLink", launchDeferredDeepLink);
  }

  std::string appToken;
  std::array<int64_t, 5> appSecret{};  // its id, and four numbers
  bool sendInBackground = false;
  bool eventBuffering = false;
  bool launchDeferredDeepLink = true;
};

struct AttributionEvent {
  struct Revenue {
    double amount = 0;
    std::string currency;
  };

  std::string token;
  std::optional<Revenue> revenue;
};

// The service that counts installs and what follows from them. The Platform owns it.
class IAttributionService : public Object {
 public:
  // Once in a run; always for production, and without a log of the client's own.
  virtual void Start(const AttributionConfig& config) = 0;
  virtual void Track(const AttributionEvent& event) = 0;
};

}  // namespace Qel
