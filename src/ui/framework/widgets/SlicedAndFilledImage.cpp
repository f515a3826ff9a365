#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"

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
  void OnCreate() override {
    const Ref<SpriteImage> image = object->GetInChildren<SpriteImage>(Inactive::Include);
    const Insets border = image && image->GetSprite() ? image->GetSprite()->Border() : Insets();
    if (!size) size = Rectangle().Size().x;
    if (!outsideBufferSize) outsideBufferSize = border.left + border.right;
  }

  void UpdateView() {
    const bool isUpright = fillOrigin == FillOrigin::Top || fillOrigin == FillOrigin::Bottom;
    const bool isAtFarEnd = fillOrigin == FillOrigin::Right || fillOrigin == FillOrigin::Top;
    const float outside = *outsideBufferSize;
    const float length = *size * fillAmount + outside + (1 - fillAmount) * sizeOffset;
    const float edge = isAtFarEnd ? 1 : 0;
    const auto along = [isUpright](float value, float across) {
      return isUpright ? Vec2(across, value) : Vec2(value, across);
    };
    Rectangle().SetAnchors({along(edge, 0), along(edge, 1)});
    Rectangle().SetPivot(along(edge, 0.5f));
    Rectangle().SetAnchoredPosition(along(isAtFarEnd ? outside : -outside, 0));
    Rectangle().SetSizeDelta(along(length, 0));
  }

  std::optional<float> size;               // of the full bar; left out, the width that it has in its template
  float sizeOffset = 0;                    // added to an empty bar, and less and less as it fills
  std::optional<float> outsideBufferSize;  // beyond the edge; left out, the width of the picture's borders
  FillOrigin fillOrigin = FillOrigin::Left;
  float fillAmount = 1;

  std::optional<float> prevFillAmount;
};

const Registered<SlicedAndFilledImage> registered;

}  // namespace Qel
