/*
 * Plays an Fx that has a sound but no effect path, and expects no object while the sound still
 * starts.
 */
#include "render/fx/Fx.h"
#include "tests/audio/SoundManagerFixture.h"

namespace Qel {
namespace {

using FxSoundTest = SoundManagerTest;

TEST_F(FxSoundTest, AnEffectWithoutATemplateStillPlaysItsSound) {
  Game::Fx fx;
  fx.sePath = "plain";
  EXPECT_FALSE(fx.Play(Vec3(1, 0, 0), {}));
  EXPECT_TRUE(sound->IsPlayingSe("plain"));
}

}  // namespace
}  // namespace Qel
