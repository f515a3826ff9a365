#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/ui/layout/LayoutGroup.h"

namespace Qel {

// Templates are written for portrait. This component holds the values that differ for its object in landscape.
class WhenSideways final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override {
    f("anchor", anchor);
    f("position", position);
    f("size", size);
    f("scale", scale);
    f("padding", padding);
  }

  void FrameStep() override {
    const bool isSideways = Screen::I()->Size().x > Screen::I()->Size().y;
    if (std::exchange(showsSideways, isSideways) != isSideways) Exchange();
  }

 private:
  void OnEnable() override { FrameStep(); }

  // Swaps the object's values with the fields, which then hold the values for the other orientation.
  void Exchange() {
    RectTransform& own = Rectangle();
    if (position) own.SetAnchoredPosition(std::exchange(*position, own.AnchoredPosition()));
    if (size) own.SetSizeDelta(std::exchange(*size, {own.RequestedSize(0), own.RequestedSize(1)}));
    if (anchor) {
      own.SetAnchors(std::exchange(*anchor, own.GetAnchors()));
      own.SetPivot((own.GetAnchors().min + own.GetAnchors().max) / 2.0f);
    }
    if (scale) object->SetLocalScale(Vec3(std::exchange(*scale, object->LocalScale().x)));
    if (padding) {
      LayoutGroup& group = *object->Get<LayoutGroup>();
      group.SetPadding(std::exchange(*padding, group.Padding()));
    }
  }

  std::optional<Anchors> anchor;  // the pivot follows it
  std::optional<Vec2> position;
  std::optional<Vec2> size;  // 0 along an axis that stretches
  std::optional<float> scale;
  std::optional<Insets> padding;  // of its layout group
  bool showsSideways = false;
};

const Registered<WhenSideways> registered;

}  // namespace Qel
