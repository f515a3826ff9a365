/*
 * Checks how a face turns expressions, blinks and lip movements into blend shape weights, and how
 * a bone takes its scale from the playing animation. The fixture builds a face from JSON settings;
 * its tests advance time through UpdateFacial and read the weights back from the renderer. The
 * bone test needs a whole body, because its rules look at the Animator's current state.
 */
#include "actor/BoneScale.h"
#include "actor/Face.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "engine/fields/Fields.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// The face of gang 2, whose mouth shape "a" has the index 18.
class FaceTest : public EngineTest {
 protected:
  static constexpr size_t MouthA = 18;
  static constexpr size_t MouthO = 22;

  FaceTest() {
    renderer->mesh = MakeAsset<Mesh>();
    face.blinkAnimation = Curve::Through({{0, 0}, {1, 1}, {2, 0}});
    face.facialSetting = MakeAsset<FacialSettings>();
    // Entries are placed by blend shape index. A -1 leaves that shape's weight alone, and shape 2,
    // which the closed eye does not list, keeps the default's 5.
    FromJson(Json::Parse(R"({"charId": 2, "idle": {"useDefault": true, "useBlinking": true,
      "faceDefault": {"blendWeights": [20, -1, 5]}, "faceEyeClosed": {"blendWeights": [100, -1]}}})"),
             *face.facialSetting, "test");
    face.InitFacial(renderer);
  }

  const Ref<SkinnedMeshRenderer> renderer = SceneObject::Create("Body")->Add<SkinnedMeshRenderer>();
  Face face;
};

TEST_F(FaceTest, ItBlinksUntilAStateHasNoExpression) {
  renderer->SetBlendShapeWeight(1, 7);
  face.ShowState(PlayerStateId::Idle);
  // The blink takes 2 seconds and repeats, so 2.5 seconds stand at 0.5 on the curve: 20 + (100 -
  // 20) * 0.5 = 60.
  face.UpdateFacial(2.5f);
  EXPECT_FLOAT_EQ(renderer->BlendShapeWeight(0), 60);
  EXPECT_EQ(renderer->BlendShapeWeight(1), 7);
  EXPECT_EQ(renderer->BlendShapeWeight(2), 5);
  face.ShowState(PlayerStateId::Walk);
  // Walk has no expression here, so the weights stay. A blink that ran on would reach its peak at
  // 3 seconds and give 100.
  face.UpdateFacial(0.5f);
  EXPECT_FLOAT_EQ(renderer->BlendShapeWeight(0), 60);
}

TEST_F(FaceTest, TheLipsShowEachVowelAndThenClose) {
  // Three characters share 0.3 seconds, so each step of 0.11 moves on by one. The question mark is
  // no vowel and shuts the mouth.
  face.SetLipSynch("a?o", 0.3f);
  for (const auto& [a, o] : {std::pair(80, 0), {0, 0}, {0, 80}, {0, 0}}) {
    face.UpdateFacial(0.11f);
    EXPECT_EQ(renderer->BlendShapeWeight(MouthA), a);
    EXPECT_EQ(renderer->BlendShapeWeight(MouthO), o);
  }
}

TEST(FacialBlendshapes, NamesAreNumberedByTheirGangsFace) {
  // The whole name must match, as mouth_up and mouth_u show, and the same shape can exist for one
  // gang and be -1 for another.
  const std::pair<const char*, int> cases[] = {{"ch_002_ds.mouth_up", 24},         {"ch_002_ds.mouth_u", 20},
                                               {"ch_001_gl.mouth_open", 32},       {"ch_001_gl.eyeball_unique02", 14},
                                               {"ch_003_an.eyeball_unique01", -1}, {"ch_004_cb.mouth_unique01", 32},
                                               {"ch_006_fh.mouth_unique01", -1},   {"ch_011_em.mouth_a", -1}};
  for (const auto& [name, index] : cases)
    EXPECT_EQ(FacialBlendshapes::GetFacialBlendshapeIndex(name, true, true), index) << name;
  EXPECT_EQ(FacialBlendshapes::GetFacialBlendshapeIndex("ch_002_ds.mouth_u", true, false), -1);
}

using BoneScaleTest = EngineTest;

TEST_F(BoneScaleTest, TheFirstRuleThatMatchesScalesTheBone) {
  AddAsset("Scales.asset",
           R"({"class": "BoneScaleAsset", "boneScales": [{"boneName": "Missing"}, {"boneName": "Fist", "animScale": [
    {"scale": [9, 9, 9], "animationTagNames": [""]}, {"scale": [2, 2, 2], "animationTagNames": ["attack"]},
    {"scale": [3, 3, 3], "animationNames": ["punch"]}]}]})");
  const Ref<SceneObject> body = Instantiate(ParseTemplate(R"({"children": [{"name": "Fist"}], "components": {
    "BoneScale": {"boneScaleAsset": "@Scales.asset"},
    "Animator": {"controller": {"layers": [{"states": [{"name": "idle"}, {"name": "punch", "tag": "attack"}]}]}}}})"));
  body->Get<BoneScale>()->Initialize();
  EXPECT_EQ(body->Child(0)->LocalScale().x, 1);
  // The punch fits the second rule by tag and the third by name; the earlier one wins, so the
  // scale is 2 and not 3.
  body->Get<Animator>()->Play("punch");
  RunFrames();
  EXPECT_EQ(body->Child(0)->LocalScale().x, 2);
}

}  // namespace Qel
