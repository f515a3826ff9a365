#pragma once

#include <functional>

#include "engine/base/Math.h"
#include "engine/object/Service.h"

namespace Qel {

struct Touch;

// Recognises the gestures of one finger or the mouse, and the pinch. There is one state for the whole program. A screen
// sets the callbacks that it wants, calls Update in every frame, and resets them when it ends. Positions are pixels,
// and times real seconds.
class TouchHandler : public Service<TouchHandler> {
 public:
  void Update();
  // Keeps flickCallback.
  void ResetCallbacks();

  std::function<void(Vec2 delta)> dragCallback;
  // `active` is false at the press and at the release. The position of a release is zero.
  std::function<void(bool active, Vec2 position)> joyStickCallback;
  // `amount` is negative when two fingers spread. Without fingers, it is that of the wheel, in every frame.
  std::function<void(float amount)> zoomCallback;
  // At every release outside the interface, in shares of the screen. The time counts from when the finger left its
  // start.
  std::function<void(Vec2 start, Vec2 delta, float seconds)> flickCallback;
  // In every frame with at most one finger on the screen. `holding` is true while it hasn't moved since its press.
  std::function<void(bool holding, float seconds)> touchTimeCallback;
  std::function<void(Vec2 position)> tapCallback;

  bool isTouchCheck = false;  // a flick needs a press that was seen
  float tapInterval = 0.2f;   // a longer press is no tap

 private:
  // A press that a gesture follows.
  struct Press {
    Vec2 position;
    double time = 0;
    bool isFollowed = false;
  };

  void CheckDrag(const Touch& touch);
  void CheckJoyStick(const Touch& touch) const;
  void CheckZoom() const;
  void CheckFlick(const Touch& touch);
  void CheckLongTouch(const Touch& touch);
  void CheckTap(const Touch& touch);

  Press flick;
  Press longTouch;
  Press tap;
};

}  // namespace Qel
