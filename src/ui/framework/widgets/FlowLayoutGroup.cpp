#include "engine/fields/Fields.h"
#include "engine/ui/layout/LayoutGroup.h"

namespace Qel {

// Children one after another at the sizes that they ask for, on a new line where the room ends: tags, chips.
class FlowLayoutGroup final : public LayoutGroup {
 public:
  void Fields(FieldVisitor& f) override {
    LayoutGroup::Fields(f);
    f("spacing", spacing);
  }

  void Arrange(int axis, MemberList members) override {
    const std::vector<Rect> places = Places(members);
    for (size_t i = 0; i < members.size(); ++i) {
      members[i]->Drive(axis, Padding().Leading(axis) + places[i].Min()[axis], places[i].Size()[axis]);
    }
  }

 private:
  // Widths are final when the heights are asked for.
  LayoutSizes MeasureMembers(int axis, MemberList members) override {
    float length = 0;
    for (const Rect& place : Places(members)) length = std::max(length, place.Max()[axis]);
    return {.min = axis == 0 ? 0 : length, .preferred = length};
  }

  // From the upper left corner, within the padding.
  std::vector<Rect> Places(MemberList members) const {
    std::vector<Rect> places;
    Vec2 next;
    float lineHeight = 0;
    for (const RectTransform* member : members) {
      const Vec2 size(Layout::Measure(*member->object, 0).preferred, Layout::Measure(*member->object, 1).preferred);
      if (next.x > 0 && next.x + size.x > Room(0)) {
        next = {0, next.y + lineHeight + spacing.y};
        lineHeight = 0;
      }
      places.push_back({next.x, next.y, size.x, size.y});
      next.x += size.x + spacing.x;
      lineHeight = std::max(lineHeight, size.y);
    }
    return places;
  }

  Vec2 spacing;
};

const Registered<FlowLayoutGroup> registered;

}  // namespace Qel
