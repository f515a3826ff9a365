#pragma once

#include <span>

#include "engine/ui/layout/LayoutElement.h"

namespace Qel {

// The base of the components that place and size their children.
class LayoutGroup : public LayoutComponent, public ILayoutContent {
 public:
  using MemberList = std::span<RectTransform* const>;

  void Fields(FieldVisitor& f) override;

  const Insets& Padding() const { return padding; }
  void SetPadding(const Insets& insets) { Change(padding, insets); }

  // The children that take part, for this step.
  std::vector<RectTransform*> Members() const;
  LayoutSizes Measure(int axis) final;
  // Called for x, then for y; see RectTransform::Drive.
  virtual void Arrange(int axis, MemberList members) = 0;

 protected:
  // Without the padding.
  virtual LayoutSizes MeasureMembers(int axis, MemberList members) = 0;
  // Inside the padding.
  float Room(int axis) const { return Rectangle().Size()[axis] - padding.Total()[axis]; }
  // How far from the left or top edge something of this length starts when it is aligned.
  float StartOf(int axis, float length) const;

 private:
  friend class LayoutQueue;

  void Forget();
  void OnResized() override { MarkLayout(); }
  void OnChildrenChanged() override { MarkLayout(); }

  Insets padding;
  Alignment align = Alignment::TopLeft;
  std::optional<LayoutSizes> measures[2];
  bool isArranged[2] = {};
};

// Children in a line, each as long as it asks for. Across the line, those without a size of their own fill the group.
class LineLayoutGroup : public LayoutGroup {
 public:
  void Fields(FieldVisitor& f) override;
  void Arrange(int axis, MemberList members) override;

  float Spacing() const { return spacing; }

 protected:
  explicit LineLayoutGroup(int lineAxis) : lineAxis(lineAxis) {}

 private:
  LayoutSizes MeasureMembers(int axis, MemberList members) override;
  void ArrangeAlong(MemberList members);
  void ArrangeAcross(int axis, MemberList members);

  const int lineAxis;
  float spacing = 0;
  bool equal = false;   // along the line, all get the same share of the room
  bool stretch = true;  // across it; otherwise they keep to what they prefer
};

class HorizontalLayoutGroup final : public LineLayoutGroup {
 public:
  HorizontalLayoutGroup() : LineLayoutGroup(0) {}
};

class VerticalLayoutGroup final : public LineLayoutGroup {
 public:
  VerticalLayoutGroup() : LineLayoutGroup(1) {}
};

// Children in cells of one size, row after row.
class GridLayoutGroup final : public LayoutGroup {
 public:
  void Fields(FieldVisitor& f) override;
  void Arrange(int axis, MemberList members) override;

 private:
  LayoutSizes MeasureMembers(int axis, MemberList members) override;
  int ColumnCount() const;
  float LengthOf(int axis, int cellCount) const;

  Vec2 cellSize{100, 100};
  Vec2 spacing;
  int columns = 0;  // 0: as many as fit
};

}  // namespace Qel
