// Not a test: it films each kit for scripts/kit-pictures, which names the folder in QEL_KIT_PICTURES.

#include <cstdlib>

#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/gpu/Gpu.h"
#include "engine/storage/Files.h"
#include "tests/battle/kits/KitFixture.h"

namespace Qel {
namespace {

// Takes five pictures a second, from the first key of a move until a moment after it has had its effect.
class KitPictures : public KitFixture, public testing::WithParamInterface<KitCase> {
 protected:
  KitPictures()
      : KitFixture([] {
          constexpr Vec2Int Size{480, 320};
          Application::I()->presentation = Presentation::Offscreen;
          Application::I()->drawsOnRequest = true;
          Screen::I()->Reshape(Size, Rect::MinMax({}, Size));
        }) {}

  void BeginFilm(std::string_view view, const KitMove& move) {
    stem = fmt::format("{}/{}-{}-{}", std::getenv("QEL_KIT_PICTURES"), GetParam().name, view, NameOf(move.kind));
    frame = framesSinceProof = 0;
  }

 private:
  void OnMoveFrame(const Outcome& outcome) override {
    constexpr int FramesApart = FramesPerSecond / 5, FramesAfterProof = FramesPerSecond / 2;
    if (std::exchange(isRequested, false)) {
      Image image = Gpu::I()->ScreenTarget().ReadPixels();
      for (Color32& pixel : image.pixels) pixel.a = UINT8_MAX;
      ReplaceFile(fmt::format("{}-{}-{:03}.png", stem, framesSinceProof > 0 ? "2after" : "1before", frame),
                  image.EncodePng());
    }
    ++frame;
    if (outcome.isProven) ++framesSinceProof;
    isRequested = outcome.isProven ? framesSinceProof % FramesApart == 1 && framesSinceProof < FramesAfterProof
                                   : frame % FramesApart == 0;
    if (isRequested) Gpu::I()->RequestFrame();
  }

  std::string stem;
  int frame = 0;
  int framesSinceProof = 0;
  bool isRequested = false;
};

TEST_P(KitPictures, DISABLED_Film) {
  ASSERT_TRUE(std::getenv("QEL_KIT_PICTURES"));
  StartKit(GetParam());
  for (const KitMove& move : GetParam().moves) {
    BeginFilm("own", move);
    PlayLocally(move);
    AwaitLeftovers();
    BeginFilm("remote", move);
    ReplayRemotely(move);
    AwaitLeftovers();
  }
}

INSTANTIATE_TEST_SUITE_P(Gangs, KitPictures, testing::ValuesIn(KitCases().begin(), KitCases().end()),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace Qel
