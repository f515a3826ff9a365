#pragma once

#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Sizes the canvas on its object, which stands in the world, in metres and in units for each metre.
class WorldSpaceCanvasScaler final : public UiComponent {
 public:
  float PixelPerUnit() const { return 1 / object->LocalScale().x; }
  void SetPixelPerUnit(float value);
  Vec2 Size() const { return Rectangle().Size() / PixelPerUnit(); }
  void SetSize(Vec2 metres) { Rectangle().SetSize(metres * PixelPerUnit()); }
};

}  // namespace Qel
