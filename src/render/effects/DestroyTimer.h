#pragma once

#include "core/pools/Recyclable.h"

namespace Qel {

// Ends an effect after a time. It deactivates an effect that the EffectManager has pooled, and destroys any other.
class DestroyTimer : public Recyclable {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Looks only at the object's own flag: an effect under a hidden parent is still in use.
  bool IsActive() const override { return object->IsActiveSelf(); }
  void Resume() override;
  void Play() { currentTime = 0; }
  void End();

  float duration = 0;
  float timeScale = 1;

 private:
  float currentTime = 0;
};

}  // namespace Qel
