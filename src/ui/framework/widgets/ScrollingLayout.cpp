#include "engine/fields/Fields.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "engine/ui/scroll/Scroller.h"

namespace Qel {

// For the viewport of a ScrollView in a layout: it prefers the height of its content, and shrinks when there is no
// room. So a dialog grows with its text up to the screen's height, and then scrolls.
class ScrollingLayout final : public LayoutGroup {
 public:
  void Fields(FieldVisitor& f) override {
    LayoutGroup::Fields(f);
    f("scrollbar", scrollbar);
  }

  void LateStep() override {
    if (scrollbar) scrollbar->SetActive(object->Get<Scroller>()->Range(1) >= 1);
  }

  void Arrange(int axis, MemberList members) override {
    for (RectTransform* content : members) {
      content->DriveSize(axis, axis == 0 ? Room(0) : Layout::Measure(*content->object, 1).preferred);
    }
  }

 private:
  LayoutSizes MeasureMembers(int axis, MemberList members) override {
    if (axis == 0 || members.empty()) return {};
    return {.preferred = Layout::Measure(*members.front()->object, 1).preferred};
  }

  Ref<SceneObject> scrollbar;  // shown while there is something to scroll
};

const Registered<ScrollingLayout> registered;

}  // namespace Qel
