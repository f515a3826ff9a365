/*
 * Sizes rectangles by their content, by a ratio or by the screen's safe area. The first two give a
 * wanted size per axis, or nothing, which Fit applies and IsSatisfied compares; the safe area sets
 * anchors instead, at creation and whenever the screen reports a new shape.
 */
#include "engine/ui/layout/Fitters.h"

#include "engine/app/Screen.h"

namespace Qel {

const Registered<ContentSizeFitter, AspectRatioFitter, SafeAreaFitter> registered;

void Fitter::Fit(int axis) {
  if (const std::optional<float> wanted = WantedSize(axis)) Rectangle().DriveSize(axis, *wanted);
}

bool Fitter::IsSatisfied(int axis) const {
  const std::optional<float> wanted = WantedSize(axis);
  // Differences below one unit count as a match, so rounding doesn't raise a warning.
  return !wanted || std::abs(*wanted - Rectangle().Size()[axis]) < 1;
}

void ContentSizeFitter::Fields(FieldVisitor& f) {
  f("width", width);
  f("height", height);
}

std::optional<float> ContentSizeFitter::WantedSize(int axis) const {
  return Fits(axis) ? std::optional(Layout::MeasureContent(*object, axis).preferred) : std::nullopt;
}

void AspectRatioFitter::Fields(FieldVisitor& f) {
  f("mode", mode);
  f("ratio", ratio);
}

std::optional<float> AspectRatioFitter::WantedSize(int axis) const {
  if (!(ratio > 0) || !object->Parent()) return std::nullopt;
  if (mode == Mode::WidthControlsHeight) return axis == 0 ? std::nullopt : std::optional(Rectangle().Size().x / ratio);
  const Vec2 room = RectTransform::Of(*object->Parent()).Size();
  // In a parent of 200 by 100 with ratio 1, FitInParent gives a height of 100 and EnvelopeParent
  // one of 200; the width follows from the height.
  const float height = mode == Mode::FitInParent ? std::min(room.y, room.x / ratio) : std::max(room.y, room.x / ratio);
  return axis == 0 ? height * ratio : height;
}

void SafeAreaFitter::OnCreate() {
  Screen::I()->reshaped.Add(this, &SafeAreaFitter::Fit);
  Fit();
}

void SafeAreaFitter::Fit() {
  const Vec2 screen = Screen::I()->Size();
  const Rect safe = Screen::I()->SafeArea();
  Rectangle().SetAnchors({safe.Min() / screen, safe.Max() / screen});
}

}  // namespace Qel
