#include <SDL.h>
#include <fmt/format.h>

#include "engine/display/Surface.h"
#include "engine/gpu/Device.h"

namespace Qel {
namespace {

constexpr int MinimumSide = 160;

// It is never shut down: that unloads the driver, and all that the driver holds would then look like a leak.
void StartVideo() {
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");        // the application installs its own handlers
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that brings the window to the front counts, too
  const std::string_view driver = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 ? SDL_GetCurrentVideoDriver() : "";
  // Without a display, SDL falls back to drivers that show nothing. Treat that as an error.
  if (driver.empty() || driver == "offscreen" || driver == "dummy") {
    throw GpuError("there is no display to open a window on: run with --headless (and --capture FOLDER for pictures)");
  }
}

SDL_Rect Centered(Vec2Int size) { return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y}; }

// In the middle of what panels leave of the monitor. Where that has no room for `size`, the window is smaller.
SDL_Rect FitToMonitor(Vec2Int size) {
  constexpr int TitleBar = 72;  // the tallest ones; the real height is known only once the window is open
  SDL_Rect monitor, usable;
  if (SDL_GetDisplayBounds(0, &monitor) != 0 || SDL_GetDisplayUsableBounds(0, &usable) != 0) return Centered(size);
  // A panel between two monitors can seem to cover the first one.
  if (usable.w < monitor.w * 3 / 4 || usable.h < monitor.h * 3 / 4) usable = monitor;
  const Vec2Int room(usable.w, usable.h - TitleBar);
  size = ShrinkToFit(size, room);
  return {usable.x + (room.x - size.x) / 2, usable.y + (room.y - size.y) / 2, size.x, size.y};
}

class WindowSurface final : public Surface {
 public:
  WindowSurface(const std::string& title, Vec2Int size, bool fitsMonitor) {
    StartVideo();
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    for (const SDL_GLattr channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE}) {
      SDL_GL_SetAttribute(channel, 8);
    }
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // the window only receives finished pictures
    const SDL_Rect place = fitsMonitor ? FitToMonitor(size) : Centered(size);
    window = SDL_CreateWindow(title.c_str(), place.x, place.y, place.w, place.h,
                              SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window) throw GpuError(fmt::format("no window can be opened ({}): try --headless", SDL_GetError()));
    SDL_SetWindowMinimumSize(window, MinimumSide, MinimumSide);
  }

  ~WindowSurface() override {
    if (context) SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
  }

  void MakeContext() override {
    if (context) SDL_GL_DeleteContext(std::exchange(context, nullptr));
    // Not every driver can report a lost context.
    for (const int notice : {SDL_GL_CONTEXT_RESET_LOSE_CONTEXT, SDL_GL_CONTEXT_RESET_NO_NOTIFICATION}) {
      SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, notice);
      if (!context) context = SDL_GL_CreateContext(window);
    }
    if (!context) throw GpuError(fmt::format("the window gets no OpenGL ES 3 ({}): try --headless", SDL_GetError()));
    SDL_GL_SetSwapInterval(0);  // the main loop limits the frame rate
  }

  bool IsWindow() const override { return true; }

  Vec2Int PixelSize() const override {
    Vec2Int size;
    SDL_GL_GetDrawableSize(window, &size.x, &size.y);
    return size;
  }

  Vec2Int WindowSize() const override {
    Vec2Int size;
    SDL_GetWindowSize(window, &size.x, &size.y);
    return size;
  }

  void Swap() override { SDL_GL_SwapWindow(window); }

  Vec2Int MonitorSize() const override {
    SDL_DisplayMode mode{};
    SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode);
    return {mode.w, mode.h};
  }

  float MonitorDpi() const override {
    float dpi = 0;
    SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &dpi, nullptr, nullptr);
    return dpi;
  }

 private:
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
};

}  // namespace

Vec2Int ShrinkToFit(Vec2Int size, Vec2Int room) {
  const Vec2 share = Vec2(room) / Vec2(size);
  return Vec2(size) * std::min({share.x, share.y, 1.0f});
}

std::unique_ptr<Surface> Surface::OpenWindow(const std::string& title, Vec2Int size, bool fitsMonitor) {
  return std::make_unique<WindowSurface>(title, size, fitsMonitor);
}

}  // namespace Qel
