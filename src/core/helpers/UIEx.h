#pragma once

namespace Qel {

class RectTransform;

// Reads and sets a rectangle by its edges, for screens that fit themselves between a header and a footer.
namespace UIEx {

// Whether its anchors span all of its parent.
bool IsStretchedX(const RectTransform& rect);
bool IsStretchedY(const RectTransform& rect);
// Returns the actual size if the rectangle is stretched on that axis, and otherwise its size delta.
float GetWidth(const RectTransform& rect);
float GetHeight(const RectTransform& rect);

// How far an edge lies inwards from its anchor. Setting one leaves the other three where they are.
float GetTop(const RectTransform& rect);
float GetBottom(const RectTransform& rect);
void SetTop(RectTransform& rect, float top);
void SetBottom(RectTransform& rect, float bottom);

}  // namespace UIEx
}  // namespace Qel
