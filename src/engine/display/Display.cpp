/*
 * Ties the window or off-screen surface to the graphics device, the screen's shape and the
 * program's events. The startup pass opens the surface, makes its context and only then hands a
 * device to the Gpu. After that, each frame polls events first and shows the drawn picture late. A
 * lost context is replaced on the same surface, by the same steps as at the start.
 */
#include "engine/display/Display.h"

#include <cstdio>

#include <SDL.h>

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/app/Screen.h"
#include "engine/base/Log.h"
#include "engine/display/DriverCache.h"
#include "engine/display/Surface.h"
#include "engine/frame/Frame.h"
#include "engine/gpu/GlDevice.h"
#include "engine/gpu/Gpu.h"

namespace Qel {
namespace {

Option screenOption("screen", "WxH", "the size of the screen, such as 540x1170");
Option insetsOption("insets", "T,B[,L,R]", "the pixels that a notch and corners cover at each edge, such as 66,48");

// Exactly two conversions must succeed. The extra %c catches trailing text: "540x1170px" converts
// three and is refused. Five digits at most keep the numbers within an int.
Vec2Int WantedSize() {
  if (!screenOption) return Screen::I()->Size();
  Vec2Int size;
  char more = 0;
  const bool fits = std::sscanf(screenOption.Text().c_str(), "%5dx%5d%c", &size.x, &size.y, &more) == 2;
  if (!fits || size != glm::clamp(size, 1, Image::MaxSide)) throw UsageError("--screen takes a size such as 540x1170");
  return size;
}

Vec4 WantedInsets() {
  if (!insetsOption) return {};
  int top = 0, bottom = 0, left = 0, right = 0;
  char more = 0;
  const int count = std::sscanf(insetsOption.Text().c_str(), "%5d,%5d,%5d,%5d%c", &top, &bottom, &left, &right, &more);
  if ((count != 2 && count != 4) || std::min({top, bottom, left, right}) < 0) {
    throw UsageError("--insets takes top,bottom or top,bottom,left,right, such as 66,48");
  }
  // The option names the top first, but the vector starts at the left: "66,48" becomes {0, 48, 0,
  // 66}.
  return {left, bottom, right, top};
}

// Quits the program if `work` fails: it is useless without a picture.
void QuitOnFailure(const std::function<void()>& work) {
  try {
    work();
  } catch (const std::exception& error) {
    Log::Error("{}", error.what());
    Application::I()->Quit(1);
  }
}

void OpenIfWanted() {
  if (Application::I()->presentation == Presentation::None || Application::I()->IsQuitting()) return;
  QuitOnFailure([] { Display::I()->Open(); });
}

// Runs before the other passes, which may ask for the screen's size.
const FramePass opening(FrameStage::Startup, "Display", &OpenIfWanted, -100);
const FramePass polling(FrameStage::Poll, "Display", PassOf(&Display::Poll), Display::PollOrder);
const FramePass showing(FrameStage::Draw, "Display", PassOf(&Display::Show), DrawOrder::Show);

}  // namespace

// Defined here because Surface is only declared in the header, and unique_ptr needs the whole type
// to delete it.
Display::Display() = default;
Display::~Display() = default;

void Display::Open() {
  const Application& application = *Application::I();
  const Vec2Int size = WantedSize();
  // Must precede the call of Reshape below, which subtracts the insets.
  insets = WantedInsets();
  ReserveDriverCache();
  surface = application.presentation == Presentation::Window
                ? Surface::OpenWindow(application.title, size, /*fitsMonitor=*/!screenOption)
                : Surface::OpenOffscreen();
  RenewContext();
  // A window may get another size than it asked for, so its real pixels count. Off-screen, the
  // wanted size is used as it is.
  Reshape(HasWindow() ? surface->PixelSize() : size);
}

void Display::OnDestroy() {
  // The device goes before the surface whose context it uses. IfCreated avoids making a Gpu just
  // to shut it down.
  if (const Ref<Gpu> gpu = Gpu::IfCreated(); gpu && surface) gpu->SetDevice(nullptr);
  surface.reset();
}

bool Display::HasWindow() const { return surface && surface->IsWindow(); }

Vec2Int Display::MonitorSize() const { return surface ? surface->MonitorSize() : Vec2Int(); }

float Display::MonitorDpi() const { return surface ? surface->MonitorDpi() : 0; }

Vec2 Display::WindowToScreen(Vec2 point) const {
  const Vec2 screen = Screen::I()->Size();
  // Mouse coordinates may be coarser than pixels, and their y runs downwards. With a 270x585
  // window on a 540x1170 screen, (100, 50) becomes pixel (200, 100), then (200, 1070).
  const Vec2 pixel = HasWindow() ? point * screen / Vec2(surface->WindowSize()) : point;
  return {pixel.x, screen.y - pixel.y};
}

void Display::RenewContext() {
  if (!surface) return;
  Gpu::I()->SetDevice(nullptr);
  surface->MakeContext();
  Gpu::I()->SetDevice(MakeGlDevice());
}

void Display::Poll() {
  // Loss is noticed from the device or from an event, but the context is renewed once, after the
  // queue is empty.
  bool isLost = surface && Gpu::IsReady() && Gpu::CurrentDevice()->IsLost();
  for (SDL_Event event; HasWindow() && SDL_PollEvent(&event);) {
    isLost = isLost || event.type == SDL_RENDER_DEVICE_RESET;
    Handle(event);
    eventPolled(event);
  }
  if (isLost) {
    Log::Warning("the graphics context was lost, and is made again");
    QuitOnFailure([this] { RenewContext(); });
  }
}

void Display::Handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_QUIT: return Application::I()->Quit();
    case SDL_APP_LOWMEMORY: return Application::I()->lowMemory();
    case SDL_APP_WILLENTERBACKGROUND: return SetPaused(true);
    case SDL_APP_DIDENTERFOREGROUND: return SetPaused(false);
    case SDL_WINDOWEVENT: break;
    default: return;
  }
  switch (event.window.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: return Reshape(surface->PixelSize());
    case SDL_WINDOWEVENT_MINIMIZED: return SetPaused(true);
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED: return SetPaused(false);
    case SDL_WINDOWEVENT_FOCUS_GAINED: return focusGained();
  }
}

void Display::Reshape(Vec2Int size) {
  // For 540x1170 with insets 66,48 the free area runs from (0, 48) to (540, 1104). The clamping
  // keeps insets larger than the screen from turning the rectangle inside out.
  const Vec2 min = glm::min(Vec2(insets.x, insets.y), Vec2(size));
  const Vec2 max = glm::max(Vec2(size) - Vec2(insets.z, insets.w), min);
  Screen::I()->Reshape(size, Rect::MinMax(min, max));
}

void Display::SetPaused(bool nowPaused) {
  // Minimizing and going to the background can both report a pause, so listeners hear only of real
  // changes.
  if (std::exchange(paused, nowPaused) != nowPaused) Application::I()->pausedChanged(paused);
}

void Display::Show() {
  Device* device = Gpu::CurrentDevice();
  if (!device) return;
  if (HasWindow() && !paused) {
    device->CopyToWindow(Gpu::I()->ScreenTarget().OnDevice(*device));
    surface->Swap();
  }
  // The frame is ended on the device even if nothing was copied to a window.
  device->EndFrame();
}

}  // namespace Qel
