#include "assets/groups/WebRequestUtility.h"
#include "engine/app/Application.h"
#include "engine/crypto/Digest.h"
#include "engine/net/Url.h"
#include "engine/storage/Files.h"
#include "engine/task/Combine.h"
#include "tests/assets/ServedTest.h"
#include "tests/support/FullDisk.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

class LoadingTest : public ServedTest {
 protected:
  LoadingTest() {
    Write("default/Text/a.txt", "first");
    Write("default/Secret/b.txt", "the hidden words");
    Write("default/Parts/Wheel.prefab", R"({"children": [{"name": "Rim"}]})");
    Write("default/Cars/Car.prefab", R"({"children": [{"template": "@Parts/Wheel.prefab"}]})");
    Write("default/Vans/Van.prefab", R"({"children": [{"folder": "@Parts/"}, {"template": "@Kit/Sign.prefab"}]})");
    Write("stage/Town/Stage01.scene", R"({"children": [{"template": "@Props/Bench.prefab"}]})");
    Write("stage/Props/Bench.prefab", "{}");
    Publish();
  }

  void FetchCatalog() {
    Load("none.txt");
    TakeRequestCount();
  }
  // The server takes its first request, and says nothing.
  Task<AssetRef<TextAsset>> StartStalledLoad(const std::string& path) {
    server.Inject({.on = "content", .action = Fault::Stream{.staysOpen = true}});
    const auto loading = StartLoad(path);
    RunUntil([&] { return TakeRequestCount() > 0; });
    RunFrames(1);
    return loading;
  }
  void OutwaitSilence() { RunFrames(1, WebRequestUtility::SilenceSeconds); }
  static void FlipABit(const std::filesystem::path& file) {
    Bytes bytes = *ReadFile(file);
    bytes.back() ^= 1;
    ReplaceFile(file, bytes);
  }
};

TEST_F(LoadingTest, ATemplateComesWithWhatItNeedsFromOtherBundlesAndTheProgram) {
  AddAsset("Kit/Sign.prefab", "{}");
  const Ref<SceneObject> van = Instantiate(Load<Template>("Vans/Van.prefab"));
  EXPECT_TRUE(van->FindChild("Wheel/Rim"));
  EXPECT_TRUE(van->FindChild("Sign"));
  EXPECT_EQ(TakeRequestCount(), 4u);  // hash, catalogue, two bundles
}

TEST_F(LoadingTest, OverlappingLoadsShareEveryDownloadAndTheObject) {
  const auto first = StartLoad("Text/a.txt");
  const auto second = StartLoad("Text/a.txt");
  EXPECT_EQ(Await(first), Await(second));
  EXPECT_EQ(TakeRequestCount(), 3u);
}

TEST_F(LoadingTest, TheLastUnloadFreesTheAssetAndClosesTheBundlesThatNoOtherNeeds) {
  const Ref<Asset> car = Load<Template>("Cars/Car.prefab").Get();
  Load<Template>("Cars/Car.prefab");
  const Ref<Asset> wheel = Load<Template>("Parts/Wheel.prefab").Get();
  DefaultAssets::UnloadAsset(AssetRef<Asset>(car.Get()));
  EXPECT_TRUE(car);
  EXPECT_EQ(OpenBundleCount(), 2);
  DefaultAssets::UnloadAsset(AssetRef<Asset>(car.Get()));
  EXPECT_FALSE(car);
  EXPECT_EQ(OpenBundleCount(), 1);
  DefaultAssets::UnloadAsset(AssetRef<Asset>(wheel.Get()));
  EXPECT_EQ(OpenBundleCount(), 0);
}

TEST_F(LoadingTest, WhatIsMissingOrOfAnotherTypeIsEmptyAndHoldsNothing) {
  EXPECT_FALSE(Load("Text/A.txt"));
  EXPECT_FALSE(Load("../Text/a.txt"));
  EXPECT_FALSE(Load<Template>("Text/a.txt"));
  EXPECT_EQ(OpenBundleCount(), 0);
  EXPECT_THROW(Assets::LoadAssetAsync("Default", "x").Ignore(), std::out_of_range);
}

TEST_F(LoadingTest, AnEncryptedBundleIsPlainOnlyInMemory) {
  EXPECT_EQ(Load("Secret/b.txt")->Text(), "the hidden words");
  EXPECT_THAT(AsText(*ReadFile(CachedBundles().at(0))), testing::Not(HasSubstr("hidden")));
}

TEST_F(LoadingTest, TheNextStartTransfersOnlyTheHash) {
  Load("Text/a.txt");
  TakeRequestCount();
  Restart();
  Connect();
  EXPECT_EQ(Load("Text/a.txt")->Text(), "first");
  EXPECT_EQ(TakeRequestCount(), 1u);
}

TEST_F(LoadingTest, WhatIsDamagedInTheCacheIsFetchedAgain) {
  Load("Text/a.txt");
  const auto bundle = CachedBundles().at(0);
  Restart();
  FlipABit(bundle);
  FlipABit(CacheFolder() / CatalogFileName);
  Connect();
  EXPECT_EQ(Load("Text/a.txt")->Text(), "first");
  EXPECT_EQ(ReadFile(bundle), ReadFile(ServedFile("text_")));
}

TEST_F(LoadingTest, AChangedCatalogueGivesNewObjectsWhileOldOnesStayInUse) {
  const auto oldText = Load("Text/a.txt");
  const auto oldCar = Load<Template>("Cars/Car.prefab");
  const auto secret = Load("Secret/b.txt");
  Write("default/Text/a.txt", "second");
  Write("default/Parts/Wheel.prefab", R"({"children": [{"name": "Spoke"}]})");
  Publish();
  EXPECT_EQ(Load("Text/a.txt"), oldText);

  Assets::SetDirty();
  EXPECT_EQ(Load("Text/a.txt")->Text(), "second");
  EXPECT_TRUE(Load<Template>("Cars/Car.prefab")->Root().FindChild("Wheel/Spoke"));
  EXPECT_THAT(LogText(), HasSubstr("Internal instances are updated. (2 removed)"));
  EXPECT_EQ(oldText->Text(), "first");
  EXPECT_TRUE(oldCar->Root().FindChild("Wheel/Rim"));
  EXPECT_THAT(CachedBundles(), SizeIs(4));

  // The first user's unload must not take it from the second.
  const Ref<Asset> shared = Load("Secret/b.txt").Get();
  EXPECT_EQ(shared.Get(), secret.Get());
  DefaultAssets::UnloadAsset(secret);
  DefaultAssets::UnloadAsset(secret);
  EXPECT_THAT(LogText(), testing::Not(HasSubstr("no load holds it")));
  DefaultAssets::UnloadAsset(secret);
  EXPECT_THAT(LogText(), HasSubstr("no load holds it"));
}

TEST_F(LoadingTest, ABundleThatLeavesTheCatalogueLeavesTheCache) {
  Load("Text/a.txt");
  std::filesystem::remove_all(packing.content / "served/default/Text");
  Publish();
  Assets::SetDirty();
  EXPECT_FALSE(Load("Text/a.txt"));
  EXPECT_THAT(CachedBundles(), ElementsAre());
}

TEST_F(LoadingTest, ALoadWhoseBundleIsReplacedUnderItTakesTheNewOne) {
  FetchCatalog();
  const auto loading = StartStalledLoad("Text/a.txt");
  Write("default/Text/a.txt", "second");
  Publish();
  Assets::SetDirty();
  FetchCatalog();
  OutwaitSilence();
  EXPECT_EQ(Await(loading)->Text(), "second");
  EXPECT_THAT(LogText(), HasSubstr("AssetBundleCache is disposed."));
  EXPECT_THAT(CachedBundles(), SizeIs(1));
}

TEST_F(LoadingTest, ALoadFindsTheNewBundleThoughNobodyHasToldOfTheNewCatalogue) {
  FetchCatalog();
  Write("default/Text/a.txt", "second");
  Publish();
  EXPECT_EQ(Load("Text/a.txt")->Text(), "second");
}

TEST_F(LoadingTest, ACutDownloadIsTriedFourTimes) {
  const Fault::Stream cut{"HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\nQBN1"};
  FetchCatalog();
  server.Inject({.on = "content", .times = 3, .action = cut});
  EXPECT_EQ(Load("Text/a.txt")->Text(), "first");
  EXPECT_EQ(TakeRequestCount(), 4u);

  server.Inject({.on = "content", .times = 4, .action = cut});
  EXPECT_THAT(FailureOf("Secret/b.txt"), testing::StartsWith("Request aborted (uri: http://"));
  EXPECT_EQ(TakeRequestCount(), 4u);
  EXPECT_TRUE(Load("Secret/b.txt"));
}

TEST_F(LoadingTest, AServerThatFallsSilentCountsAsACut) {
  const auto withoutCatalog = StartStalledLoad("Text/a.txt");
  OutwaitSilence();
  EXPECT_THROW(Await(withoutCatalog), WebRequestException);

  FetchCatalog();
  const auto withoutBundle = StartStalledLoad("Text/a.txt");
  OutwaitSilence();
  EXPECT_EQ(Await(withoutBundle)->Text(), "first");
}

TEST_F(LoadingTest, AnHttpErrorIsNotTriedAgainAndMakesTheCatalogueSuspect) {
  FetchCatalog();
  server.Inject({.on = "content", .action = Fault::Status{404}});
  EXPECT_THAT(FailureOf("Text/a.txt"), HasSubstr("isHttpError: True, responseCode: 404)"));
  EXPECT_EQ(TakeRequestCount(), 1u);
  EXPECT_TRUE(Load("Text/a.txt"));
  EXPECT_EQ(TakeRequestCount(), 2u);
}

TEST_F(LoadingTest, ADamagedBundleIsNeverCached) {
  Load("Secret/b.txt");
  const auto good = CachedBundles();
  FlipABit(ServedFile("text_"));
  EXPECT_THAT(FailureOf("Text/a.txt"), HasSubstr("the bundle is damaged"));
  std::filesystem::resize_file(ServedFile("text_"), 20);
  EXPECT_THAT(FailureOf("Text/a.txt"), HasSubstr("the bundle is damaged"));
  EXPECT_EQ(CachedBundles(), good);
  Publish();
  EXPECT_TRUE(Load("Text/a.txt"));
}

TEST_F(LoadingTest, ABadCatalogueFailsTheLoadAndLeavesTheCache) {
  Load("Text/a.txt");
  const auto serve = [&](const AssetCatalog& catalog) {
    const Bytes file = catalog.ToFile(AsBytes(packing.catalogKey));
    ReplaceFile(ServedFile(CatalogFileName), file);
    ReplaceFile(ServedFile(CatalogHashFileName), AsBytes(Sha256Hex(file) + "\r\n"));
  };
  Assets::SetDirty();
  ReplaceFile(ServedFile(CatalogHashFileName), AsBytes("abc"));
  EXPECT_THAT(FailureOf("Text/a.txt"), HasSubstr("catalog hash are different. (abc/="));
  serve({.entries = {{.name = "../../escape"}}});
  EXPECT_THAT(FailureOf("Text/a.txt"), HasSubstr("outside its folder"));

  Publish();
  TakeRequestCount();
  EXPECT_TRUE(Load("Text/a.txt"));
  EXPECT_EQ(TakeRequestCount(), 1u);
}

TEST_F(LoadingTest, ACycleCostsOneReferenceAndNoWait) {
  Write("default/Hen/Hen.prefab", R"({"children": [{"template": "@Egg/Egg.prefab"}]})");
  Write("default/Egg/Egg.prefab", R"({"children": [{"template": "@Hen/Hen.prefab"}]})");
  Publish();
  const auto hen = Load<Template>("Hen/Hen.prefab");
  EXPECT_TRUE(hen->Root().FindChild("Egg"));
  EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr("it needs itself")));
  DefaultAssets::UnloadAsset(hen);
  EXPECT_EQ(OpenBundleCount(), 0);
}

TEST_F(LoadingTest, AFullDiskFailsTheLoadUntilThereIsRoom) {
  Load("Secret/b.txt");
  const auto good = CachedBundles();
  {
    const FullDisk full;
    EXPECT_THAT(FailureOf("Text/a.txt"), HasSubstr("can't write"));
    Application::I()->isServer = true;
    EXPECT_TRUE(Load<Template>("Cars/Car.prefab"));
    Application::I()->isServer = false;
  }
  EXPECT_EQ(CachedBundles(), good);
  EXPECT_TRUE(Load("Text/a.txt"));
}

TEST_F(LoadingTest, AFolderOnTheDiskServesAsAServer) {
  Assets::UseServer(Url::OfFile(packing.output).Text(), packing.catalogKey);
  EXPECT_EQ(Load("Secret/b.txt")->Text(), "the hidden words");
  EXPECT_EQ(TakeRequestCount(), 0u);
}

TEST_F(LoadingTest, ReplacingTheGroupsEndsTheirLoadsAtWhateverStep) {
  // From a folder each step takes exactly one frame, so every run meets every step.
  const auto replace = [&] { Assets::UseServer(Url::OfFile(packing.output).Text(), packing.catalogKey); };
  for (int frames = 0, ended = 0; ended < 2; ++frames) {
    replace();
    CachedBundles();  // what the last round has begun to write
    std::filesystem::remove_all(CacheFolder().parent_path());
    const auto loading = Try(StartLoad<Template>("Cars/Car.prefab"));
    const auto predownloading = Try(Assets::PredownloadAssets());
    RunFrames(frames);
    ended = loading.IsDone() + predownloading.IsDone();
    replace();
    ASSERT_TRUE(loading.IsDone() && predownloading.IsDone()) << frames;
  }
}

TEST_F(LoadingTest, ASceneLoadsByNameAndHoldsItsBundlesUntilItGoes) {
  std::shared_ptr<const AssetProgress> progress;
  const auto loading = StageAssets::LoadSceneAsync("Stage01", SceneMode::Single, [&](auto made) { progress = made; });
  EXPECT_EQ(progress->Type(), ProgressType::Preparing);
  EXPECT_EQ(progress->TotalBytes(), -1);
  const Ref<Scene> scene = Await(loading);
  EXPECT_EQ(scene->Roots().at(0)->name, "Bench");
  EXPECT_EQ(progress->Type(), ProgressType::Loading);
  EXPECT_GT(progress->TotalBytes(), 0);
  EXPECT_EQ(progress->DownloadedBytes(), progress->TotalBytes());

  Write("stage/New/Other.scene", "{}");
  Publish();
  Assets::SetDirty();
  EXPECT_EQ(OpenBundleCount(), 2);
  EXPECT_EQ(Await(StageAssets::LoadSceneAsync("Empty", SceneMode::Single))->name, "Empty");  // a built-in one
  EXPECT_EQ(OpenBundleCount(), 0);
  EXPECT_THROW(Await(StageAssets::LoadSceneAsync("Nowhere", SceneMode::Single)), AssetError);
}

}  // namespace
}  // namespace Qel
