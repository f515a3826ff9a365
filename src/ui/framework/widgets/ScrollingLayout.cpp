#include "engine/ui/layout/LayoutGroup.h"

namespace Qel {

// For the viewport of a ScrollView in a layout: it asks to be as high as its content, and yields when there is no
// room. So a dialog grows with its text up to the screen's height, and scrolls from there on.
class ScrollingLayout final : public LayoutGroup {
 public:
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
};

const Registered<ScrollingLayout> registered;

}  // namespace Qel
