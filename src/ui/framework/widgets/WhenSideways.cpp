#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/ui/layout/LayoutGroup.h"

namespace Qel {

// Templates are written for an upright screen. This names what is different for its object on one that lies sideways.
class WhenSideways final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override {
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

  // Afterwards the fields hold the values for the other way of holding it.
  void Exchange() {
    RectTransform& own = Rectangle();
    if (position) own.SetAnchoredPosition(std::exchange(*position, own.AnchoredPosition()));
    if (size) own.SetSizeDelta(std::exchange(*size, {own.RequestedSize(0), own.RequestedSize(1)}));
    if (scale) object->SetLocalScale(Vec3(std::exchange(*scale, object->LocalScale().x)));
    if (padding) {
      LayoutGroup& group = *object->Get<LayoutGroup>();
      group.SetPadding(std::exchange(*padding, group.Padding()));
    }
  }

  std::optional<Vec2> position;
  std::optional<Vec2> size;  // of one that doesn't stretch
  std::optional<float> scale;
  std::optional<Insets> padding;  // of its layout group
  bool showsSideways = false;
};

const Registered<WhenSideways> registered;

}  // namespace Qel
