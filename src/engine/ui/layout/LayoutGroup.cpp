/*
 * Measures and places children in lines and grids. Measure caches what the members need plus the
 * padding, until Forget clears it; Arrange then drives the members' positions and lengths along
 * one axis, starting from the aligned offset. Widths must be arranged before heights are measured,
 * because a member's height, or the number of grid columns, can depend on the width.
 */
#include "engine/ui/layout/LayoutGroup.h"

namespace Qel {

const Registered<HorizontalLayoutGroup, VerticalLayoutGroup, GridLayoutGroup> registered;

void LayoutGroup::Fields(FieldVisitor& f) {
  f("padding", padding);
  f("align", align);
}

std::vector<RectTransform*> LayoutGroup::Members() const {
  std::vector<RectTransform*> members;
  for (SceneObject& child : object->Children()) {
    if (LayoutElement::TakesPart(child)) members.push_back(&RectTransform::Of(child));
  }
  return members;
}

LayoutSizes LayoutGroup::Measure(int axis) {
  // An inactive group is not notified of changes, so its cached sizes may be stale.
  if (!measures[axis] || !IsActiveAndEnabled()) {
    const LayoutSizes inner = MeasureMembers(axis, Members());
    // The members' flexible shares are left out: they divide the room inside this group and don't
    // make the group itself flexible in its parent.
    measures[axis] = {inner.min + padding.Total()[axis], inner.preferred + padding.Total()[axis]};
  }
  return *measures[axis];
}

void LayoutGroup::Forget() {
  measures[0] = measures[1] = std::nullopt;
  isArranged[0] = isArranged[1] = false;
}

float LayoutGroup::StartOf(int axis, float length) const {
  const Vec2 fraction = FractionOf(align);
  // Fractions count upwards but offsets count down from the top, hence the reversal for y. Without
  // padding, a length of 100 centred in a room of 300 starts at 100.
  return padding.Leading(axis) + (Room(axis) - length) * (axis == 0 ? fraction.x : 1 - fraction.y);
}

void LineLayoutGroup::Fields(FieldVisitor& f) {
  LayoutGroup::Fields(f);
  f("spacing", spacing);
  f("equal", equal);
  f("stretch", stretch);
}

LayoutSizes LineLayoutGroup::MeasureMembers(int axis, MemberList members) {
  // The check for an empty list matters: size() is unsigned, and 0 - 1 would wrap to a huge
  // number.
  const float gaps = axis == lineAxis && !members.empty() ? spacing * (members.size() - 1) : 0;
  LayoutSizes total{gaps, gaps};
  for (const RectTransform* member : members) {
    const LayoutSizes own = Layout::Measure(*member->object, axis);
    if (axis == lineAxis) {
      total = {total.min + own.min, total.preferred + own.preferred, total.flexible + own.flexible};
    } else {
      // Across the line the largest member decides. Flexible shares are dropped, as the members
      // don't compete for room in this direction.
      total = {std::max(total.min, own.min), std::max(total.preferred, own.preferred)};
    }
  }
  return total;
}

void LineLayoutGroup::Arrange(int axis, MemberList members) {
  if (axis == lineAxis) {
    ArrangeAlong(members);
  } else {
    ArrangeAcross(axis, members);
  }
}

// With too little room, all members shrink towards their minimum. Spare room goes to the flexible ones.
void LineLayoutGroup::ArrangeAlong(MemberList members) {
  const float room = Room(lineAxis);
  const LayoutSizes total = MeasureMembers(lineAxis, members);
  // How far the members get from minimum to preferred: two with a minimum of 50 and a preferred
  // size of 100, in a room of 150 without spacing, get 0.5 and so 75 units apiece. Gaps are in
  // both totals alike, so they don't shrink.
  const float granted = InverseLerp(total.min, total.preferred, room);
  // With 60 units to spare and shares of 1 and 2, a share is worth 20, so the members grow by 20
  // and 40.
  const float perShare = total.flexible > 0 ? std::max(room - total.preferred, 0.0f) / total.flexible : 0;
  const float used = equal ? room : Lerp(total.min, total.preferred, granted) + perShare * total.flexible;

  float start = StartOf(lineAxis, used);
  for (RectTransform* member : members) {
    const LayoutSizes own = Layout::Measure(*member->object, lineAxis);
    // Adding one spacing to the room gives every member a gap of its own: three members in 320
    // with spacing 10 get 330 / 3 - 10 = 100.
    const float length = equal ? std::max((room + spacing) / members.size() - spacing, 0.0f)
                               : Lerp(own.min, own.preferred, granted) + perShare * own.flexible;
    member->Drive(lineAxis, start, length);
    start += length + spacing;
  }
}

void LineLayoutGroup::ArrangeAcross(int axis, MemberList members) {
  for (RectTransform* member : members) {
    const LayoutSizes own = Layout::Measure(*member->object, axis);
    const bool fills = own.flexible > 0 || (stretch && member->RequestedSize(axis) == 0);
    // The minimum holds even where it exceeds the room, so such a member sticks out of the group.
    const float length = std::max(own.min, fills ? Room(axis) : std::min(own.preferred, Room(axis)));
    member->Drive(axis, StartOf(axis, length), length);
  }
}

void GridLayoutGroup::Fields(FieldVisitor& f) {
  LayoutGroup::Fields(f);
  f("cellSize", cellSize);
  f("spacing", spacing);
  f("columns", columns);
}

int GridLayoutGroup::ColumnCount() const {
  constexpr float Slack = 0.01f;
  if (columns > 0) return columns;
  // The last column needs no gap after it, so one spacing is added: 320 units hold three cells of
  // 100 with gaps of 10. The slack keeps a rounding error from costing a column, and the lower
  // bound of 1 prevents a division by zero.
  return std::max(1, static_cast<int>((Room(0) + spacing.x + Slack) / std::max(cellSize.x + spacing.x, 1.0f)));
}

float GridLayoutGroup::LengthOf(int axis, int cellCount) const {
  return cellCount > 0 ? cellCount * (cellSize[axis] + spacing[axis]) - spacing[axis] : 0;
}

LayoutSizes GridLayoutGroup::MeasureMembers(int axis, MemberList members) {
  const int count = static_cast<int>(members.size());
  // Without a fixed column count, the grid can narrow to one column but prefers all its cells in a
  // single row.
  if (axis == 0) return {LengthOf(0, std::max(columns, 1)), LengthOf(0, columns > 0 ? columns : count)};
  // Rounds up to whole rows, so 7 cells in 3 columns need (7 + 2) / 3 = 3 rows. The column count
  // comes from the present width.
  const float height = LengthOf(1, (count + ColumnCount() - 1) / ColumnCount());
  return {height, height};
}

void GridLayoutGroup::Arrange(int axis, MemberList members) {
  const int count = static_cast<int>(members.size());
  const int perRow = ColumnCount();
  const float start = StartOf(axis, LengthOf(axis, axis == 0 ? perRow : (count + perRow - 1) / perRow));
  for (int i = 0; i < count; ++i) {
    // Cell 4 of a grid with 3 columns lands in column 1 and row 1, both counted from zero.
    const int cell = axis == 0 ? i % perRow : i / perRow;
    members[i]->Drive(axis, start + cell * (cellSize[axis] + spacing[axis]), cellSize[axis]);
  }
}

}  // namespace Qel
