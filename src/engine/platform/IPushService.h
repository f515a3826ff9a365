#pragma once

#include <string>

#include "engine/object/Event.h"
#include "engine/task/Task.h"

namespace Qel {

// The service through which a server reaches the device. The Platform owns it. Its events come on the main thread.
class IPushService : public Object {
 public:
  // The start-up check. Its result also applies to the short links, which come from the same provider.
  virtual Task<bool> CheckAvailable() = 0;
  // Asks the player whether notifications may be shown. The token arrives whatever the answer.
  virtual Task<> RequestPermission() = 0;
  virtual Task<> SetSubscribed(std::string topic, bool subscribed) = 0;

  Event<const std::string&> tokenReceived;  // issued or renewed
};

}  // namespace Qel
