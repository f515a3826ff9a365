/*
 * Packs the game's content if needed, points the asset system at the packed folder through a file
 * URL, and loads every asset that the catalogs of two groups name. The names come from the packed
 * catalogs, so new content is covered without a change here.
 */
#include "assets/Assets.h"
#include "engine/bundle/AssetCatalog.h"
#include "engine/net/Url.h"
#include "engine/storage/Files.h"
#include "tests/game/GameTest.h"

namespace Qel {
namespace {

using ServedContentTest = EngineTest;

// The fixture fails on any error in the log, which is where a wrong field or component shows.
TEST_F(ServedContentTest, AllOfTheGamesContentPacksAndLoadsWithoutAMistake) {
  const PackOptions& options = GameContent();
  EXPECT_THAT(PackIfChanged(options).problems, testing::IsEmpty());
  Assets::UseServer(Url::OfFile(options.output).Text(), options.catalogKey);

  for (const std::string_view group : {DefaultAssets::AssetProviderName, StageAssets::AssetProviderName}) {
    const Bytes file = ReadFile(options.output / Assets::PlatformName / group / CatalogFileName).value();
    for (const AssetCatalogEntry& entry : AssetCatalog::FromFile(file, AsBytes(options.catalogKey)).entries) {
      for (const std::string& name : entry.assets) {
        const AssetRef<Asset> asset = Await(Assets::LoadAssetAsync(group, std::string(AssetKey(name))));
        EXPECT_TRUE(asset) << name;
        // Each asset is given back before the next one is loaded, so the whole content is never
        // held at once.
        Assets::UnloadAsset(group, asset);
      }
    }
  }
}

}  // namespace
}  // namespace Qel
