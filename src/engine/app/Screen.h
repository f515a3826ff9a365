#pragma once

#include "engine/base/Math.h"
#include "engine/object/Event.h"
#include "engine/object/Service.h"

namespace Qel {

enum class ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };

// The shape of what the player sees, in pixels from the lower left corner. Whoever shows the picture keeps it true;
// without one it is an upright phone's.
class Screen : public Service<Screen> {
 public:
  Vec2Int Size() const { return size; }
  // What no notch and no rounded corner covers.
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
