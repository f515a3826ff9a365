#pragma once

#include <memory>

#include "engine/base/Math.h"
#include "engine/object/Event.h"
#include "engine/object/Service.h"

union SDL_Event;

namespace Qel {

class Surface;

// Presents the frames in a window, off-screen or not at all, as Application::presentation says at the start. It creates
// the Gpu's device, keeps Screen up to date, and polls the system's events.
class Display : public Service<Display> {
 public:
  // In FrameStage::Poll; a pass with the usual order sees this frame's events.
  static constexpr int PollOrder = -100;

  Display();
  ~Display() override;

  bool HasWindow() const;
  // Of the monitor that the window is on; 0 without a window, or if it is unknown.
  Vec2Int MonitorSize() const;
  float MonitorDpi() const;
  // From a mouse event's coordinates to Screen's pixels.
  Vec2 WindowToScreen(Vec2 point) const;
  // Makes the graphics context anew, as after the driver has lost it.
  void RenewContext();

  void Open();
  void Poll();
  void Show();

  Event<const SDL_Event&> eventPolled;  // every one, as it came
  Event<> focusGained;                  // the player has come back to the window

 private:
  void OnDestroy() override;
  void Handle(const SDL_Event& event);
  void Reshape(Vec2Int size);
  void SetPaused(bool nowPaused);

  std::unique_ptr<Surface> surface;
  Vec4 insets;  // left, bottom, right, top
  bool paused = false;
};

}  // namespace Qel
