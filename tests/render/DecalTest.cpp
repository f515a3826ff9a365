/*
 * Views one bullet hole through an orthographic camera from its front and then from its back, and
 * tells from the middle pixel whether it was drawn.
 */
#include "engine/assets/BuiltinAssets.h"
#include "render/decals/DecalManager.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

// The camera may stand in the wall.
TEST_F(PictureTest, ABulletHoleIsSeenFromItsFrontAlone) {
  const Ref<SceneObject> camera = Instantiate(ParseTemplate(R"({"position": [0, 0, -1], "components": {
      "Camera": {"clear": "Color", "background": "#0000ff", "orthographic": true, "orthographicSize": 0.1}}})"));
  const Ref<SceneObject> hole = Instantiate(BuiltinAssets::I()->LoadNow<Template>("BulletHoles/Decal.prefab"));
  hole->Get<Decal>()->SetMaterial(Game::StageMaterial::Default);
  hole->Get<Decal>()->BuildDecal(nullptr);
  // Any pixel that is not the blue of the background counts as the hole, whatever its own colour.
  const auto isSeen = [this] { return !testing::Value(NextPicture().At(32, 32), LooksLike(0x0000ff)); };
  EXPECT_TRUE(isSeen());
  // Turned half round, the camera still points at the hole, so an empty picture is not for want of
  // aim.
  camera->SetPose({0, 0, 1}, FromEuler({0, 180, 0}));
  EXPECT_FALSE(isSeen());
}

}  // namespace
}  // namespace Qel
