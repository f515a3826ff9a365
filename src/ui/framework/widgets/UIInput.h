#pragma once

#include "core/Singleton.h"
#include "online/user/IHomeSystem.h"

namespace Qel {

// Blocks every touch for as long as some object holds a lock. One of the home's managers.
class UIInput final : public Singleton<UIInput>, public IHomeSystem {
 public:
  static constexpr float MaxWaitTime = 5;

  Task<> Setup() override;
  bool IsReady() const override { return ready; }
  void FrameStep() override;

  // Replaces any earlier lock of `holder`. The lock ends after `lockTime` seconds, or when its holder is destroyed.
  void Lock(Ref<const Object> holder, float lockTime = MaxWaitTime);
  void UnLock(Ref<const Object> holder);

 private:
  struct LockObj {
    Ref<const Object> holder;
    double endTime = 0;
  };

  void UpdateBlock() const;

  Ref<SceneObject> uiBlock;
  std::vector<LockObj> locks;
  bool ready = false;
};

}  // namespace Qel
