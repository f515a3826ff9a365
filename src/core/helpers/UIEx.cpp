/*
 * Translates between the anchored position and size delta of a rectangle and the insets of its
 * bottom and top edges. Each setter reads the opposite inset and writes both through SetEdges,
 * which passes the horizontal values on unchanged.
 */
#include "core/helpers/UIEx.h"

#include "engine/ui/layout/RectTransform.h"

namespace Qel::UIEx {
namespace {

void SetEdges(RectTransform& rect, float bottom, float top) {
  // Insets shrink the rectangle, hence the signs. Bottom 50 and top 100 give a delta of -150; with
  // the pivot at 0.5 the position is 50 - 75 = -25, from which GetBottom gets 50 again.
  const float delta = -top - bottom;
  rect.SetSizeDelta({rect.SizeDelta().x, delta});
  rect.SetAnchoredPosition({rect.AnchoredPosition().x, bottom + delta * rect.Pivot().y});
}

}  // namespace

bool IsStretchedX(const RectTransform& rect) { return rect.GetAnchors().min.x == 0 && rect.GetAnchors().max.x == 1; }

bool IsStretchedY(const RectTransform& rect) { return rect.GetAnchors().min.y == 0 && rect.GetAnchors().max.y == 1; }

float GetWidth(const RectTransform& rect) { return IsStretchedX(rect) ? rect.Size().x : rect.SizeDelta().x; }

float GetHeight(const RectTransform& rect) { return IsStretchedY(rect) ? rect.Size().y : rect.SizeDelta().y; }

float GetTop(const RectTransform& rect) { return -GetBottom(rect) - rect.SizeDelta().y; }

float GetBottom(const RectTransform& rect) { return rect.AnchoredPosition().y - rect.SizeDelta().y * rect.Pivot().y; }

void SetTop(RectTransform& rect, float top) { SetEdges(rect, GetBottom(rect), top); }

void SetBottom(RectTransform& rect, float bottom) { SetEdges(rect, bottom, GetTop(rect)); }

}  // namespace Qel::UIEx
