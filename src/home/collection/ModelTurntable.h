#pragma once

#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class ModelView;

// Lets the player turn the model of a ModelView with a finger. It may also turn by itself until it is touched.
class ModelTurntable final : public UiComponent, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void OnBeginDrag(const PointerEvent&) override { isTurning = false; }
  void OnDrag(const PointerEvent& event) override;

  // Faces the player again.
  void Reset(bool turnsByItself);

 private:
  void TurnTo(float newAngle);

  Ref<ModelView> model;

  bool isTurning = false;
  float angle = 0;  // in degrees
};

}  // namespace Qel
