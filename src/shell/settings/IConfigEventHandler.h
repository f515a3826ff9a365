#pragma once

namespace Qel {

struct Config;

// Is notified of the settings, once it has registered with AccountManager.
class IConfigEventHandler {
 public:
  virtual void OnConfigChanged(const Config& config) = 0;

 protected:
  ~IConfigEventHandler() = default;
};

}  // namespace Qel
