/*
 * Checks what scene rendering decides before any pixel exists: screen coordinates, culling,
 * batching, skinning and how often the main camera draws. Where draws matter, CountFrame() puts a
 * fresh CountingDevice in place of the current one, runs the frame and returns its counters. The
 * cubes share one mesh and one material unless a test changes that, so differences in the counts
 * come from what the test has set up.
 */
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"
#include "engine/render/CullingGroup.h"
#include "engine/render/RenderPipeline.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;

MATCHER_P(IsNear, wanted, "") { return glm::distance(arg, wanted) < 1e-3f; }

class RenderSceneTest : public EngineTest {
 protected:
  // The cover test depends on this tag, since a cover holds back the main camera.
  RenderSceneTest() { camera->object->tag = Camera::MainTag; }

  template <class T = MeshRenderer>
  Ref<T> AddCube(const Vec3& position) {
    const Ref<T> renderer = SceneObject::Create("Cube")->Add<T>();
    renderer->object->SetPosition(position);
    renderer->mesh = cube;
    renderer->materials = {material};
    return renderer;
  }

  CountingDevice CountFrame() {
    // A new device starts its counters at zero, so calls do not add up. The result is a copy,
    // because the next call replaces the device.
    Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
    camera->antiAliasing = AntiAliasing::None;
    RunFrames();
    return static_cast<CountingDevice&>(*Gpu::CurrentDevice());
  }

  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  const AssetRef<Mesh> cube = Mesh::Placeholder();
  const AssetRef<Material> material = Material::OfShader("Toon");
};

TEST_F(RenderSceneTest, ScreenPointsAgreeWithTheMatricesAndLeadBack) {
  camera->object->SetPose({1, 2, 3}, FromEuler({10, 40, 5}));
  const Vec3 point = camera->object->PointToWorld({1, -2, 8});
  for (const bool orthographic : {false, true}) {
    camera->orthographic = orthographic;
    const Vec4 clip = camera->Projection() * camera->View() * Vec4(point, 1);
    const Vec3 onScreen = camera->WorldToScreen(point);
    // Dividing by w gives -1 to 1, and halving and adding 0.5 gives 0 to 1. The third value is the
    // distance along the camera's view, the 8 of the local point above.
    EXPECT_THAT(camera->WorldToViewport(point), IsNear(Vec3(Vec2(clip) / clip.w * 0.5f + 0.5f, 8)));
    EXPECT_THAT(camera->ScreenToWorld(onScreen), IsNear(point));
    const Ray ray = camera->ScreenToRay(onScreen);
    EXPECT_THAT(ray.At(glm::distance(ray.origin, point)), IsNear(point));
  }
}

TEST_F(RenderSceneTest, BehindACoverTheMainCameraDrawsOnlyNowAndThen) {
  AddCube({0, 0, 5});
  const auto picturesIn = [&](int frames) {
    int pictures = 0;
    for (; frames > 0; --frames) pictures += CountFrame().drawCalls > 0;
    return pictures;
  };
  const Ref<SceneObject> cover = SceneObject::Create("Cover");
  RenderPipeline::I()->cover = cover;
  EXPECT_EQ(picturesIn(30), 2);
  // The pipeline's cover is not reset by hand: its destruction alone has to bring back a picture
  // in every frame.
  DestroyNow(cover);
  EXPECT_EQ(picturesIn(3), 3);
}

TEST_F(RenderSceneTest, WhatIsAlikeIsOneDrawAndWhatIsOutOfViewNone) {
  const AssetRef<Material> other = material->Copy();
  // Two materials in turn make two draws of ten cubes each. The cube with its own properties below
  // needs a third, which makes 21 instances; those behind, disabled or on the masked layer add
  // none.
  for (int i = 0; i < 20; ++i) AddCube({0, 0, 5 + i})->materials = {i % 2 ? material : other};
  AddCube({0, 0, 9})->properties.Set("_Color", Color());
  const Ref<MeshRenderer> behind = AddCube({0, 0, -5});
  AddCube({0, 0, 5})->SetEnabled(false);
  AddCube({0, 0, 5})->object->SetLayer(Layers::UI);
  camera->cullingMask = ~LayerMask::Of(Layers::UI);

  const CountingDevice counts = CountFrame();
  EXPECT_EQ(counts.drawCalls, 3);
  EXPECT_EQ(counts.instances, 21);
  EXPECT_FALSE(behind->IsVisible());
  // The centre stays behind the camera, but at twelve times the size the cube reaches into view,
  // so culling must go by bounds.
  behind->object->SetLocalScale(Vec3(12));
  RunFrames();
  EXPECT_TRUE(behind->IsVisible());
  camera->isolated = behind->object;
  EXPECT_EQ(CountFrame().instances, 1);
}

TEST_F(RenderSceneTest, OwnCopiesAreMadeOnceAndLeaveTheSharedAlone) {
  const Ref<MeshRenderer> renderer = AddCube({0, 0, 5});
  const AssetRef<Material> own = renderer->OwnMaterial();
  EXPECT_NE(own, material);
  EXPECT_EQ(renderer->OwnMaterial(), own);
  // A copy of the object must make its own material and not take over the one that its model owns.
  EXPECT_NE(Instantiate(*renderer->object)->Get<MeshRenderer>()->OwnMaterial(), own);

  // Emptied on the renderer's own mesh, so it draws nothing, while the copy made above still draws
  // the shared cube: one instance.
  renderer->OwnMesh()->SetSubMesh(0, {});
  EXPECT_EQ(CountFrame().instances, 1);
}

TEST_F(RenderSceneTest, BonesAndBlendShapesBendTheMesh) {
  const auto skinned = AddCube<SkinnedMeshRenderer>({7, 0, 0});
  skinned->mesh = MakeAsset<Mesh>(MeshData::Parse(R"(
    bone Root 0 0 0
    bone Elbow 0 1 0
    v 0 0 0
    w 1 1
    v 0 2 0
    w 0 1 1 1
    v 0 2 0
    f
    shape Longer
    d 1 0 2 0)"));
  const Ref<SceneObject> elbow = SceneObject::Create("Elbow", skinned->object);
  elbow->SetLocalPose({0, 1, 0}, FromEuler({90, 0, 0}));
  skinned->bones = {skinned->object, elbow};
  skinned->SetBlendShapeWeight(0, 50);
  // A w line holds for the vertices after it, so vertex 1 belongs wholly to the elbow. Half of the
  // shape's 2 metres lifts it from y = 2 to 3, which is 2 above the elbow; the quarter turn lays
  // those 2 along z.
  EXPECT_THAT(skinned->Bake()[1].position, IsNear(Vec3(0, 1, 2)));
  // Two equal weights count half each: (0, 2, 0) from the root and (0, 1, 1) from the elbow meet
  // at (0, 1.5, 0.5).
  EXPECT_THAT(skinned->Bake()[2].position, IsNear(Vec3(0, 1.5f, 0.5f)));

  DestroyNow(elbow);
  // A destroyed bone leaves its vertices in their rest place, here with the shape still added.
  EXPECT_THAT(skinned->Bake()[1].position, IsNear(Vec3(0, 3, 0)));
  skinned->mesh->SetData(cube->Data());
  EXPECT_EQ(skinned->Bake().size(), cube->Data().positions.size());
}

TEST_F(RenderSceneTest, ACullingGroupReportsEachSphereAtFirstAndThenItsChanges) {
  using Report = std::tuple<size_t, int, bool>;
  std::vector<Report> reports;
  const auto nextReports = [&] {
    RunFrames();
    // Hands over the reports and leaves the list empty, so each call returns only what its own
    // frame brought.
    return std::exchange(reports, {});
  };
  const Own<CullingGroup> group = MakeOwn<CullingGroup>();
  group->distances = {10, 20};
  group->stateChanged.Add(listener.Get(), [&](size_t index, CullingGroup::State state) {
    reports.emplace_back(index, state.band, state.visible);
  });
  // Bands go by the sphere's nearest point: 10.5 less a radius of 1 is 9.5, still inside the first
  // distance of 10. The second sphere is 14 away, in band 1, and behind the camera.
  group->Add({{0, 0, 10.5f}, 1});
  group->Add({{0, 0, -15}, 1});
  EXPECT_THAT(nextReports(), ElementsAre(Report(0, 0, true), Report(1, 1, false)));

  // The last sphere moves to index 0 and takes its known state along, so nothing is reported until
  // it is really moved.
  group->RemoveBySwapBack(0);
  EXPECT_THAT(nextReports(), ElementsAre());
  group->Set(0, {{0, 0, 30}, 1});
  EXPECT_THAT(nextReports(), ElementsAre(Report(0, 2, true)));
}

}  // namespace
}  // namespace Qel
