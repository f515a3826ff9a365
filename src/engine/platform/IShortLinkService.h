#pragma once

#include <string>

#include "engine/object/Event.h"
#include "engine/task/Task.h"

namespace Qel {

struct ShortLinkRequest {
  std::string longLink;
  std::string domainPrefix;   // what the short link begins with
  std::string applicationId;  // which program it opens, on every kind of phone
};

// Makes links that are short enough to share, and tells when one was opened. The Platform owns it.
class IShortLinkService : public Object {
 public:
  // Fails if the service makes none.
  virtual Task<std::string> Shorten(ShortLinkRequest request) = 0;

  Event<const std::string&> linkReceived;  // in its long form, on the main thread
};

}  // namespace Qel
