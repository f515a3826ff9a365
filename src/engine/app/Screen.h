#pragma once

#include "engine/base/Math.h"
#include "engine/object/Event.h"
#include "engine/object/Service.h"

namespace Qel {

enum class ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };

// The size of the screen, in pixels from the lower left corner. The display keeps it up to date. Without a display it
// has the size of a phone in portrait.
class Screen : public Service<Screen> {
 public:
  Vec2Int Size() const { return size; }
  // The area that is not covered by a notch or a rounded corner.
  Rect SafeArea() const { return safeArea; }
  ScreenOrientation Orientation() const {
    return size.x > size.y ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait;
  }

  void Reshape(Vec2Int newSize, Rect newSafeArea);

  Event<> reshaped;

 private:
  Vec2Int size{540, 960};
  Rect safeArea = Rect::MinMax({}, size);
};

}  // namespace Qel
