/*
 * Checks that the shader override tool changes a figure's look without touching the materials it
 * shares with others. The tool finds its target by itself, puts changed copies into the renderer
 * and hands the shared ones back when switched off.
 */
#include "devtools/OverrideActorShaderParameter.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using ShaderOverrideTest = EngineTest;

TEST_F(ShaderOverrideTest, ItWritesIntoCopiesAndGivesTheMaterialsBack) {
  const Ref<SceneObject> figure = Instantiate(ParseTemplate(
      R"({"children": [{"components": {"SkinnedMeshRenderer": {"materials": ["@Materials/Toon.mat"]}}}]})"));
  const Renderer& renderer = *figure->GetInChildren<SkinnedMeshRenderer>();
  const AssetRef<Material> shared = renderer.materials[0];
  const Ref<SceneObject> tool = Instantiate(ParseTemplate(R"({"components": {"OverrideActorShaderParameter": {
    "shaderIntParameter": {"key": "_Glow", "value": 3}, "shaderFloatParameters": [{"key": "_Glow", "value": 7}]}}})"));
  RunFrames(2);
  EXPECT_EQ(tool->Get<OverrideActorShaderParameter>()->target, figure);
  // Both parameters write _Glow, 3 as an int and 7 as a float; the float is the one that stays.
  EXPECT_EQ(renderer.materials[0]->GetFloat("_Glow"), 7);
  EXPECT_NE(shared->GetFloat("_Glow"), 7);

  tool->SetActive(false);
  EXPECT_EQ(renderer.materials[0].Get(), shared.Get());
}

}  // namespace
}  // namespace Qel
