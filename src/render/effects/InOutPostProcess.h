#pragma once

#include "engine/base/Curve.h"
#include "engine/scene/Component.h"
#include "render/fx/IInOutHandler.h"

namespace Qel {

// Gives the volume on its object an in and an out phase, by animating the volume's weight.
class InOutPostProcess : public Component, public IInOutHandler {
 public:
  struct Phase {
    void Fields(FieldVisitor& f);

    float duration = 0;
    Curve curve;  // the weight; its time runs from 0 to 1
  };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // A phase always starts from its beginning.
  void PlayIn(bool reset) override;
  void PlayOut(bool reset, int outIndex) override;

  bool playInWhenEnabled = false;
  bool ignoreParentEnableWhenDisabled = false;  // the out phase detaches the object, and destroys it at the end
  Phase in;
  Phase out;

 private:
  void OnEnable() override;
  void Begin(const Phase& phase);
  void Apply();

  const Phase* running = nullptr;
  float time = 0;
};

}  // namespace Qel
