#pragma once

namespace Qel {

// A manager that the boot state sets up and waits for. It joins the first scene by a template of its own in
// content/builtin/System/Managers/.
class IGameSystem {
 public:
  // May finish frames later. A reboot calls it again if the manager is not ready then.
  virtual void Setup() = 0;
  virtual bool IsReady() const = 0;

 protected:
  ~IGameSystem() = default;
};

}  // namespace Qel
