#include "engine/fields/Fields.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// A bar that shows its amount by its length, so that a sliced picture keeps both its ends. It grows from one edge of
// its parent, and a little beyond that edge.
class SlicedAndFilledImage final : public UiComponent {
 public:
  enum class FillOrigin { Left, Right, Top, Bottom };

  void Fields(FieldVisitor& f) override {
    f("size", size);
    f("sizeOffset", sizeOffset);
    f("outsideBufferSize", outsideBufferSize);
    f("fillOrigin", fillOrigin);
    f("fillAmount", fillAmount);
  }

  void FrameStep() override {
    if (std::exchange(prevFillAmount, fillAmount) != fillAmount) UpdateView();
  }

 private:
  void UpdateView() {
    const bool isUpright = fillOrigin == FillOrigin::Top || fillOrigin == FillOrigin::Bottom;
    const bool isAtFarEnd = fillOrigin == FillOrigin::Right || fillOrigin == FillOrigin::Top;
    const float length = size * fillAmount + outsideBufferSize + (1 - fillAmount) * sizeOffset;
    const float edge = isAtFarEnd ? 1 : 0;
    const auto along = [isUpright](float value, float across) {
      return isUpright ? Vec2(across, value) : Vec2(value, across);
    };
    Rectangle().SetAnchors({along(edge, 0), along(edge, 1)});
    Rectangle().SetPivot(along(edge, 0.5f));
    Rectangle().SetAnchoredPosition(along(isAtFarEnd ? outsideBufferSize : -outsideBufferSize, 0));
    Rectangle().SetSizeDelta(along(length, 0));
  }

  float size = 0;               // of the full bar
  float sizeOffset = 0;         // added to an empty bar, and less and less as it fills
  float outsideBufferSize = 0;  // beyond the edge: the width of the picture's borders
  FillOrigin fillOrigin = FillOrigin::Left;
  float fillAmount = 1;

  std::optional<float> prevFillAmount;
};

const Registered<SlicedAndFilledImage> registered;

}  // namespace Qel
