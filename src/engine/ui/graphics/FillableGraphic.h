#pragma once

#include "engine/ui/canvas/Graphic.h"

namespace Qel {

// The base of the graphics that can be shown in part: bars and fans.
class FillableGraphic : public Graphic {
 public:
  // The two last begin at the top.
  enum class Fill { FromLeft, FromRight, FromBottom, FromTop, Clockwise, Anticlockwise };

  void Fields(FieldVisitor& f) override;

  float FillAmount() const { return fillAmount; }
  // From 0 to 1; NaN counts as 0.
  void SetFillAmount(float amount) { Restyle(fillAmount, amount > 0 ? std::min(amount, 1.0f) : 0.0f); }
  void SetFill(Fill way) { Restyle(fill, way); }

 protected:
  // Like BuildMesh, but for the completely filled graphic.
  virtual Texture* BuildWhole(UiMesh& mesh, float pixelsPerUnit) = 0;

 private:
  Texture* BuildMesh(UiMesh& mesh, float pixelsPerUnit) final;
  void CutBar(UiMesh& mesh) const;
  void CutFan(UiMesh& mesh) const;

  Fill fill = Fill::FromLeft;
  float fillAmount = 1;
};

}  // namespace Qel
