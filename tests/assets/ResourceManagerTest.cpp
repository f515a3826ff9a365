#include "assets/ResourceManager.h"
#include "assets/Resources.h"
#include "engine/ui/graphics/Sprite.h"
#include "tests/assets/ServedTest.h"

namespace Qel {
namespace {

using testing::HasSubstr;

class ResourceManagerTest : public ServedTest {
 protected:
  // The real ones name components of the floors above.
  void EmptyTheBattlesViews() {
    for (const PreloadStep& step : PreloadLists::BattleCommon()) {
      if (step.path.starts_with("UI/Battle/")) AddAsset(step.path + ".prefab", "{}");
    }
  }

  ResourceManagerTest() {
    for (const char* path :
         {"Cars/Car", "Actors/Common/shadow_effect", "Actors/Common/PlayerActionChecker", "Fx/fx_home/glow",
          "Fx/fx_bullet_gacha/spark", "Fx/fx_gang_gacha/smoke", "Fx/fx_drone_00/buzz", "Actors/ch_001_gl/ch_001_gl01",
          "Actors/ch_001_gl/ch_001_gl01_home"}) {
      Write(fmt::format("default/{}.prefab", path), "{}");
    }
    Write("default/Fx/fx_home/glow.txt", "what the template is made of");
    Write("default/Sound/SE/Common/click.txt", "click");
    Publish();
  }

  Ref<Template> LoadCar(bool enableCache) {
    return Await(manager->LoadAsset<Template>(car, "prefab", enableCache)).Get();
  }
  void Release(const Ref<Template>& asset) { manager->ReleaseAsset(AssetRef<Asset>(asset.Get())); }
  bool Has(std::string_view path) { return bool(manager->GetAsset<Asset>(path)); }

  const std::string car = "Cars/Car";
  const Ref<ResourceManager> manager = SceneObject::Create("Manager")->Add<ResourceManager>();
};

TEST_F(ResourceManagerTest, OverlappingLoadsCountAndTheLastReleaseFrees) {
  Ref<Template> loaded;
  {
    const auto first = manager->LoadAsset<Template>(car, "prefab", true);
    loaded = LoadCar(true);
    EXPECT_EQ(Await(first).Get(), loaded.Get());
  }
  Await(manager->GetOrLoadAsset<Template>(car, "prefab"));
  EXPECT_FALSE(Await(manager->LoadAsset<TextAsset>(car, "txt", true)));  // neither of these counts
  Release(loaded);
  EXPECT_TRUE(Has(car));
  Release(loaded);
  EXPECT_FALSE(Has(car));
  EXPECT_FALSE(loaded);
  EXPECT_EQ(OpenBundleCount(), 0);
}

TEST_F(ResourceManagerTest, ALoadWithoutTheCacheOutlastsTheBulkRelease) {
  const Ref<Template> settings = LoadCar(false);
  EXPECT_FALSE(Has(car));
  manager->ReleaseCachedAsset(AssetRef<Asset>(settings.Get()));
  LoadCar(true);
  LoadCar(true);
  Await(manager->LoadAssetForBgm<Template>(car, "prefab", true));
  manager->ReleaseCachedAssets();
  EXPECT_TRUE(settings);
  Release(settings);
  EXPECT_FALSE(settings);
}

TEST_F(ResourceManagerTest, AFailureGivesNothingAndTheNextLoadTriesAgain) {
  server.Inject({.on = "content", .action = Fault::Status{500}});
  EXPECT_FALSE(LoadCar(true));
  EXPECT_THAT(LogText(), HasSubstr("responseCode: 500"));
  EXPECT_TRUE(LoadCar(true));

  Restart();  // no groups now
  const auto early = SceneObject::Create("Manager")->Add<ResourceManager>();
  EXPECT_FALSE(Await(early->LoadAsset<Template>(car, "prefab", true)));
}

TEST_F(ResourceManagerTest, ACancelledRequestCallsNothingButItsAssetArrives) {
  int calls = 0;
  const auto request = [&] {
    return manager->GetOrLoadAsset<Template>(car, "prefab", listener.Get(), [&](auto asset) { calls += bool(asset); });
  };
  request().Cancel();
  RunUntil([&] { return Has(car); });
  EXPECT_EQ(calls, 0);
  request().Ignore();
  EXPECT_EQ(calls, 1);
}

TEST_F(ResourceManagerTest, ADirectoryMakesItsMembersReachableAndOneOfThemCantBeReleased) {
  const auto directory = Await(manager->LoadAssetsInDir("Fx/fx_home/"));
  EXPECT_THAT(directory.paths, testing::ElementsAre("Fx/fx_home/glow"));
  manager->ReleaseAsset(manager->GetAsset<Template>("Fx/fx_home/glow"));
  EXPECT_TRUE(Instantiate(manager->GetAsset<Template>("Fx/fx_home/glow")));
  EXPECT_FALSE(Await(manager->LoadAssetsInDir("Fx/none/")).group);
}

TEST_F(ResourceManagerTest, TheCommonPackHoldsTheFirstListUntilTheBulkRelease) {
  EmptyTheBattlesViews();
  AddAsset("UI/Home/Components/UICamera3D.prefab", "{}");
  const auto home = manager->LoadCommonAssetsForHome();
  EXPECT_TRUE(Await(manager->LoadCommonAssetsForBattle()));
  EXPECT_TRUE(home.Result());
  EXPECT_TRUE(Has("Sound/SE/Common/click") && Has("Fx/fx_home/glow") && Has("Actors/Common/shadow_effect"));
  EXPECT_TRUE(manager->GetPreLoadUIPrefab("UI/Home/Components/UICamera3D"));
  EXPECT_FALSE(Has("Actors/Common/PlayerActionChecker"));

  manager->ReleaseCachedAssets();
  EXPECT_EQ(OpenBundleCount(), 0);
  EXPECT_TRUE(Await(manager->LoadCommonAssetsForBattle()));
  EXPECT_TRUE(Has("Actors/Common/PlayerActionChecker"));
}

TEST_F(ResourceManagerTest, ACommonListThatFailsTakesBackAllAndCanBeTriedAgain) {
  EmptyTheBattlesViews();
  AddAsset("UI/Battle/UIFloatDamage.prefab", "{");
  EXPECT_FALSE(Await(manager->LoadCommonAssetsForBattle()));
  EXPECT_FALSE(Has("Sound/SE/Common/click") || manager->GetPreLoadUIPrefab("UI/Battle/UIFloatTreasureChest"));
  EXPECT_EQ(OpenBundleCount(), 0);
  AddAsset("UI/Battle/UIFloatDamage.prefab", "{}");
  EXPECT_TRUE(Await(manager->LoadCommonAssetsForBattle()));
}

TEST_F(ResourceManagerTest, AGangPackGoesWithItsLastHolderEvenDuringItsLoad) {
  const Game::Character gang;
  const std::string actor = gang.Record()->BattleActorPrefabPath();
  auto loading = manager->LoadGangResourcesForBattle(gang, false);
  manager->ReleaseGangResources(gang);
  EXPECT_TRUE(Await(manager->LoadGangResourcesForBattle(gang, false)));
  EXPECT_TRUE(Has(actor));
  manager->ReleaseGangResources(gang);
  EXPECT_FALSE(Has(actor));

  loading = manager->LoadGangResourcesForBattle(gang, false);
  manager->ReleaseGangResources(gang);
  Await(loading);
  EXPECT_FALSE(Has(actor));
  EXPECT_FALSE(Await(manager->LoadGangResourcesForHome(static_cast<Game::CharacterId>(99))));
}

TEST_F(ResourceManagerTest, GachaAndEnemyPacksGiveBackWhatIsTheirs) {
  manager->LoadResourcesForGachaBullet().Ignore();
  EXPECT_TRUE(Await(manager->LoadResourcesForGachaBullet()));
  EXPECT_TRUE(Has("Fx/fx_bullet_gacha/spark"));

  EXPECT_TRUE(Await(manager->LoadResourcesForGachaGang(1)));
  manager->ReleaseGachaGangResource();
  EXPECT_FALSE(Has("Fx/fx_gang_gacha/smoke"));
  EXPECT_TRUE(Has("Actors/ch_001_gl/ch_001_gl01_home"));

  EXPECT_TRUE(Await(manager->LoadEnemyResources(3, true, {.modelPath = car})));
  EXPECT_TRUE(Await(manager->LoadEnemyResources(4, true, {.modelPath = car})));
  manager->ReleaseEnemyResources(4);
  EXPECT_TRUE(Has(car) && Has("Fx/fx_drone_00/buzz"));
  manager->ReleaseEnemyResources(3);
  EXPECT_FALSE(Has(car) || Has("Fx/fx_drone_00/buzz"));
}

TEST_F(ResourceManagerTest, BuiltInResourcesComeByPathWithoutExtension) {
  EXPECT_TRUE(Await(Resources::LoadAsync<TextAsset>("Build/version")));
  EXPECT_FALSE(Await(Resources::LoadAsync<Template>("Build/version")));
  EXPECT_FALSE(Await(Resources::LoadAsync<Template>("Build/none")));
}

TEST_F(ResourceManagerTest, APictureCanBeAskedForAsASprite) {
  Write("default/UI/Badge.png", AsText(Image::Filled({4, 2}, {}).EncodePng()));
  Publish();
  const AssetRef<Sprite> sprite = Await(manager->LoadAsset<Sprite>("UI/Badge", "png", true));
  ASSERT_TRUE(sprite);
  EXPECT_EQ(sprite->Size(), Vec2(4, 2));
  EXPECT_EQ(Await(manager->GetOrLoadAsset<Sprite>("UI/Badge", "png")), sprite);
  EXPECT_EQ(manager->GetAsset<Sprite>("UI/Badge"), sprite);
  EXPECT_TRUE(manager->GetAsset<Texture>("UI/Badge"));
  manager->ReleaseAsset(sprite);
  EXPECT_FALSE(Has("UI/Badge"));
}

}  // namespace
}  // namespace Qel
