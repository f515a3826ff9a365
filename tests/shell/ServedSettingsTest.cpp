/*
 * Packs a small content folder, serves it over HTTP from a HomeServer in the test, and checks how
 * GameManager loads and releases the settings in it.
 */
#include "assets/Assets.h"
#include "shell/GameManager.h"
#include "shell/GameState.h"
#include "shell/settings/ServedSettings.h"
#include "tests/support/EngineTest.h"
#include "tools/homeserver/HomeServer.h"
#include "tools/pack/Packer.h"

namespace Qel {
namespace {

struct Tuning : Asset {
  void Fields(FieldVisitor& f) { f("speed", speed); }

  int speed = 0;
};
struct MissingTuning : Tuning {};
struct CarTuning : Tuning {};

class ServedSettingsTest : public EngineTest {
 protected:
  // The base has started the engine by now, and the members exist, so the server already has its
  // address. The files must be written before Pack() reads them, and packed before a test loads
  // them.
  ServedSettingsTest() {
    KeepPaceWithTheOutside();
    folder.Write("content/served/groups.json", R"({"default": {}, "stage": {}})");
    folder.Write("content/served/default/Cars/Tuning.asset", R"({"class": "CarTuning", "speed": 7})");
    Pack(packing);
    Assets::UseServer("http://" + server.Address(), packing.catalogKey);
    SceneObject::Create("Resources")->Add<ResourceManager>();
    DestroyNow(game->currentGameState);
  }

  const PackOptions packing{.content = folder.path / "content", .output = folder.path / "packed"};
  HomeServer server{{.content = packing.output, .masterData = {}}};
  const ServedSettings<MissingTuning> missing{"Boats/Tuning"};
  const ServedSettings<CarTuning> car{"Cars/Tuning"};
  const Ref<GameManager> game = SceneObject::Create("Game")->Add<GameManager>();
};

TEST_F(ServedSettingsTest, OneThatIsMissingCostsNoOther) {
  Await(game->LoadSettingsFromAssetBundle());
  // No file was written for this class. Await would throw if the load failed as a whole.
  EXPECT_FALSE(game->Settings<MissingTuning>());
  EXPECT_EQ(game->Settings<CarTuning>()->speed, 7);
}

TEST_F(ServedSettingsTest, EveryLoadIsGivenBackAlsoWhenTwoOverlap) {
  Await(game->LoadSettingsFromAssetBundle());
  const Task<> second = game->LoadSettingsFromAssetBundle();
  // A new load drops the earlier settings at once, before its own have arrived.
  EXPECT_FALSE(game->Settings<CarTuning>());
  Await(All(second, game->LoadSettingsFromAssetBundle()));

  const Ref<CarTuning> held = game->Settings<CarTuning>().Get();
  ASSERT_TRUE(held);
  game->ReleaseSettings();
  RunFrames(2);
  // Three loads have run and one release follows. A load that kept its reference would keep the
  // asset in memory, and `held` would still be set.
  EXPECT_FALSE(held);
}

}  // namespace
}  // namespace Qel
