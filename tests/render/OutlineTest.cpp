/*
 * Draws outlines round a cube that a wall hides from the camera, and judges them by single pixels
 * of the picture. The pixel at 43 lies just outside the figure and shows the line, 32 is its
 * middle and must stay free, and 48 is too far out. The wall fills the whole view in black, so
 * whatever is not black was drawn through it. A last test compiles the shaders that these scenes
 * don't reach.
 */
#include "engine/assets/BuiltinAssets.h"
#include "engine/render/Camera.h"
#include "render/outline/OutlineFx.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

using namespace testing;

constexpr Color Red{1, 0, 0, 1};

// One metre is ten pixels. The figure covers the pixels 22 to 42, behind a black wall.
class OutlineTest : public PictureTest {
 protected:
  // The members below look into this scene and must stay declared after it. The figure carries a
  // disabled chest component, which one test switches on.
  Ref<SceneObject> scene = Instantiate(ParseTemplate(R"({
    "components": {"Volume": {"profile": {"OutlineFxVolume": {"selectionType": "Solid", "controlValue": 1, "lineWidthValue": 16}}},
                   "OutlineController": {}, "OutlineFx": {}, "TreasureChestSilhouette": {}, "DrawInstancedMeshManager": {},
                   "CharaOutline": {"outlineMaterial": "@Effects/CharaOutline.mat"}},
    "children": [
      {"tag": "MainCamera", "position": [0, 0, -10], "name": "Camera",
       "components": {"Camera": {"orthographic": true, "orthographicSize": 3.2, "antiAliasing": "None"}}},
      {"name": "Figure", "scale": [2, 2, 2],
       "components": {"MeshRenderer": {"mesh": "@Meshes/Cube.mesh", "materials": ["@Materials/Toon.mat"]},
                      "RegisterDrawInstancedMesh": {"enabled": false, "mesh": "@Meshes/Cube.mesh", "material": "@Effects/ChestSilhouette.mat"}}},
      {"name": "Wall", "position": [0, 0, -3], "scale": [9, 9, 1],
       "components": {"MeshRenderer": {"mesh": "@Meshes/Cube.mesh", "materials": ["@Materials/Toon.mat"]}}}]})"));
  Ref<OutlineController> controller = scene->Get<OutlineController>();
  Ref<Renderer> figure = scene->FindChild("Figure")->Get<Renderer>();
  Ref<Renderer> wall = scene->FindChild("Wall")->Get<Renderer>();

  OutlineTest() {
    // Black makes every pixel without a line read as 0.
    wall->properties.Set("_Color", Color{0, 0, 0, 1});
    RunFrames();
  }
};

TEST_F(OutlineTest, TheLineShowsThroughAWallUnlessThatIsAnExcluder) {
  // With false as its last argument the addition waits for UpdateRenderers, so the first picture
  // has no line yet. The tests below pass true and do without that call. The result tells whether
  // the renderer was new.
  EXPECT_TRUE(controller->AddRenderer(figure, Red, 1, false, false));
  EXPECT_FALSE(controller->AddRenderer(figure, Red, 1, false, false));
  EXPECT_THAT(NextPicture().At(43, 32), LooksLike(0));

  controller->UpdateRenderers();
  const Image picture = NextPicture();
  EXPECT_THAT(picture.At(43, 32), LooksLike(0xff0000));
  EXPECT_THAT(picture.At(32, 32), LooksLike(0));
  EXPECT_THAT(picture.At(48, 32), LooksLike(0));
  // The outline adds its own layer and must keep the renderer's first one.
  EXPECT_EQ(figure->renderingLayerMask, 1 | OutlineLayers::Other);

  controller->AddExcluder(wall, true);
  // The line is now hidden where the wall stands before it, and the black of the wall is back.
  EXPECT_THAT(NextPicture().At(43, 32), LooksLike(0));
}

TEST_F(OutlineTest, ABlendRunsOnceAlongTheRulesCurve) {
  // The curve stays at 1 for 0.1 s, so the blend colour shows in full during that time and the
  // line's own colour afterwards, with no mixture that would be hard to compare.
  OutlineRules::I()->highlightBlendCurve = Curve::Through({{0, 1}, {0.1f, 1}});
  controller->AddRenderer(figure, Red, 1, Color{0, 0, 1, 1}, 1, true);
  EXPECT_THAT(NextPicture().At(43, 32), LooksLike(0x0000ff));
  RunFor(0.15);
  // The renderer is still listed, so adding it once more must not start the blend again; the line
  // would turn blue if it did.
  EXPECT_FALSE(controller->AddRenderer(figure, Red, 1, Color{0, 0, 1, 1}, 1, false));
  EXPECT_THAT(NextPicture().At(43, 32), LooksLike(0xff0000));
}

TEST_F(OutlineTest, ABlinkingLineComesAndGoes) {
  controller->AddRenderer(figure, Red, 1, true, true);
  int shown = 0;
  constexpr int Pictures = 40;
  for (int i = 0; i < Pictures; ++i) {
    const Image picture = NextPicture();
    EXPECT_THAT(picture.At(32, 32), LooksLike(0)) << "it has no inside";
    // Only a fully red pixel adds 1, so a half faded line counts as not shown.
    shown += picture.At(43, 32).r / 255;
  }
  // Where in its blinking the first picture falls doesn't matter: some of the 40 must have the
  // line and some must not.
  EXPECT_GT(shown, 0);
  EXPECT_LT(shown, Pictures);
}

TEST_F(OutlineTest, TheBlurredLooksAlsoKeepTheInsideFree) {
  controller->AddRenderer(figure, Red, 1, false, true);
  for (const auto look : {OutlineFxVolume::HighlightType::Glow, OutlineFxVolume::HighlightType::Cutout}) {
    controller->outlineFxVolume->selectionType.Override(look);
    const Image picture = NextPicture();
    // Blurring takes away part of the red, so a clear share of it is enough here.
    EXPECT_GT(picture.At(43, 32).r, 100);
    EXPECT_THAT(picture.At(32, 32), LooksLike(0));
  }
}

TEST_F(OutlineTest, AChestShowsItsLineThroughAWall) {
  OutlineRules::I()->treasureChestScale = 16;
  // This switches on the component that the scene leaves disabled. The line then comes from the
  // registered mesh, without a call to the outline controller.
  for (const Ref<Component>& component : figure->object->GetAll<Component>()) component->SetEnabled(true);
  const Image picture = NextPicture();
  EXPECT_THAT(picture.At(43, 32), LooksLike(0xffd23f));
  EXPECT_THAT(picture.At(32, 32), LooksLike(0));
}

// A shader is compiled when it is first drawn, so a mistake in a rare one would otherwise show only in a battle.
TEST_F(OutlineTest, EveryPassOfTheScreenShadersCompiles) {
  RunFrames();
  for (const char* name :
       {"Hidden/OutlineHighlight_SRP", "Hidden/FastBlur", "Hidden/CharaOutline", "Hidden/Custom/Streak",
        "Hidden/Custom/Grayscale", "Hidden/PostProcessing/Custom/AnalogGlitch", "Hidden/Image/Grayscale",
        "Hidden/Image/Distorting", "Hidden/Image/Dissolve", "ComicEffect", "Dome", "RangeIndicator"}) {
    const AssetRef<Shader> shader = Shader::Find(name);
    // A placeholder must not pass for the shader, or a missing one would go unnoticed.
    ASSERT_TRUE(shader && !shader->IsPlaceholder()) << name;
    for (size_t pass = 0; pass < shader->PassCount(); ++pass) {
      // Asking for the pass on the device forces it to be compiled without drawing anything.
      EXPECT_TRUE(shader->OnDevice(*Gpu::CurrentDevice(), pass, "")) << name << " " << pass;
    }
  }
}

}  // namespace
}  // namespace Qel
