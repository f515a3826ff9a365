#pragma once

#include "engine/ui/scroll/Scroller.h"

namespace Qel {

// Scrolls one rectangle within its parent, the viewport. The viewport needs a Mask, and a graphic that takes pointers.
class ScrollView : public Scroller {
 public:
  void Fields(FieldVisitor& f) override;

  RectTransform& Content() const { return *content; }
  RectTransform& Viewport() const { return RectTransform::Of(*content->object->Parent()); }

  double Offset(int axis) const override;
  double ContentLength(int axis) const override { return content ? ContentBounds().Size()[axis] : 0; }
  double ViewportLength(int axis) const override { return content ? Viewport().Size()[axis] : 0; }

 private:
  void SetOffset(int axis, double offset) override;
  Rect ContentBounds() const;

  Ref<RectTransform> content;
};

}  // namespace Qel
