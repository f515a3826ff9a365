#pragma once

#include "engine/ui/layout/Layout.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// The base class of the components that affect layouts. Enabling or disabling one triggers a new layout.
class LayoutComponent : public UiComponent, public IAnimatedFields {
 protected:
  void OnFieldAnimated() override { MarkLayout(); }
  void OnEnable() override { MarkLayout(); }
  void OnDisable() override { MarkLayout(); }
  void MarkLayout() const { Layout::MarkForRebuild(*object); }
  template <class T>
  void Change(T& field, const T& value) {
    if (std::exchange(field, value) != value) MarkLayout();
  }
};

// Overrides the sizes that its object requests from a layout group or a fitter.
class LayoutElement final : public LayoutComponent {
 public:
  static constexpr float Unset = -1;

  // Whether a group arranges this child.
  static bool TakesPart(const SceneObject& child);

  void Fields(FieldVisitor& f) override;

  // Each is (width, height); a negative one is unset.
  Vec2 Min() const { return min; }
  Vec2 Preferred() const { return preferred; }
  Vec2 Flexible() const { return flexible; }
  void SetMin(Vec2 size) { Change(min, size); }
  void SetPreferred(Vec2 size) { Change(preferred, size); }
  void SetFlexible(Vec2 shares) { Change(flexible, shares); }
  void SetIgnoreLayout(bool ignore);

  LayoutSizes Override(int axis, LayoutSizes sizes) const;

 private:
  void OnEnable() override { MarkWithParent(); }
  void OnDisable() override { MarkWithParent(); }
  void MarkWithParent() const;

  Vec2 min{Unset};
  Vec2 preferred{Unset};
  Vec2 flexible{Unset};
  bool ignoreLayout = false;
};

}  // namespace Qel
