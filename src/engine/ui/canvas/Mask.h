#pragma once

#include "engine/gpu/PropertyBlock.h"
#include "engine/ui/canvas/Polygon.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Clips the graphics below its object; the clipped parts take no pointers either. Triangles are clipped on the CPU, so
// only an alpha mask costs a draw call. Nested masks combine, but only the nearest alpha mask applies.
class Mask final : public UiComponent {
 public:
  enum class By {
    Rectangle,
    Shape,  // the inside of the convex Shape on its object
    Alpha,  // that of the SpriteImage on its object; without a sprite, nothing is clipped
  };

  void Fields(FieldVisitor& f) override;
  void OnMoved() override;

  // --- For the canvas, in whose root's space these are ---

  bool Clips() const;
  void Update(const Mat4& worldToRoot, const Mask* outer);
  const Polygon& Region() const { return region; }
  // Changes with the region.
  uint64_t Version() const { return version; }
  // The nearest by alpha: this one, one above, or none.
  const Mask* AlphaSource() const { return alphaSource; }
  void SetShaderValues(PropertyBlock& properties, float pixelsPerUnit) const;
  bool ShowsGraphic() const { return showGraphic; }

 private:
  void OnEnable() override { OnMoved(); }
  void OnDisable() override { OnMoved(); }
  void OnResized() override { OnMoved(); }

  By by = By::Rectangle;
  bool showGraphic = true;  // that of its own object

  Mat4 toRoot;
  Polygon region;
  uint64_t version = 0;
  const Mask* alphaSource = nullptr;
};

}  // namespace Qel
