#pragma once

#include "core/pools/Recyclable.h"

namespace Qel {

// Ends an effect after a time: switches it off if the EffectManager means to use it again, else destroys it.
class DestroyTimer : public Recyclable {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Its own switch: below a parent that is hidden for a while, it is still in use.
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
