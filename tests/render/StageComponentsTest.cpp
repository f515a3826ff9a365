#include "engine/assets/BuiltinAssets.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/physics/Colliders.h"
#include "engine/render/Camera.h"
#include "engine/render/Lighting.h"
#include "engine/render/MeshRenderer.h"
#include "engine/volume/Volume.h"
#include "render/outline/TreasureChestSilhouette.h"
#include "render/postfx/DepthBufferHooker.h"
#include "render/postfx/PostProcessHandler.h"
#include "render/postfx/ScreenTransitionEffect.h"
#include "render/scene/RetreatingWalls.h"
#include "render/scene/SceneProvider.h"
#include "render/scene/SeeThrough.h"
#include "render/scene/StageLighting.h"
#include "render/scene/SubmeshSwitcher.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

using namespace testing;

// A camera at the origin, and a device that counts.
class StageComponentsTest : public EngineTest {
 protected:
  StageComponentsTest() {
    Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
    AddAsset("Three.mesh", "v 0 0 0\nv 0 1 0\nv 1 0 0\nf 0 1 2\nsubmesh\nf 0 1 2\nsubmesh\nf 0 1 2\n");
  }

  int64_t NextTriangles() {
    RunFrames(2);
    return Gpu::I()->Commands().FrameStatistics().triangles;
  }

  // A player at that place, and a shot that follows them from 8 m behind.
  struct Filming {
    Ref<SceneObject> player;
    Ref<VirtualCamera> shot;
  };
  Filming FilmPlayer(const Vec3& place) {
    const Ref<SceneObject> player = SceneObject::Create("Player");
    player->SetPosition(place);
    camera->Add<CameraBrain>();
    const auto shot = SceneObject::Create("Shot")->Add<VirtualCamera>();
    shot->follow = player;
    shot->transposer.emplace();
    shot->transposer->followOffset = {0, 0, -8};
    shot->wallAvoidance.emplace();
    shot->SetPriority(1);
    return {player, shot};
  }

  Ref<SceneObject> camera = Instantiate(ParseTemplate(R"({"tag": "MainCamera", "components": {
    "Camera": {"antiAliasing": "None"}, "SetCameraFovForCharaOutline": {"cameraFovOffset": 5}}})"));
};

TEST_F(StageComponentsTest, AControllerHidesSubMeshesUntilItIsDisabled) {
  Instantiate(ParseTemplate(R"({"position": [0, 0, 5], "components": {
    "MeshRenderer": {"mesh": "@Three.mesh", "materials": ["@Materials/Toon.mat", "@Materials/Toon.mat", "@Materials/Toon.mat"]},
    "SubmeshSwitcher": {}}})"));
  EXPECT_EQ(NextTriangles(), 3);
  const Ref<SceneObject> controller =
      Instantiate(ParseTemplate(R"({"components": {"SubmeshSwitchController": {"switchValues": [true, false]}}})"));
  EXPECT_EQ(NextTriangles(), 2);
  controller->SetActive(false);
  EXPECT_EQ(NextTriangles(), 3);
}

TEST_F(StageComponentsTest, ABackdropDrawsEachSubMeshThreeTimes) {
  Instantiate(ParseTemplate(R"({"position": [0, 0, 5], "components": {
    "MeshRenderer": {"mesh": "@Three.mesh"}, "DrawBgSilhouetteMesh": {"material": "@Materials/Toon.mat"}}})"));
  EXPECT_EQ(NextTriangles(), 9);
}

TEST_F(StageComponentsTest, SilhouettesShareAKeyAndEndAtTheirDistance) {
  Instantiate(ParseTemplate(R"({"components": {"DrawInstancedMeshManager": {}, "TreasureChestSilhouette": {}}})"));
  const auto chest = ParseTemplate(R"({"components": {"RegisterDrawInstancedMesh":
    {"mesh": "@Three.mesh", "material": "@Effects/ChestSilhouette.mat", "useBattleParamSettings": false}}})");
  const Ref<SceneObject> near = Instantiate(chest->Root(), {0, 0, 199.9f}, {});
  const Ref<SceneObject> far = Instantiate(chest->Root(), {0, 0, 200}, {});
  const int64_t ofOne = NextTriangles();
  EXPECT_GT(ofOne, 0);
  ASSERT_THAT(DrawInstancedMeshManager::DrawMeshDataDict(), SizeIs(1));
  far->SetPosition({0, 0, 50});
  EXPECT_EQ(NextTriangles(), 2 * ofOne);
  near->SetActive(false);
  EXPECT_EQ(NextTriangles(), ofOne);
}

TEST_F(StageComponentsTest, TheFieldOfViewReachesTheShadersWithItsOffset) {
  RunFrames(2);
  EXPECT_EQ(Gpu::I()->globals.GetFloat("_Camera_FOV"), 65);
}

TEST_F(StageComponentsTest, ABusIsGoneBeforeItReachesTheCamera) {
  const Ref<SceneObject> bus = Instantiate(ParseTemplate(R"({"position": [0, 0, 9], "components": {
    "MeshRenderer": {"mesh": "@Meshes/Cube.mesh", "materials": ["@Materials/Breakable.mat"]}, "NearCameraFade": {"body": "."}}})"));
  EXPECT_GT(NextTriangles(), 0);
  bus->SetPosition({0, 0, 3});
  EXPECT_EQ(NextTriangles(), 0);
  bus->SetPosition({0, 0, 9});
  EXPECT_GT(NextTriangles(), 0);

  camera->Add<SeeThrough>();
  bus->SetPosition({0, 0, 3.85f});
  RunFrames(60);
  EXPECT_NEAR(bus->Get<MeshRenderer>()->properties.GetColor("_Color").a, 0.5f, 0.01f);
  bus->SetPosition({0, 0, 9});
  RunFrames(60);
  EXPECT_TRUE(bus->Get<MeshRenderer>()->properties.IsEmpty());
}

TEST_F(StageComponentsTest, OnlyWhatStandsBeforeTheFollowedPlayerTurnsTransparent) {
  const auto [player, shot] = FilmPlayer({0, 0, 8});
  const Ref<SeeThrough> seeThrough = camera->Add<SeeThrough>();
  seeThrough->subject = player;

  const auto cube = ParseTemplate(R"({"components": {
    "MeshRenderer": {"mesh": "@Meshes/Cube.mesh", "materials": ["@Materials/Toon.mat"]}}})");
  const Ref<SceneObject> tree = Instantiate(cube->Root(), {0, 0, 4}, {});
  const Ref<SceneObject> own = Instantiate(cube->Root(), {0, 0, 5}, {});
  own->SetParent(player);
  const Ref<SceneObject> chest = Instantiate(cube->Root(), {0, 0, 3}, {});
  chest->Get<MeshRenderer>()->materials = {BuiltinAssets::I()->LoadNow<Material>("Materials/Breakable.mat")};
  const Ref<SceneObject> rival = Instantiate(cube->Root(), {0, 0, 4.5f}, {});
  seeThrough->isThreat = [&](const SceneObject& thing) { return &thing == rival.Get(); };
  const Ref<SceneObject> sword = Instantiate(cube->Root(), {3, 0, 4.5f}, {});
  sword->SetParent(rival);
  seeThrough->figureOf = [&](const SceneObject& thing) { return thing.IsBelow(*rival) ? rival : nullptr; };
  const auto isTransparent = [](const SceneObject& thing) {
    return thing.Get<MeshRenderer>()->MaterialAt(0)->Queue() >= RenderQueue::Transparent;
  };
  PropertyBlock& properties = tree->Get<MeshRenderer>()->properties;
  properties.Set("_Color", Color(1, 0, 0, 1));
  own->Get<MeshRenderer>()->SetEnabled(false);
  RunFrames(4);
  EXPECT_FALSE(isTransparent(*tree)) << "nobody is hidden";
  own->Get<MeshRenderer>()->SetEnabled(true);
  RunFrames(4);
  EXPECT_TRUE(isTransparent(*tree) && isTransparent(*chest));
  EXPECT_NEAR(camera->Get<Camera>()->fullEffectDistance, 7.1f, 0.01f);  // effects before the player fade too
  properties.Remove("_Color");                                          // as a hit's tint ends
  EXPECT_FALSE(isTransparent(*own));
  tree->SetPosition({3, 0, 4});
  RunFrames(60);
  const auto alphaOf = [](const SceneObject& thing) {
    return thing.Get<MeshRenderer>()->properties.GetColor("_Color").a;
  };
  EXPECT_LT(alphaOf(*chest), 0.3f);
  EXPECT_GT(alphaOf(*rival), 0.6f) << "a rival in the way stays recognisable";
  EXPECT_EQ(alphaOf(*sword), alphaOf(*rival)) << "it would float in the air";
  rival->SetPosition({0, 0, 8.9f});
  rival->SetLocalScale(Vec3(4));
  RunFrames(60);
  EXPECT_FALSE(isTransparent(*rival)) << "the player stands before them, if only at arm's length";
  rival->SetPosition({0, 0, 4.5f});
  rival->SetLocalScale(Vec3(1));
  EXPECT_FALSE(isTransparent(*tree));
  EXPECT_TRUE(properties.IsEmpty());

  const Ref<SceneObject> feet = SceneObject::Create("Feet");  // the shot follows the neck
  feet->SetPosition({0, -1.5f, 8});
  camera->Get<SeeThrough>()->subject = feet;
  tree->SetPosition({0, -0.9f, 4});
  RunFrames(2);
  EXPECT_TRUE(isTransparent(*tree)) << "it hides the legs";
  tree->SetPosition({0, -1.3f, 8});
  RunFrames(60);
  EXPECT_FALSE(isTransparent(*tree)) << "the player stands in it";

  const Ref<SceneObject> ramp = Instantiate(cube->Root(), {0, 0, 6}, {});
  ramp->SetLocalScale({3, 3, 5});
  const auto solidRamp = SceneObject::Create("Ramp")->Add<BoxCollider>();
  solidRamp->object->SetPosition(ramp->Position());
  solidRamp->object->SetRotation(FromEuler({-20, 0, 0}));
  solidRamp->SetCenter({0, -2.6f, 0});
  solidRamp->SetSize({3, 1, 9});
  RunFrames(2);
  EXPECT_FALSE(isTransparent(*ramp)) << "the player stands on it";
  DestroyNow(solidRamp->object);
  RunFrames(2);
  EXPECT_TRUE(isTransparent(*ramp));
  DestroyNow(ramp);

  const Ref<SceneObject> container = Instantiate(cube->Root(), {1.6f, 1, 4}, {});
  container->SetLocalScale({2.4f, 4, 3});
  RunFrames(2);
  EXPECT_TRUE(isTransparent(*container)) << "it hides the right half of the street";
  container->SetPosition({3, 1, 4});
  RunFrames(60);
  EXPECT_FALSE(isTransparent(*container));

  const Ref<SceneObject> crown = Instantiate(cube->Root(), {0, 0, 4}, {});
  crown->SetLocalScale({4, 6, 2.2f});
  RunFrames(60);
  EXPECT_EQ(alphaOf(*crown), 0) << "it would be a veil over the whole picture";
  crown->SetPosition({0, 0, 9.5f});
  RunFrames(60);
  EXPECT_FALSE(isTransparent(*crown)) << "it stands beyond the player";
  shot->lens.fieldOfView = 30;
  RunFrames(60);
  EXPECT_NEAR(alphaOf(*crown), 0.12f, 0.01f) << "it fills the picture";
  seeThrough->figureOf = [&](const SceneObject& thing) { return &thing == crown.Get() ? crown : nullptr; };
  RunFrames(60);
  EXPECT_FALSE(isTransparent(*crown)) << "it is a safe that the player breaks";
  shot->lens.fieldOfView = 60;
  DestroyNow(crown);

  const Ref<SceneObject> dome = Instantiate(cube->Root(), {0, 0, 8}, {});
  dome->SetLocalScale(Vec3(6));
  dome->Get<MeshRenderer>()->materials = {BuiltinAssets::I()->LoadNow<Material>("Effects/Dome.mat")};
  RunFrames(60);
  EXPECT_LT(alphaOf(*dome), 0.5f) << "the player stands in it";
  dome->SetPosition({0, 0, 4});
  RunFrames(60);
  EXPECT_TRUE(dome->Get<MeshRenderer>()->properties.IsEmpty()) << "the camera fades effects before the player";
  dome->SetPosition({0, 0, 13});
  RunFrames(60);
  EXPECT_TRUE(dome->Get<MeshRenderer>()->properties.IsEmpty());

  const Ref<SceneObject> giant = Instantiate(cube->Root(), {0, 0, 18}, {});
  giant->SetLocalScale(Vec3(3));
  seeThrough->isSummoned = [&](const SceneObject& thing) { return &thing == giant.Get(); };
  seeThrough->rivals = {{0, 0, 18}};
  RunFrames(60);
  EXPECT_LT(alphaOf(*dome), 0.6f) << "it is before a rival";
  EXPECT_FALSE(isTransparent(*giant)) << "it is the rival";
  seeThrough->rivals = {{0, 0, 25}};
  RunFrames(60);
  EXPECT_TRUE(isTransparent(*giant));
  seeThrough->rivals.clear();
  RunFrames(60);
  EXPECT_FALSE(isTransparent(*giant));
  seeThrough->SetEnabled(false);
  EXPECT_EQ(camera->Get<Camera>()->fullEffectDistance, 0);
}

TEST_F(StageComponentsTest, AHouseRetreatsWithItsMuralAndComesHomeExactlyButItsShadowAndAGunBeforeItStay) {
  const auto [player, shot] = FilmPlayer({0, 2, 8});
  shot->wallAvoidance->minDistance = 3;
  const Ref<RetreatingWalls> walls = camera->Add<RetreatingWalls>();

  const Vec3 place(0.1f, 3.3f, 2.7f);  // its front is a metre behind the player
  const Ref<SceneObject> solid =
      Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [20, 8, 8.6]}}})")->Root(), place, {});
  const auto block = ParseTemplate(
      R"({"scale": [20, 8, 8.6], "components": {"MeshRenderer": {"mesh": "@Meshes/Cube.mesh"}, "FixedScenery": {}}})");
  const Ref<SceneObject> street = SceneObject::Create("Street");
  street->SetPose({70.3f, 0, -31.7f}, FromEuler({0, 33, 0}));
  const Ref<SceneObject> house = Instantiate(block->Root(), place, {}, street);
  const auto gunModel = ParseTemplate(R"({"components": {"MeshRenderer": {"mesh": "@Meshes/Cube.mesh"}}})");
  const Vec3 hand = place + Vec3(0, -1, 4.6f);
  const Ref<SceneObject> gun = Instantiate(gunModel->Root(), hand, {}, SceneObject::Create("Hand"));
  gun->SetLocalScale({0.1f, 0.2f, 0.5f});
  const Vec3 home = house->LocalPosition();
  const Ref<SceneObject> mural = Instantiate(block->Root(), place + Vec3(0, 1, 4.35f), {});
  mural->SetLocalScale({4, 2, 0.1f});
  const float gap = mural->Position().z - house->Position().z;
  SceneObject::Create("Sun")->Add<Light>()->object->SetRotation(FromEuler({40, 10, 0}));

  RunFrames(60);
  EXPECT_LT(house->Position().z, place.z - 2);
  EXPECT_NEAR(mural->Position().z - house->Position().z, gap, 0.01f);
  EXPECT_LT(glm::distance(house->Position() + house->Get<MeshRenderer>()->shadowShift, place), 0.01f);
  EXPECT_EQ(gun->Position(), hand) << "a player holds it";
  walls->SetEnabled(false);
  EXPECT_EQ(house->LocalPosition(), home);
  EXPECT_EQ(house->Get<MeshRenderer>()->shadowShift, Vec3());
  walls->SetEnabled(true);
  RunFrames(2);
  EXPECT_NE(house->LocalPosition(), home);
  player->SetPosition({0, 2, 40});
  RunFrames(120);
  EXPECT_EQ(house->LocalPosition(), home);

  const Vec3 beside(10.4f, 3.3f, 36);  // its side is 0.4 m to the right of the camera
  for (const Ref<SceneObject>& each : {solid, house}) each->SetPosition(beside);
  RunFrames(60);
  EXPECT_GT(house->Position().x, beside.x + 0.5f) << "it would fill half of the picture";
}

TEST_F(StageComponentsTest, TheWarmUpCompilesAMaterialThatNothingDraws) {
  Instantiate(ParseTemplate(R"({"components": {"ShaderWarmUp": {}}})"));
  RunFrames(2);
  const auto& device = static_cast<CountingDevice&>(*Gpu::CurrentDevice());
  const size_t before = device.drawCalls;
  const auto material = BuiltinAssets::I()->LoadNow<Material>("Effects/Dome.mat");
  RunFrames();
  const size_t after = device.drawCalls;
  EXPECT_GT(after, before);
  RunFrames();
  EXPECT_EQ(device.drawCalls, after);
}

TEST_F(StageComponentsTest, TheProbeMixesTheLightOfSkyAndGround) {
  const auto probe = SceneObject::Create("Probe")->Add<LightProbeDebugComponent>();
  RunFrames();
  EXPECT_NEAR(probe->colorB, Environment::UsualSky.b, 0.02f);
  probe->sampleDirection = -Axis::Up;
  RunFrames();
  EXPECT_NEAR(probe->colorB, Environment::UsualGround.b, 0.02f);
}

TEST_F(StageComponentsTest, ABuiltInSceneIsProvidedByItsName) {
  const auto provider = MakeAsset<SceneManagerSceneProvider>();
  const Ref<Scene> scene = Await(provider->LoadSceneAsync("Empty"));
  ASSERT_TRUE(scene);
  Await(provider->UnloadSceneAsync(scene));
  EXPECT_FALSE(scene);
  EXPECT_THROW(Await(provider->LoadSceneAsync("Nowhere")), std::runtime_error);
}

TEST_F(StageComponentsTest, TheHandlerWritesOnlyWhatIsEnabledAndInUse) {
  const Ref<SceneObject> object = Instantiate(ParseTemplate(R"({"components": {
    "Volume": {"profile": {"MotionBlur": {}, "DepthOfField": {"start": 3}, "BlurVolume": {}, "LiftGammaGain": {}}},
    "PostProcessHandler": {}}})"));
  PostProcessHandler& handler = *object->Get<PostProcessHandler>();
  const VolumeProfile& profile = *object->Get<Volume>()->Profile();
  handler.motionBlur.intensity = 1.7f;
  handler.dof.start = 9;
  handler.blur.blurSize = 2;
  handler.liftGammaGain.gainBalance = 0.5f;
  RunFrames();
  EXPECT_EQ(handler.motionBlur.intensity, 1);
  EXPECT_EQ(*profile.Get<MotionBlur>()->intensity, 1);
  EXPECT_EQ(*profile.Get<DepthOfField>()->start, 3);
  EXPECT_EQ(*profile.Get<BlurVolume>()->blurSize, 0);
  EXPECT_EQ(profile.Get<LiftGammaGain>()->gain.Value().w, 0.5f);
}

using ScreenCopyTest = PictureTest;

TEST_F(ScreenCopyTest, TheHookerKeepsItsCamerasPicture) {
  const Ref<SceneObject> camera = Instantiate(ParseTemplate(
      R"({"components": {"Camera": {"clear": "Color", "background": "#ff8000"}, "DepthBufferHooker": {}}})"));
  RunFrames();
  EXPECT_THAT(camera->Get<DepthBufferHooker>()->ColorBuffer()->ReadPixels().At(5, 5), LooksLike(0xff8000));
  EXPECT_TRUE(camera->Get<DepthBufferHooker>()->DepthBuffer());
}

TEST_F(ScreenCopyTest, EveryTransitionShowsTheFrozenFrameAndThenEnds) {
  const Ref<SceneObject> scene = Instantiate(ParseTemplate(R"({
    "components": {"Camera": {"clear": "Color"}, "ScreenTransitionEffect": {"targetImage": "**/Image", "playTime": 0.5}},
    "children": [{"components": {"RectTransform": {}, "Canvas": {}}, "children": [
      {"name": "Image", "active": false, "components": {"RectTransform": {}, "RawImage": {}}}]}]})"));
  ScreenTransitionEffect& transition = *scene->Get<ScreenTransitionEffect>();
  for (int kind = 0; kind < 4; ++kind) {
    transition.transitionType = static_cast<ScreenTransitionEffect::TransitionType>(kind);
    scene->Get<Camera>()->background = Color();
    transition.isPlaying = true;
    RunFrames();
    scene->Get<Camera>()->background = {0, 0, 0, 1};
    EXPECT_GT(NextPicture().At(32, 32).g, 200) << kind;
    RunFor(0.6);
    EXPECT_FALSE(transition.isPlaying);
    EXPECT_THAT(NextPicture().At(32, 32), LooksLike(0)) << kind;
  }
}

}  // namespace
}  // namespace Qel
