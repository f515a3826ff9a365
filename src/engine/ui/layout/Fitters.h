#pragma once

#include "engine/ui/layout/LayoutElement.h"

namespace Qel {

// The base of the components that size their own rectangle. In a group, the group has the last word.
class Fitter : public LayoutComponent {
 public:
  void Fit(int axis);
  bool IsSatisfied(int axis) const;

 protected:
  // Nothing to leave that axis alone.
  virtual std::optional<float> WantedSize(int axis) const = 0;
  void OnResized() override { MarkLayout(); }
};

// Makes its rectangle as large as its content prefers.
class ContentSizeFitter final : public Fitter {
 public:
  void Fields(FieldVisitor& f) override;
  bool Fits(int axis) const { return axis == 0 ? width : height; }

 private:
  std::optional<float> WantedSize(int axis) const override;

  bool width = false;
  bool height = false;
};

// Keeps its rectangle's proportions. For the two modes that follow the parent, it stretches over it.
class AspectRatioFitter final : public Fitter {
 public:
  enum class Mode { FitInParent, EnvelopeParent, WidthControlsHeight };

  void Fields(FieldVisitor& f) override;

 private:
  std::optional<float> WantedSize(int axis) const override;

  Mode mode = Mode::FitInParent;
  float ratio = 1;
};

// Keeps a rectangle that stretches over the whole screen clear of notches and rounded corners.
class SafeAreaFitter final : public UiComponent {
 private:
  void OnCreate() override;
  void Fit();
};

}  // namespace Qel
