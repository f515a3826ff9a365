/*
 * Tests the components that stages and their cameras use, in two ways. Where the amount drawn
 * matters, a counting device takes the place of the real one and the tests compare triangles or
 * draw calls; where the look matters, at the end, real pictures are read. The tests on seeing
 * through things build on the first fixture: a camera follows a player, cubes are put between or
 * beside them, and after 60 frames the opacity of each is read from its material and property
 * block.
 */
#include "engine/assets/BuiltinAssets.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/physics/Colliders.h"
#include "engine/render/Camera.h"
#include "engine/render/Lighting.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/volume/Volume.h"
#include "render/outline/TreasureChestSilhouette.h"
#include "render/postfx/DepthBufferHooker.h"
#include "render/postfx/PostProcessHandler.h"
#include "render/postfx/ScreenTransitionEffect.h"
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
  // The camera is a member and already exists when this body runs; only the drawing that follows
  // is counted.
  StageComponentsTest() {
    Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
    // Each of the three sub-meshes has one triangle, so a count of triangles is a count of the
    // sub-meshes drawn.
    AddAsset("Three.mesh", "v 0 0 0\nv 0 1 0\nv 1 0 0\nf 0 1 2\nsubmesh\nf 0 1 2\nsubmesh\nf 0 1 2\n");
  }

  // Two frames give a change time to take effect, but the count is that of a single frame.
  int64_t NextTriangles() {
    RunFrames(2);
    return Gpu::I()->Commands().FrameStatistics().triangles;
  }

  Ref<SceneObject> camera = Instantiate(ParseTemplate(R"({"tag": "MainCamera", "components": {
    "Camera": {"antiAliasing": "None"}, "SetCameraFovForCharaOutline": {"cameraFovOffset": 5}}})"));
};

TEST_F(StageComponentsTest, AControllerHidesSubMeshesUntilItIsDisabled) {
  Instantiate(ParseTemplate(R"({"position": [0, 0, 5], "components": {
    "MeshRenderer": {"mesh": "@Three.mesh", "materials": ["@Materials/Toon.mat", "@Materials/Toon.mat", "@Materials/Toon.mat"]},
    "SubmeshSwitcher": {}}})"));
  EXPECT_EQ(NextTriangles(), 3);
  // There are two values for three sub-meshes: the second is hidden, and the third, which has no
  // value, stays.
  const Ref<SceneObject> controller =
      Instantiate(ParseTemplate(R"({"components": {"SubmeshSwitchController": {"switchValues": [true, false]}}})"));
  EXPECT_EQ(NextTriangles(), 2);
  // Hiding must be undone when its cause goes, or the mesh would stay incomplete.
  controller->SetActive(false);
  EXPECT_EQ(NextTriangles(), 3);
}

// The renderer is given no materials, so the 9 triangles are the backdrop's own: three sub-meshes,
// three times each.
TEST_F(StageComponentsTest, ABackdropDrawsEachSubMeshThreeTimes) {
  Instantiate(ParseTemplate(R"({"position": [0, 0, 5], "components": {
    "MeshRenderer": {"mesh": "@Three.mesh"}, "DrawBgSilhouetteMesh": {"material": "@Materials/Toon.mat"}}})"));
  EXPECT_EQ(NextTriangles(), 9);
}

TEST_F(StageComponentsTest, SilhouettesShareAKeyAndEndAtTheirDistance) {
  Instantiate(ParseTemplate(R"({"components": {"DrawInstancedMeshManager": {}, "TreasureChestSilhouette": {}}})"));
  const auto chest = ParseTemplate(R"({"components": {"RegisterDrawInstancedMesh":
    {"mesh": "@Three.mesh", "material": "@Effects/ChestSilhouette.mat", "useBattleParamSettings": false}}})");
  // The limit lies at 200 m and is exclusive, so only the nearer of the two is drawn at first.
  const Ref<SceneObject> near = Instantiate(chest->Root(), {0, 0, 199.9f}, {});
  const Ref<SceneObject> far = Instantiate(chest->Root(), {0, 0, 200}, {});
  // The cost of one silhouette is measured and not written down, so the test doesn't depend on how
  // many passes it takes.
  const int64_t ofOne = NextTriangles();
  EXPECT_GT(ofOne, 0);
  // Both have the same mesh and material and so share one entry, which holds even while one of
  // them is too far away to be drawn.
  ASSERT_THAT(DrawInstancedMeshManager::DrawMeshDataDict(), SizeIs(1));
  far->SetPosition({0, 0, 50});
  EXPECT_EQ(NextTriangles(), 2 * ofOne);
  near->SetActive(false);
  EXPECT_EQ(NextTriangles(), ofOne);
}

// The template sets only the offset of 5; the camera's own 60 degrees come from its default.
TEST_F(StageComponentsTest, TheFieldOfViewReachesTheShadersWithItsOffset) {
  RunFrames(2);
  EXPECT_EQ(Gpu::I()->globals.GetFloat("_Camera_FOV"), 65);
}

// A camera that follows a player from 8 m behind.
class SeeThroughTest : public StageComponentsTest {
 protected:
  // With the player at z = 8 and an offset of -8, the camera comes to stand at the origin and
  // looks along z. Until a test says otherwise, no object belongs to a person.
  SeeThroughTest() {
    player->SetPosition({0, 0, 8});
    camera->Add<CameraBrain>();
    shot->follow = player;
    shot->transposer.emplace();
    shot->transposer->followOffset = {0, 0, -8};
    shot->wallAvoidance.emplace();
    shot->SetPriority(1);
    seeThrough->subject = player;
    seeThrough->figureOf = [](const SceneObject&) { return nullptr; };
  }

  // The cube has edges of 1 m, so one at z = 4 reaches from 3.5 to 4.5. The tests choose their
  // places by this.
  static Ref<SceneObject> AddCube(const Vec3& position, std::string_view material = "Toon",
                                  Ref<SceneObject> parent = {}) {
    const Ref<SceneObject> cube = SceneObject::Create("Cube", parent);
    const auto renderer = cube->Add<MeshRenderer>();
    renderer->mesh = BuiltinAssets::I()->LoadNow<Mesh>("Meshes/Cube.mesh");
    renderer->materials = {BuiltinAssets::I()->LoadNow<Material>(fmt::format("Materials/{}.mat", material))};
    cube->SetPosition(position);
    return cube;
  }

  // An opaque material ignores the alpha of its colour, so a value in the property block means
  // nothing until the first material is a blended one. A result of 1 thus also says that the
  // opaque material is back.
  static float AlphaOf(const SceneObject& thing) {
    const MeshRenderer& renderer = *thing.Get<MeshRenderer>();
    const bool isBlended = renderer.MaterialAt(0)->Queue() >= RenderQueue::Transparent;
    return isBlended ? renderer.properties.GetColor("_Color").a : 1;
  }

  const Ref<SceneObject> player = SceneObject::Create("Player");
  const Ref<VirtualCamera> shot = SceneObject::Create("Shot")->Add<VirtualCamera>();
  const Ref<SeeThrough> seeThrough = camera->Add<SeeThrough>();
};

// Five things stand near the line from the camera to the player. Only the mate, who blocks it, and
// the sword in the mate's hand may fade; the ground blocks it too but belongs to nobody, and the
// player's own part is spared.
TEST_F(SeeThroughTest, OnlyPeopleRightBeforeTheFollowedPlayerTurnTransparent) {
  const Ref<SceneObject> ground = AddCube({0, 0, 4});
  const Ref<SceneObject> own = AddCube({0, 0, 7.5f}, "Toon", player);
  const Ref<SceneObject> mate = AddCube({0, 0, 4.5f});
  const Ref<SceneObject> sword = AddCube({3, 0, 4.5f}, "Toon", mate);
  const Ref<SceneObject> neighbour = SceneObject::Create("Neighbour");
  const auto body = neighbour->Add<SkinnedMeshRenderer>();
  body->mesh = mate->Get<MeshRenderer>()->mesh;
  body->materials = mate->Get<MeshRenderer>()->materials;
  // Around x = 1 these bounds reach to -0.2 and cross the line of sight, while the mesh itself
  // starts at 0.5.
  body->localBounds = Bounds{{}, Vec3(1.2f)};
  neighbour->SetPosition({1, 0, 4.5f});
  // A part is traced to the person above it, which is how the sword, 3 m to the side, shares the
  // fate of the mate.
  seeThrough->figureOf = [&](const SceneObject& thing) {
    return thing.IsBelow(*mate)        ? mate
           : thing.IsBelow(*player)    ? player
           : thing.IsBelow(*neighbour) ? neighbour
                                       : nullptr;
  };
  PropertyBlock& tint = mate->Get<MeshRenderer>()->properties;
  // A hit's tint uses the same property as the fade, so the two have to get along in one block.
  tint.Set("_Color", Color(1, 0, 0, 1));
  RunFrames(60);
  EXPECT_LT(AlphaOf(*mate), 0.3f);
  EXPECT_EQ(AlphaOf(*sword), AlphaOf(*mate)) << "it would float in the air";
  EXPECT_EQ(AlphaOf(*own), 1);
  EXPECT_EQ(AlphaOf(*ground), 1);
  EXPECT_EQ(AlphaOf(*neighbour), 1) << "only the room for their poses reaches before the player";

  tint.Remove("_Color");  // as a hit's tint ends
  // Enlarged four times, the mate reaches from z = 6.9 to 10.9 and so begins before the player at
  // 8. Its middle lies behind the player, and that decides.
  mate->SetPosition({0, 0, 8.9f});
  mate->SetLocalScale(Vec3(4));
  RunFrames(60);
  EXPECT_EQ(AlphaOf(*mate), 1) << "the player stands before them, if only at arm's length";
  // The tint was removed during the fade. The block must end up empty, with neither a left-over
  // alpha nor the old red put back.
  EXPECT_TRUE(tint.IsEmpty());

  // The camera moves up to z = 7, where the player's own cube begins, and now even that one has to
  // fade.
  shot->transposer->followOffset = {0, 0, -1};
  RunFrames(60);
  EXPECT_LT(AlphaOf(*own), 0.3f) << "the camera has no other place";
}

// Things with the obstacle material vanish completely, where people only grow faint. Two reasons
// make them do so: the house stands before the player, and the lamp, though beside the line of
// sight, is close to the camera.
TEST_F(SeeThroughTest, SceneryGivesWayAsAWhole) {
  Gpu::I()->globals.Set("_ObstacleDitherThreshold", 2.0f);
  const Ref<SceneObject> house = AddCube({0, 0, 4}, "Obstacle");
  const Ref<SceneObject> sign = AddCube({6, 0, 4}, "Toon", house);
  const Ref<SceneObject> lamp = AddCube({0.7f, 0, 1.5f}, "Obstacle");
  // A triangle that begins 0.1 m left of the line of sight and runs 10 m away from it. It is as
  // close to the camera as the lamp but large, so nearness alone must not remove it.
  AddAsset("Wall.mesh", "v 0 -3 0\nv 0 3 0\nv -10 0 0\nf 0 1 2\n");
  const Ref<SceneObject> wall = AddCube({-0.1f, 0, 1.5f}, "Obstacle");
  wall->Get<MeshRenderer>()->mesh = BuiltinAssets::I()->LoadNow<Mesh>("Wall.mesh");
  const Ref<SceneObject> neighbour = AddCube({1.5f, 0, 6}, "Obstacle");
  RunFrames(60);
  EXPECT_EQ(AlphaOf(*house), 0);
  EXPECT_EQ(AlphaOf(*sign), 0) << "it would float in the air";
  EXPECT_EQ(AlphaOf(*lamp), 0) << "it would fill the picture";
  EXPECT_EQ(AlphaOf(*wall), 1) << "only for the player's sake does something large give way";
  EXPECT_EQ(AlphaOf(*neighbour), 1);

  // Behind the player the house is no longer in the way. It must become opaque again and leave
  // nothing in its property block.
  house->SetPosition({0, 0, 9});
  RunFrames(60);
  EXPECT_EQ(AlphaOf(*house), 1);
  EXPECT_TRUE(house->Get<MeshRenderer>()->properties.IsEmpty());
}

// The material is loaded but no object uses it, so any further draw call is the warm-up's.
TEST_F(StageComponentsTest, TheWarmUpCompilesAMaterialThatNothingDraws) {
  Instantiate(ParseTemplate(R"({"components": {"ShaderWarmUp": {}}})"));
  RunFrames(2);
  const auto& device = static_cast<CountingDevice&>(*Gpu::CurrentDevice());
  // The counter keeps running over the frames, so only differences tell something. The two frames
  // before it let the warm-up deal with what was loaded already.
  const size_t before = device.drawCalls;
  const auto material = BuiltinAssets::I()->LoadNow<Material>("Effects/Dome.mat");
  RunFrames();
  const size_t after = device.drawCalls;
  EXPECT_GT(after, before);
  RunFrames();
  // The material was drawn for one frame only, and a warm-up that went on would cost time in each.
  EXPECT_EQ(device.drawCalls, after);
}

// The blue of sky and ground is compared in two directions: the one the probe starts with, which
// gives the sky, and straight down, which gives the ground.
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
  // An unknown name ends the awaited task with an exception and not with a null scene, so callers
  // have to catch it.
  EXPECT_THROW(Await(provider->LoadSceneAsync("Nowhere")), std::runtime_error);
}

// All four values are changed in the handler, but only two may reach the profile.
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
  // The 1.7 is brought down to 1 in the handler itself as well as in the profile.
  EXPECT_EQ(handler.motionBlur.intensity, 1);
  EXPECT_EQ(*profile.Get<MotionBlur>()->intensity, 1);
  // The profile keeps its own 3 and 0 although the handler holds 9 and 2.
  EXPECT_EQ(*profile.Get<DepthOfField>()->start, 3);
  EXPECT_EQ(*profile.Get<BlurVolume>()->blurSize, 0);
  // The balance goes into the fourth component of the gain.
  EXPECT_EQ(profile.Get<LiftGammaGain>()->gain.Value().w, 0.5f);
}

using ScreenCopyTest = PictureTest;

TEST_F(ScreenCopyTest, TheHookerKeepsItsCamerasPicture) {
  const Ref<SceneObject> camera = Instantiate(ParseTemplate(
      R"({"components": {"Camera": {"clear": "Color", "background": "#ff8000"}, "DepthBufferHooker": {}}})"));
  RunFrames();
  // The background covers the whole picture, so any pixel would do.
  EXPECT_THAT(camera->Get<DepthBufferHooker>()->ColorBuffer()->ReadPixels().At(5, 5), LooksLike(0xff8000));
  EXPECT_TRUE(camera->Get<DepthBufferHooker>()->DepthBuffer());
}

// Each kind must show the old picture over the new one at first, and must stop by itself.
TEST_F(ScreenCopyTest, EveryTransitionShowsTheFrozenFrameAndThenEnds) {
  const Ref<SceneObject> scene = Instantiate(ParseTemplate(R"({
    "components": {"Camera": {"clear": "Color"}, "ScreenTransitionEffect": {"targetImage": "**/Image", "playTime": 0.5}},
    "children": [{"components": {"RectTransform": {}, "Canvas": {}}, "children": [
      {"name": "Image", "active": false, "components": {"RectTransform": {}, "RawImage": {}}}]}]})"));
  ScreenTransitionEffect& transition = *scene->Get<ScreenTransitionEffect>();
  for (int kind = 0; kind < 4; ++kind) {
    transition.transitionType = static_cast<ScreenTransitionEffect::TransitionType>(kind);
    // A bright frame is what the transition gets to freeze. The background turns black only after
    // that, so a bright pixel below can come from the frozen picture alone.
    scene->Get<Camera>()->background = Color();
    transition.isPlaying = true;
    RunFrames();
    scene->Get<Camera>()->background = {0, 0, 0, 1};
    EXPECT_GT(NextPicture().At(32, 32).g, 200) << kind;
    // This is longer than the play time of 0.5 s, so the flag must have been reset by the effect
    // and the black background must be visible.
    RunFor(0.6);
    EXPECT_FALSE(transition.isPlaying);
    EXPECT_THAT(NextPicture().At(32, 32), LooksLike(0)) << kind;
  }
}

}  // namespace
}  // namespace Qel
