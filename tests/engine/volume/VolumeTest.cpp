/*
 * Places volumes in a scene and reads how their settings blend for a camera, using Frost, an
 * effect that exists just for these tests. Blended() asks the camera's stack anew on each call, so
 * a change to a volume shows without a frame in between. Parameters that no volume overrides read
 * as the defaults declared in Frost.
 */
#include "engine/assets/BuiltinAssets.h"
#include "engine/render/Camera.h"
#include "engine/volume/VolumeStack.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::HasSubstr;

enum class Season { Summer, Winter };

struct Frost : VolumeComponent {
  // Starts at 0 and is held within 0 to 10.
  VolumeParameter<float> amount{this, "amount", 0, 0, 10};
  VolumeParameter<int> flakes{this, "flakes", 2};
  VolumeParameter<Color> color{this, "color"};
  VolumeParameter<bool> sparkles{this, "sparkles"};
  VolumeParameter<Season> season{this, "season"};
};
const RegisteredVolumeComponents<Frost> registered;

class VolumeTest : public EngineTest {
 protected:
  Ref<Volume> AddVolume(std::string_view fields) {
    return Instantiate(ParseTemplate(fmt::format(R"({{"components": {{"Volume": {}}}}})", fields)))->Get<Volume>();
  }
  const Frost& Blended() const { return VolumeStack::Of(*camera).Get<Frost>(); }

  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
};

TEST_F(VolumeTest, BlendsOverriddenParametersByPriorityAndWeight) {
  const Ref<Volume> upper = AddVolume(R"({"priority": 1, "weight": 0.25, "profile": {"Frost":
      {"amount": 8, "flakes": 6, "sparkles": true, "season": "Winter"}}})");
  const Ref<Volume> lower = AddVolume(R"({"weight": 7, "profile": {"Frost": {"amount": 4, "color": "#ff0000"}}})");
  // The weight of 7 counts as 1, so lower gives 4 and upper goes a quarter of the way on to 8,
  // which makes 5. Flakes go from the default 2 a quarter of the way to 6. The bool and the enum
  // can't be mixed and switch even at this partial weight.
  EXPECT_EQ(*Blended().amount, 5);
  EXPECT_EQ(*Blended().flakes, 3);
  EXPECT_EQ(*Blended().color, Color::Hex(0xff0000));
  EXPECT_TRUE(*Blended().sparkles);
  EXPECT_EQ(*Blended().season, Season::Winter);

  // Now applied last and at full weight, lower hides upper's amount.
  lower->priority = 2;
  EXPECT_EQ(*Blended().amount, 4);
  upper->weight = 0;
  EXPECT_FALSE(*Blended().sparkles);
  lower->Profile()->Get<Frost>()->active = false;
  EXPECT_EQ(VolumeStack::Of(*camera).Find<Frost>(), nullptr);
  EXPECT_EQ(*Blended().amount, 0);
}

TEST_F(VolumeTest, ACameraFollowsTheEnabledVolumesOfItsLayers) {
  const Ref<Volume> volume = AddVolume(R"({"profile": {"Frost": {"amount": 4}}})");
  camera->volumeMask = LayerMask::Of(5);
  EXPECT_EQ(*Blended().amount, 0);
  volume->object->SetLayer(5);
  EXPECT_EQ(*Blended().amount, 4);
  volume->SetEnabled(false);
  EXPECT_EQ(*Blended().amount, 0);
}

TEST_F(VolumeTest, ItsOwnCopyLeavesTheSharedProfileAlone) {
  AddAsset("Cold.volume", R"({"Frost": {"amount": 4}})");
  const Ref<Volume> volume = AddVolume(R"({"profile": "@Cold.volume"})");
  // In the volume's own copy amount is already overridden, by the asset, but flakes is not. So
  // Set() shows for amount, cut to 10, and not for flakes.
  const Ref<Frost> own = volume->Profile()->Get<Frost>();
  own->amount.Set(99);
  own->flakes.Set(7);
  EXPECT_EQ(*Blended().amount, 10);
  EXPECT_EQ(*Blended().flakes, 2) << "a plain write doesn't override";
  own->flakes.Override(7);
  own->amount.Set(NAN);
  EXPECT_EQ(*Blended().flakes, 7);
  EXPECT_EQ(*Blended().amount, 10);

  volume->SetProfile(nullptr);
  EXPECT_EQ(*Blended().amount, 4);
  RunFrames();
  EXPECT_FALSE(own);
}

TEST_F(VolumeTest, AMistakeCostsOnlyItsPlace) {
  AddVolume(R"({"profile": {"Thaw": {}, "Frost": {"amount": 3, "flakes": "many", "size": 1}}})");
  // Three errors, in the order of the text; the valid amount still applies, and flakes keeps its
  // default.
  EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("Thaw"), HasSubstr("Frost.flakes"), HasSubstr("size")));
  EXPECT_EQ(*Blended().amount, 3);
  EXPECT_EQ(*Blended().flakes, 2);
}

}  // namespace
}  // namespace Qel
