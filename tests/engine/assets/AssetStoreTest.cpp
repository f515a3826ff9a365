/*
 * Checks how assets are loaded, shared, released and found by name, and what happens to broken
 * ones. Each test runs twice, once loading at once and once over frames, and must give the same
 * result both ways. Files are added by the tests themselves, and Tuning serves as an asset that
 * can refer to others.
 */
#include "engine/assets/BuiltinAssets.h"
#include "engine/assets/Settings.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

struct Tuning : Asset {
  void Fields(FieldVisitor& f) {
    f("speed", speed);
    f("others", others);
  }
  int speed = 1;
  std::vector<AssetRef<Asset>> others;
};

const RegisteredSettings<Tuning> registered;
// The last argument makes a placeholder with default values, so a broken .tuning file doesn't fail
// to load as a broken .asset file does.
const AssetReader forgivingReader(".tuning", &DecodeRecordAsset<Tuning>, [] { return MakeAsset<Tuning>(); });

// The parameter says whether to load at once, or over frames.
class AssetStoreTest : public EngineTest, public testing::WithParamInterface<bool> {
 protected:
  AssetRef<Tuning> Load(const std::string& path) {
    return GetParam() ? BuiltinAssets::I()->LoadNow<Tuning>(path) : Await(BuiltinAssets::I()->Load<Tuning>(path));
  }
};

TEST_P(AssetStoreTest, AnAssetIsSharedAndLivesAsLongAsItIsHeld) {
  AddAsset("Note.txt", "note");
  AddAsset("Car.asset", R"({"class": "Tuning", "speed": 5, "others": ["@Note.txt"]})");
  // Started before the car and awaited after it, so the note is asked for twice while it may still
  // be loading. Both requests must end in the same asset.
  const Task<AssetRef<Asset>> meanwhile = BuiltinAssets::I()->Load("Note.txt");
  AssetRef<Tuning> car = Load("Car.asset");
  EXPECT_EQ(car->speed, 5);
  EXPECT_EQ(car->others.at(0), Await(meanwhile));
  EXPECT_EQ(Load("Car.asset"), car);
  // This was the last reference; the store itself doesn't keep the asset alive.
  car = nullptr;
  EXPECT_FALSE(BuiltinAssets::I()->Loaded("Car.asset"));
}

TEST_P(AssetStoreTest, ABadAssetFailsWithItsPathAndReason) {
  AddAsset("Note.txt", "note");
  AddAsset("Cut.asset", R"({"class": "Tun)");
  AddAsset("Alien.asset", R"({"class": "Alien"})");
  AddAsset("Odd.xyz", "");
  for (const auto& [path, reason] : {std::pair{"Missing.asset", "no such"},
                                     {"Cut.asset", "line 1"},
                                     {"Alien.asset", "unknown class 'Alien'"},
                                     {"Odd.xyz", "nothing reads"},
                                     {"Note.txt", "a TextAsset is no Tuning"}}) {
    // The path has to come first in the message, followed somewhere by the reason.
    EXPECT_THAT([&] { Load(path); }, ThrowsMessage<AssetError>(AllOf(testing::StartsWith(path), HasSubstr(reason))));
  }
}

TEST_P(AssetStoreTest, APlaceholderStandsInWhereTheReaderHasOne) {
  AddAsset("Broken.tuning", "{");
  // 1 is the default speed of the placeholder; the error is logged instead of thrown.
  EXPECT_EQ(Load("Broken.tuning")->speed, 1);
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Broken.tuning: ")));
}

TEST_P(AssetStoreTest, ACycleIsCutAndLogged) {
  AddAsset("Hen.tuning", R"({"others": ["@Egg.tuning"]})");
  AddAsset("Egg.tuning", R"({"others": ["@Hen.tuning"]})");
  const AssetRef<Tuning> hen = Load("Hen.tuning");
  // Hen gets its Egg, but the Egg's way back to the Hen is left null, as the Hen isn't finished at
  // that point.
  EXPECT_FALSE(hen->others.at(0).As<Tuning>()->others.at(0));
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Hen.tuning: it needs itself")));
}

TEST_P(AssetStoreTest, NamesResolveWithoutCaseOrExtension) {
  AddAsset("UI/Shop.tuning", "{}");
  AddAsset("UI/Shop Window.tuning", "{}");
  EXPECT_EQ(Load(BuiltinAssets::I()->Resolve("ui/shop").value())->Path(), "UI/Shop.tuning");
  // A beginning of a name isn't enough, nor was "Shop Window" taken for "shop" above.
  EXPECT_FALSE(BuiltinAssets::I()->Resolve("UI/Sho"));
}

INSTANTIATE_TEST_SUITE_P(, AssetStoreTest, testing::Bool());

}  // namespace
}  // namespace Qel
