/*
 * Checks how pictures are fetched, cached on disk and put on images, using a local server that
 * offers a folder of test files. Every good picture has its own width, so a width tells which
 * file, and which edition of it, was shown. The server's record of requests shows what was
 * fetched. After a restart the managers have to be added again before a picture can be loaded, and
 * the cached files are what carries over.
 */
#include "engine/crypto/Deflate.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/net/NetworkConfig.h"
#include "online/web/WebTextureCache.h"
#include "online/web/WebUtility.h"
#include "tests/support/EngineTest.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;

// A PNG of 2 x 2 pixels, whose stream of pixels goes on for 65 MB.
std::string SmallFileOfManyPixels() {
  // A PNG opens with an 8-byte signature and a 25-byte header chunk, and closes with an empty
  // chunk of 12 bytes. The large stream goes between these two pieces.
  constexpr size_t HeaderBytes = 33, EndBytes = 12;
  const Bytes whole = Image::Filled({2, 2}, {}).EncodePng();
  const std::string file(AsText(whole)), pixels = "\x78\x9c" + std::string(AsText(Deflate(Bytes(65 << 20))));
  std::string size;
  // PNG writes a chunk's length as four bytes, highest first.
  for (const int shift : {24, 16, 8, 0}) size += static_cast<char>(pixels.size() >> shift);
  return file.substr(0, HeaderBytes) + size + "IDAT" + pixels + "sum." + file.substr(file.size() - EndBytes);
}

class WebPictureTest : public EngineTest {
 protected:
  WebPictureTest() {
    KeepPaceWithTheOutside();
    Serve("a/banner.png", 3);
    Serve("b/banner.png", 5);
    folder.Write("site/web/broken.png", "no picture");
    folder.Write("site/web/bomb.png", SmallFileOfManyPixels());
    AddManagers();
  }

  void Serve(const std::string& path, int width) {
    folder.Write("site/web/" + path, AsText(Image::Filled({width, 2}, {}).EncodePng()));
  }
  void AddManagers() {
    const Ref<SceneObject> managers = SceneObject::Create("Managers");
    managers->Add<NetworkConfig>()->SetWebViewURI("http://" + server.Address() + "/");
    // Both placeholders in the addresses below are expected to lead to this local server.
    managers->Add<WebTextureCache>();
    RunFrames();
  }
  int CachedWidth(const std::string& url, bool forceReload = false) {
    return Await(WebTextureCache::I()->LoadTexture(url, forceReload))->Size().x;
  }

  const std::string first = "${BASE_URL}a/banner.png";
  const std::string second = "{WEBVIEW_URL}b/banner.png";
  HomeServer server{{.content = folder.path / "site", .masterData = {}}};
};

TEST_F(WebPictureTest, EachAddressIsFetchedOnceAndAFailureGivesNothing) {
  const std::string local = "file://" + (folder.path / "site/web/a/banner.png").string();
  const auto sprites = Await(WebUtility::LoadSprites(
      {first, first, "${BASE_URL}none.png", "${BASE_URL}broken.png", "${BASE_URL}bomb.png", local}));
  // Six addresses go in, but the first is given twice, so five entries come out. The local file is
  // a good picture and yet gives nothing, and it does not reach the server: four requests.
  EXPECT_EQ(sprites.size(), 5u);
  for (const auto& [url, sprite] : sprites) EXPECT_EQ(bool(sprite), url == first) << url;
  EXPECT_EQ(server.Seen().size(), 4u);
}

TEST_F(WebPictureTest, ARecycledImageShowsItsLatestPictureInItsOwnColour) {
  const Ref<SpriteImage> image = SceneObject::Create("Row")->Add<SpriteImage>();
  const Color color{1, 0, 0, 0.5f};
  image->SetColor(color);
  WebUtility::LoadSprite(first, *image, false);
  // An empty address hides the image while the first load is still under way. That load's answer
  // must not appear later, over the second picture.
  WebUtility::LoadSprite("", *image, false);
  EXPECT_EQ(image->GetColor().a, 0);
  WebUtility::LoadSprite(second, *image, false);
  RunUntil([&] { return bool(image->GetSprite()); });
  Await(WebUtility::LoadTexture(first, false));  // time for a late answer
  EXPECT_EQ(image->GetSprite()->Size().x, 5);
  EXPECT_EQ(image->GetColor(), color);

  WebUtility::LoadSprite(first, *image, false);
  // The image goes while its load is pending. Awaiting the same address gives the answer time to
  // arrive with no image left to take it.
  Destroy(image->object);
  Await(WebUtility::LoadTexture(first, false));
}

TEST_F(WebPictureTest, BannersOfOneFileNameAreKeptApartForADay) {
  EXPECT_EQ(CachedWidth(first), 3);
  EXPECT_EQ(CachedWidth(second), 5);
  const auto firstFile = WebTextureCache::I()->GetLocalFilePath(first);
  const auto secondFile = WebTextureCache::I()->GetLocalFilePath(second);
  Restart();
  // A day is the limit: at 23 hours the old width 3 still comes from the file, at 24 the picture
  // is fetched again and has the new width 9.
  last_write_time(firstFile, std::chrono::file_clock::now() - 23h);
  last_write_time(secondFile, std::chrono::file_clock::now() - 24h);
  Serve("a/banner.png", 7);
  Serve("b/banner.png", 9);
  AddManagers();
  EXPECT_EQ(CachedWidth(first), 3);
  EXPECT_EQ(CachedWidth(second), 9);
  // The forced load also replaces the cached file's picture, so the plain load after it gives 7
  // and no longer 3.
  EXPECT_EQ(CachedWidth(first, true), 7);
  EXPECT_EQ(CachedWidth(first), 7);
}

}  // namespace
}  // namespace Qel
