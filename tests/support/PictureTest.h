#pragma once

#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/gpu/Gpu.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// The fixture of tests that look at real pixels, drawn off-screen. Their library links engine_display.
class PictureTest : public EngineTest {
 protected:
  explicit PictureTest(Vec2Int screenSize = {64, 64})
      : EngineTest([screenSize] {
          Application::I()->presentation = Presentation::Offscreen;
          Screen::I()->Reshape(screenSize, Rect::MinMax({}, screenSize));
        }) {}

  // Runs a frame, and gives what it drew.
  Image NextPicture() {
    RunFrames();
    return Gpu::I()->ScreenTarget().ReadPixels();
  }
};

inline void PrintTo(const Color32& color, std::ostream* out) {
  *out << fmt::format("#{:02x}{:02x}{:02x}{:02x}", color.r, color.g, color.b, color.a);
}

// `EXPECT_THAT(picture.At(3, 4), LooksLike(0xff8000))`: drivers round a little differently.
MATCHER_P(LooksLike, rgb, fmt::format("looks like #{:06x}", rgb)) {
  constexpr int Tolerance = 4;
  const Color32 wanted = Color32::From(Color::Hex(rgb));
  return std::max({std::abs(arg.r - wanted.r), std::abs(arg.g - wanted.g), std::abs(arg.b - wanted.b)}) <= Tolerance;
}

}  // namespace Qel
