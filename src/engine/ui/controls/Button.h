#pragma once

#include "engine/scene/BoundEvent.h"
#include "engine/ui/controls/Selectable.h"

namespace Qel {

// Raises `onClick` when it, or a graphic below it, is tapped.
class Button : public Selectable {
 public:
  void Fields(FieldVisitor& f) override;

  // As a tap would: nothing while it can't be used.
  void Click();
  void OnPointerClick(const PointerEvent&) override;

  BoundEvent<> onClick;
};

}  // namespace Qel
