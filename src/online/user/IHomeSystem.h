#pragma once

#include "engine/task/Task.h"

namespace Qel {

// A manager of the home. It stands below the UserManager, which sets it up once a run, after the one before it. It
// joins by a template of its own in content/builtin/System/HomeManagers/.
class IHomeSystem {
 public:
  virtual Task<> Setup() = 0;
  virtual bool IsReady() const = 0;

 protected:
  ~IHomeSystem() = default;
};

}  // namespace Qel
