#include "engine/fields/Fields.h"
#include "engine/ui/layout/LayoutGroup.h"

namespace Qel {

// Places its children on a circle, whole degrees apart. Those that are switched off keep their places.
class SimpleCircleLayoutGroup final : public LayoutGroup {
 public:
  void Fields(FieldVisitor& f) override {
    f("radius", radius);
    f("offsetAngle", offsetAngle);
    f("clockwise", clockwise);
  }

  void Arrange(int axis, MemberList) override {
    if (axis == 0) return;
    float degrees = offsetAngle;
    for (SceneObject& child : object->Children()) {
      RectTransform::Of(child).SetAnchoredPosition(Vec2(std::cos(Radians(degrees)), std::sin(Radians(degrees))) *
                                                   radius);
      degrees += static_cast<float>((clockwise ? -360 : 360) / static_cast<int>(object->ChildCount()));
    }
  }

 private:
  LayoutSizes MeasureMembers(int, MemberList) override { return {}; }

  float radius = 100;
  float offsetAngle = 0;  // of the first child; 0 is to the right
  bool clockwise = true;
};

const Registered<SimpleCircleLayoutGroup> registered;

}  // namespace Qel
