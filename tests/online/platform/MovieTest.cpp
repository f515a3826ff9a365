/*
 * Runs the opening movie's screen against a local server that serves the film. The fixture sets
 * the web address, then creates the account and the screen; a test loads the texts, awaits Setup
 * and then calls Play, whose task ends with the film or with a skip. Frames of 0.2 s stand for the
 * passing time.
 */
#include "engine/input/InputScript.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/video/VideoPlayer.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/platform/UIOPMovie.h"
#include "shell/settings/AccountManager.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

// The real screen, the real address and the real film, from the local server.
class MovieTest : public HomeTest {
 protected:
  MovieTest() : HomeTest({.content = ContentFolder() / "served"}) {
    NetworkConfig::I()->SetWebViewURI("http://" + server->Address() + "/");
    account = SceneObject::Create("Account")->Add<AccountManager>();
    account->Setup();
    const auto canvas = Instantiate(ParseTemplate(R"({"components": {"Canvas": {}, "CanvasScaler": {}}})"));
    const auto screen = BuiltinAssets::I()->LoadNow<Template>(std::string(UIOPMovie::Path) + ".prefab");
    movie = Instantiate(screen, canvas)->Get<UIOPMovie>();
  }

  // A failed ASSERT leaves only this helper, and the test goes on after it.
  void LoadTexts() {
    ASSERT_TRUE(Await(
        MasterDataHelper::I()->Load({ParamTextCatalog::I()->GetIParam(TextType::TextTutorial)}, {.throws = true})));
  }
  void Do(const std::string& script) { Await(InputScript::Play(script)); }
  bool CanSkip() const { return movie->object->FindDeepChild("Skip")->Get<Button>()->IsInteractable(); }

  Ref<AccountManager> account;
  Ref<UIOPMovie> movie;
};

TEST(MovieSizeTest, FitsTheScreen) {
  EXPECT_EQ(UIOPMovie::PictureSize({1080, 2400}), Vec2Int(1080, 1920));
  // The picture keeps 9:16: a height of 1800 allows a width of 1012.5, cut to 1012.
  EXPECT_EQ(UIOPMovie::PictureSize({1080, 1800}), Vec2Int(1012, 1800));
}

TEST_F(MovieTest, PlaysToItsEnd) {
  LoadTexts();
  ASSERT_TRUE(Await(movie->Setup()));
  const Task<> playing = movie->Play();
  const AssetRef<Texture> texture = movie->object->GetInChildren<RawImage>()->GetTexture();
  const Image first = texture->ReadPixels();
  // 55 frames of 0.2 s make 11 s, with the film still running; 12 more make 13.4 s, by which it
  // must be over.
  RunFrames(55, 0.2);
  EXPECT_FALSE(playing.IsDone());
  EXPECT_FALSE(texture->ReadPixels().pixels == first.pixels);
  RunFrames(12, 0.2);
  EXPECT_TRUE(playing.IsDone());
}

TEST_F(MovieTest, ItIsAsLoudAsThePlayersMusic) {
  const AudioSource& sound = *movie->object->GetInChildren<AudioSource>();
  EXPECT_EQ(sound.volume, account->config.sound.volumeBgm);
  account->config.sound.volumeBgm = 0;
  // The changed volume reaches the sound through this call.
  account->CallConfigChangedAll();
  EXPECT_EQ(sound.volume, 0);
}

TEST_F(MovieTest, TapsKeepTheSkipButtonAndItEndsTheMovie) {
  LoadTexts();
  ASSERT_TRUE(Await(movie->Setup()));
  const Task<> playing = movie->Play();
  EXPECT_FALSE(CanSkip());
  // Each tap starts the button's time anew: it is still there 2 s after the second tap, about 4 s
  // after the first. The 1.6 s that follow are enough to hide it.
  for (int i = 0; i < 2; ++i) {
    Do("tap 0.85,0.8");
    RunFrames(10, 0.2);
    EXPECT_TRUE(CanSkip());
  }
  RunFrames(8, 0.2);
  EXPECT_FALSE(CanSkip());

  Do("tap 0.85,0.95");  // where the button would be
  // A tap on the hidden button may only bring it back, not end the movie.
  RunFrames(2, 0.2);
  EXPECT_FALSE(playing.IsDone());
  Do("tap \"Skip\"");
  RunFrames();
  EXPECT_TRUE(playing.IsDone());
  EXPECT_FALSE(movie->object->GetInChildren<AudioSource>()->IsPlaying());
}

TEST_F(MovieTest, WithoutAnAddressAFilmOrTheScreenNobodyWaits) {
  // The texts aren't loaded yet, so Setup has no address and gives up.
  EXPECT_FALSE(Await(movie->Setup()));
  LoadTexts();
  server->Inject({.on = "content", .action = Fault::Status{404}});
  EXPECT_FALSE(Await(movie->Setup()));
  EXPECT_TRUE(movie->Play().IsDone());

  // The screen is destroyed halfway through its preparation. The task must still end, with false,
  // or whoever awaits it would hang.
  const Task<bool> preparing = movie->Setup();
  RunFrames(2);
  Destroy(movie->object);
  EXPECT_FALSE(Await(preparing));
}

}  // namespace
}  // namespace Qel
