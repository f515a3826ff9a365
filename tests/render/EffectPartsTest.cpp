/*
 * Checks separate parts of effects, culling, lighting, decals and scene streaming by what shows
 * from outside: whether an object still exists, what a listener hears, which scenes are loaded.
 * Each test builds its own objects. All but the decal test then let frames pass, because the
 * components act in frames and not within the call.
 */
#include "engine/render/Lighting.h"
#include "render/culling/CustomCulling.h"
#include "render/decals/DecalBuilder.h"
#include "render/effects/InOutEffect.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;
using EffectPartsTest = EngineTest;

// After 0.3 s of a 1 s in phase, 70% is still missing, so the out phase of 0.5 s starts at 0.35 s
// and has 0.15 s left. The object must therefore outlive 0.13 s and be gone after 0.17 s. The
// index 7 lies beyond the single out effect, whose duration is used all the same.
TEST_F(EffectPartsTest, AnOutPhaseThatInterruptsTheInPhaseStartsAtTheMirroredTime) {
  const Ref<SceneObject> object = Instantiate(ParseTemplate(
      R"({"components": {"InOutEffect": {"inEffect": {"duration": 1}, "outEffects": [{"duration": 0.5}]}}})"));
  object->Get<InOutEffect>()->PlayIn(true);
  RunFrames(30, 0.01);
  object->Get<InOutEffect>()->PlayOut(false, 7);
  RunFrames(13, 0.01);
  EXPECT_TRUE(object);
  RunFrames(4, 0.01);
  EXPECT_FALSE(object);
}

// The last particle is born by 0.2 s and lives for 0.5 s, so the effect may end at about 0.7 s; it
// is looked at after 0.5 s and 0.8 s. Being cached, it is switched off at its end and not
// destroyed, which keeps the reference valid.
TEST_F(EffectPartsTest, APooledEffectWaitsForItsLastParticle) {
  const Ref<SceneObject> object = Instantiate(
      ParseTemplate(R"({"components": {"InOutEffect": {}, "ParticleSystem": {"rate": 50, "lifetime": 0.5}}})"));
  InOutEffect& effect = *object->Get<InOutEffect>();
  effect.SetCached(true);
  RunFor(0.2);
  effect.PlayOut(true, 0);
  RunFor(0.3);
  EXPECT_TRUE(effect.IsActive());
  RunFor(0.3);
  EXPECT_FALSE(effect.IsActive());
}

// The end cannot come while the parent is inactive, so it has to be made up for afterwards. Two
// frames are enough for it.
TEST_F(EffectPartsTest, AnEffectThatStopsUnderAnInactiveParentEndsWhenTheParentReturns) {
  const Ref<SceneObject> parent = Instantiate(ParseTemplate(
      R"({"children": [{"components": {"InOutEffect": {}, "ParticleSystem": {"rate": 50, "lifetime": 0.5}}}]})"));
  const Ref<SceneObject> effect = parent->Child(0);
  RunFrames();
  parent->SetActive(false);
  effect->Get<InOutEffect>()->PlayOut(true, 0);
  RunFrames();
  parent->SetActive(true);
  RunFrames(2);
  EXPECT_FALSE(effect);
}

TEST_F(EffectPartsTest, ACullingMemberKeepsItsReportsWhenAnotherLeavesTheGroup) {
  const Ref<SceneObject> scene = Instantiate(ParseTemplate(R"({"children": [
    {"name": "First", "components": {"CustomCulling": {"distances": [10, 30]}}},
    {"name": "Second", "position": [0, 0, 20], "components": {"CustomCulling": {"distances": [10, 30]}}},
    {"tag": "MainCamera", "components": {"Camera": {}}}]})"));
  std::vector<int> bands;
  // The listener is added before the first frame, so the opening report is caught too. At 20 m the
  // member lies between its distances 10 and 30, which is band 1; at 50 m it is past both, which
  // is band 2.
  scene->Child(1)->Get<CustomCulling>()->onStateChanged.Add(listener.Get(),
                                                            [&](int band, bool) { bands.push_back(band); });
  RunFrames();
  // The first member leaves in the same frame in which the second moves, so a report that went by
  // an outdated place in the group would get lost.
  scene->Child(0)->SetActive(false);
  scene->Child(1)->SetPosition({0, 0, 50});
  RunFrames();
  EXPECT_THAT(bands, ElementsAre(1, 2));
}

// Should the sun still be on its way back when the second controller arrives, the value to return
// to must stay the first one, 1, and not the dimmed one found at that moment.
TEST_F(EffectPartsTest, TheSunComesBackAfterOverlappingControllers) {
  const Ref<Light> sun = SceneObject::Create("Sun")->Add<Light>();
  const auto dimmer =
      ParseTemplate(R"({"components": {"DirectionalLightController": {"changeIntensity": true, "intensity": 0.2}}})");
  for (int i = 0; i < 2; ++i) {
    const Ref<SceneObject> controller = Instantiate(dimmer);
    RunFrames(2);
    EXPECT_EQ(sun->intensity, 0.2f);
    Destroy(controller);
    RunFor(0.3);
  }
  RunFor(1);
  EXPECT_EQ(sun->intensity, 1);
}

// The surface ends at x = 0.25 while the decal's own box reaches from -0.5 to 0.5. The mesh must
// be cut at the edge on the right and keep its full width on the left.
TEST_F(EffectPartsTest, ADecalEndsWhereItsSurfaceEnds) {
  const Vec3 ledge[] = {{-9, -9, 0}, {-9, 9, 0}, {0.25f, 9, 0}, {0.25f, -9, 0}};
  const uint32_t indices[] = {0, 1, 2, 0, 2, 3};
  DecalBuilder builder;
  EXPECT_GT(builder.AddSurface(ledge, indices, Mat4(), 90), 0);
  const MeshData mesh = builder.Finish({0, 0, 1, 1}, 0);
  EXPECT_NEAR(std::ranges::max(mesh.positions, {}, &Vec3::x).x, 0.25f, 1e-4f);
  EXPECT_NEAR(std::ranges::min(mesh.positions, {}, &Vec3::x).x, -0.5f, 1e-4f);
}

// A provider whose loads can be made to hang or to fail. Both fields are read while a load runs,
// so a test can change them under a pending one; the name is compared after the wait, and a
// failure is a null scene.
struct EmptyScenes : SceneProvider {
  Task<Ref<Scene>> LoadSceneAsync(std::string name) override {
    while (isSlow) co_await NextFrame();
    co_return name == broken ? nullptr : Scenes::I()->CreateEmpty(name);
  }
  Task<> UnloadSceneAsync(Ref<Scene> scene) override { co_return Scenes::I()->Unload(scene); }
  std::string broken;
  bool isSlow = false;
};

// One block, "town", can be shown as a whole by its coarse scene or through its child "house".
TEST_F(EffectPartsTest, BlocksFollowTheViewAndAFailedLoadLeavesNoHole) {
  const auto provider = MakeAsset<EmptyScenes>();
  const auto runtime = SceneObject::Create("Stage")->Add<SceneOptimizationRuntime>();
  const Bounds box{{}, {3, 4, 0}};
  runtime->sceneProvider = provider;
  runtime->boundingVolumeNodeData = MakeAsset<BoundingVolumeNodeData>();
  runtime->boundingVolumeNodeData->rootNodes = {{box, "town", false, {{box, "house", true, {}}}}};
  const Ref<SceneObject> view = SceneObject::Create("View")->Add<SceneOptimizationViewPositionProxy>()->object;
  // The names of the loaded scenes are joined, so the expected single name also proves that two
  // levels are not left loaded together and that there is no gap.
  const auto loadedAt = [&](float distance) {
    view->SetPosition({distance, 0, 0});
    RunFrames(4);
    std::string names;
    for (const char* name : {"town_hlod", "house", "house_hlod"}) names += Scenes::I()->Find(name) ? name : "";
    return names;
  };
  // The way in and the way out have different limits: coming from afar, 12 still shows the coarse
  // scene, but after a visit to 10 the fine one stays at 14 and goes by 16. This keeps a view near
  // the limit from swapping scenes back and forth.
  EXPECT_EQ(loadedAt(12), "town_hlod");
  EXPECT_EQ(loadedAt(10), "house");
  EXPECT_EQ(loadedAt(14), "house");
  EXPECT_EQ(loadedAt(16), "town_hlod");

  provider->broken = "house";
  // The coarse scene may go only when its replacement is there, so a failed load leaves it
  // standing. The load is tried again during the wait below.
  EXPECT_EQ(loadedAt(0), "town_hlod");
  provider->broken.clear();
  RunFor(6);
  EXPECT_EQ(loadedAt(0), "house");

  provider->isSlow = true;
  // The coarse scene is wanted again but its load hangs, so the house stays.
  EXPECT_EQ(loadedAt(16), "house");
  // The stage must go before the load is released, or the load would simply end in the ordinary
  // way.
  DestroyNow(runtime->object);
  provider->isSlow = false;
  EXPECT_EQ(loadedAt(16), "house");  // what arrives after the stage has gone is not shown
}

}  // namespace
}  // namespace Qel
