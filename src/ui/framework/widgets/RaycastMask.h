#pragma once

#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Lets the image on its object take a touch only where its sprite is not transparent.
class RaycastMask final : public UiComponent, public IRaycastFilter {
 public:
  // Whether there is an image with a sprite.
  bool IsValid() const;
  bool IsRaycastLocationValid(Vec2 screenPoint) const;

 private:
  bool IsHitAt(Vec2 screenPoint) const override { return IsRaycastLocationValid(screenPoint); }
};

}  // namespace Qel
