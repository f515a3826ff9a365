// Not a test: it films each kit for scripts/kit-pictures, which names the folder in QEL_KIT_PICTURES. QEL_KIT_RATE is
// the number of pictures a second; the own view then stands upright.

#include <cstdlib>

#include "actor/Actor.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/gpu/Gpu.h"
#include "engine/storage/Files.h"
#include "tests/battle/kits/KitFixture.h"

namespace Qel {
namespace {

// Takes some pictures a second and one of each attack, until the move has had its effect, and then two more, or the
// rest of the move at a high rate.
class KitPictures : public KitFixture, public testing::WithParamInterface<KitCase> {
 protected:
  KitPictures()
      : KitFixture([] {
          Application::I()->presentation = Presentation::Offscreen;
          Application::I()->drawsOnRequest = true;
        }) {}

  void BeginFilm(std::string_view view, const KitMove& move, Vec2Int size) {
    Screen::I()->Reshape(size, Rect::MinMax({}, size));
    stem = fmt::format("{}/{}-{}-{}", std::getenv("QEL_KIT_PICTURES"), GetParam().name, view, NameOf(move.kind));
    frame = framesSinceProof = attacksSeen = 0;
  }

 private:
  void OnMoveFrame(const Outcome& outcome) override {
    constexpr int StripRate = 3, FramesAfterProof = FramesPerSecond / 3;
    static const char* const wantedRate = std::getenv("QEL_KIT_RATE");
    static const int rate = wantedRate ? std::atoi(wantedRate) : StripRate;
    const int framesApart = FramesPerSecond / rate;
    if (std::exchange(isRequested, false)) {
      Image image = Gpu::I()->ScreenTarget().ReadPixels();
      for (Color32& pixel : image.pixels) pixel.a = UINT8_MAX;
      ReplaceFile(fmt::format("{}-{}-{:03}.png", stem, framesSinceProof > 0 ? "2after" : "1before", frame),
                  image.EncodePng());
    }
    ++frame;
    if (outcome.isProven) ++framesSinceProof;
    const bool hasAttacked = std::exchange(attacksSeen, outcome.shownAttacks) < outcome.shownAttacks;
    isRequested = outcome.isProven && rate == StripRate ? framesSinceProof == 2 || framesSinceProof == FramesAfterProof
                                                        : hasAttacked || frame % framesApart == 0;
    if (isRequested) Gpu::I()->RequestFrame();
  }

  std::string stem;
  int frame = 0;
  int attacksSeen = 0;
  int framesSinceProof = 0;
  bool isRequested = false;
};

TEST_P(KitPictures, DISABLED_Film) {
  ASSERT_TRUE(std::getenv("QEL_KIT_PICTURES"));
  StartKit(GetParam());
  for (const KitMove& move : GetParam().moves) {
    if (move.kind == KitMove::Kind::Melee && !std::getenv("QEL_KIT_RATE")) continue;  // the strips have no room for it
    BeginFilm("own", move, std::getenv("QEL_KIT_RATE") ? Vec2Int{450, 800} : Vec2Int{480, 320});
    PlayLocally(move);
    AwaitLeftovers();
    // The script cuts the middle out of these.
    BeginFilm("remote", move, {960, 640});
    Local().actor->SetHidden(true);
    ReplayRemotely(move);
    Local().actor->SetHidden(false);
    AwaitLeftovers();
  }
}

INSTANTIATE_TEST_SUITE_P(Gangs, KitPictures, testing::ValuesIn(KitCases().begin(), KitCases().end()),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace Qel
