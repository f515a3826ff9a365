/*
 * Plays effects through Fx and its relatives with real content: small templates are written to
 * disk, packed, served over HTTP and loaded before a test begins. EffectManager then lends out
 * instances. A DestroyTimer of 1 s ends each use of "spark", which is why the tests wait 1.1 s
 * before they expect an instance to be free again. Puppet and Viewer play the actor and the
 * player, and Fader writes down the phases it was told to play.
 */
#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "engine/app/Application.h"
#include "render/effects/EffectManager.h"
#include "render/effects/HeldEffect.h"
#include "render/fx/Fx.h"
#include "render/fx/IFxActor.h"
#include "render/fx/IInOutHandler.h"
#include "shell/GameManager.h"
#include "tests/support/EngineTest.h"
#include "tools/homeserver/HomeServer.h"
#include "tools/pack/Packer.h"

namespace Qel {
namespace {

using namespace testing;
using namespace Game;
using enum FxBone::AttachType;

MATCHER_P(IsAt, place, fmt::format("is at {}, {}, {}", place.x, place.y, place.z)) {
  const Vec3 found = arg->Position();
  *result_listener << fmt::format("is at {}, {}, {}", found.x, found.y, found.z);
  return glm::distance(found, place) < 1e-4f;
}

// The order of the calls can be read from the string: "in out" means one start followed by one
// stop.
struct Fader : Component, IInOutHandler {
  void PlayIn(bool) override { phases += "in "; }
  void PlayOut(bool, int) override { phases += "out"; }
  std::string phases;
};
// The templates name this component in their JSON, so it has to be registered.
const Registered<Fader> registered;

struct Viewer : IFxPlayer {
  explicit Viewer(bool isLocal) : isLocal(isLocal) {}
  bool IsCockpitTargetPlayerLocal() const override { return isLocal; }
  bool isLocal;
};

// It stands at 10, 0, 0, and has two bones called "Hand".
struct Puppet : IFxActor {
  Puppet() { root->SetPosition({10, 0, 0}); }
  SceneObject& Root() override { return *root; }
  // Only "Hand" is known, and it gives two bones; any other name sends the effect to one of its
  // fallbacks.
  RecycledVector<Ref<SceneObject>> GetBonesByName(std::string_view name) override {
    return name == "Hand" ? hands : decltype(hands)();
  }
  Ref<SceneObject> GetDummyHipBone() override { return hip; }
  // Nothing is attached here. The list shows for which missing bones the actor was asked to take
  // the effect over later.
  void AddFxToBone(SceneObject&, const std::string& bone, FxBone::AttachType) override { awaited.push_back(bone); }
  float GetCharacterHeight() const override { return 1.8f; }
  float EffectScale() const override { return 3; }
  const IFxPlayer* FxPlayer() const override { return nullptr; }
  std::span<const UniqueEffectInfo> UniqueEffectInfos() const override { return infos; }

  Ref<SceneObject> root = SceneObject::Create("Puppet");
  Ref<SceneObject> hip = SceneObject::Create("Hip", root);
  RecycledVector<Ref<SceneObject>> hands{SceneObject::Create("Hand", root), SceneObject::Create("Hand", root)};
  std::vector<UniqueEffectInfo> infos;
  std::vector<std::string> awaited;
};

class EffectTest : public EngineTest {
 protected:
  // The order matters: the files must exist before they are packed, and the pack before it is
  // loaded.
  EffectTest() {
    KeepPaceWithTheOutside();
    folder.Write("content/served/groups.json", R"({"default": {"directories": ["Fx/"]}, "stage": {}})");
    // The tag "ManualPlayerOnly" occurs on a direct child and again one level deeper, to show how
    // far down it is heeded.
    folder.Write("content/served/default/Fx/spark.prefab", R"({
      "scale": [2, 2, 2], "components": {"DestroyTimer": {"duration": 1}},
      "children": [{"name": "Mine", "tag": "ManualPlayerOnly"},
                   {"name": "Theirs", "tag": "OtherThanManualPlayer"},
                   {"name": "Plain", "children": [{"name": "Deep", "tag": "ManualPlayerOnly"}]}]})");
    folder.Write("content/served/default/Fx/spark_a_b.prefab",
                 R"({"components": {"Fader": {}}, "children": [{"active": false, "components": {"Fader": {}}}]})");
    Pack(packing);
    Assets::UseServer("http://" + server.Address(), packing.catalogKey);
    // The load is awaited because Play doesn't wait for a template; one that is not loaded yields
    // no effect.
    Await(SceneObject::Create("Resources")->Add<ResourceManager>()->LoadAssetsInDir("Fx/"));
    SceneObject::Create("Effects")->Add<EffectManager>();
    bone->SetPose({0, 5, 0}, FromEuler({0, 90, 0}));  // its forward is the world's right
  }

  template <class Kind = Fx>
  static Kind Spark(std::string boneName = {}) {
    Kind fx;
    fx.fxPath = "Fx/spark";
    fx.boneName = std::move(boneName);
    return fx;
  }

  const PackOptions packing{.content = folder.path / "content", .output = folder.path / "packed"};
  // This is made before the constructor's body packs anything, so it is given a folder that fills
  // up afterwards. It reads the packing options and must stay declared below them.
  HomeServer server{{.content = packing.output, .masterData = {}}};
  Ref<SceneObject> bone = SceneObject::Create("Bone");
  Puppet puppet;
};

// The bone moves up by one and grows to three times its size after the effect was played, so each
// row shows what is followed and what is fixed at the start.
TEST_F(EffectTest, EachWayOfAttachingPlacesAndScalesIt) {
  // The template's scale 2 times the rate 2 makes 4, and 12 where the bone's 3 is taken over. The
  // offset of 1 becomes 2 by the rate, and points to the world's right where the bone's rotation
  // counts, as in {2, 5, 0}, or forward where it doesn't, as in {0, 6, 2}. A real child has its
  // offset of 1 scaled by the bone instead, which gives 3.
  const struct {
    bool isAttach;
    FxBone::AttachType type;
    Vec3 place;
    float scale;
  } cases[] = {
      {false, Hierarchy, {2, 5, 0}, 4},
      {true, Hierarchy, {3, 6, 0}, 12},  // the rate doesn't scale a child's offset
      {true, PositionOnly, {0, 6, 2}, 4},
      {true, PositionAndOffsetRotation, {2, 6, 0}, 4},
      {true, PositionAndScale, {0, 6, 2}, 12},
      {true, PositionAndOffsetRotationAndScale, {0, 6, 2}, 12},
  };
  for (const auto& [isAttach, type, place, scale] : cases) {
    SCOPED_TRACE(static_cast<int>(type));
    // The round before has left the bone raised and enlarged.
    bone->SetPosition({0, 5, 0});
    bone->SetLocalScale(Vec3(1));
    Fx fx = Spark();
    fx.isAttach = isAttach;
    fx.attachType = type;
    fx.positionOffset = {0, 0, 1};
    const Ref<SceneObject> effect = fx.Play(*bone, {.effectScaleRate = 2});
    bone->SetPosition({0, 6, 0});
    bone->SetLocalScale(Vec3(3));
    RunFrames();
    EXPECT_THAT(effect, IsAt(place));
    EXPECT_NEAR(effect->WorldScale().x, scale, 1e-4);
  }
}

// The same object is played for another player, for the local one, at a fixed place and under a
// parent, and each use must undo what the last one set.
TEST_F(EffectTest, AnInstanceIsUsedAgainWithoutATraceOfItsLastUse) {
  const Viewer local(true);
  const Viewer other(false);
  Fx fx = Spark();
  const Ref<SceneObject> effect = fx.Play(*bone, {.player = &other});
  const auto shows = [&](const char* part) { return effect->FindDeepChild(part)->IsActive(); };
  // "Deep" stays visible although its tag would hide it, because only the direct children are
  // sorted by player.
  EXPECT_TRUE(!shows("Mine") && shows("Theirs") && shows("Deep"));

  RunFor(1.1);
  fx.attachType = PositionOnly;
  EXPECT_EQ(fx.Play(*bone, {.player = &local}), effect);
  EXPECT_TRUE(shows("Mine") && !shows("Theirs") && !effect->Parent());

  RunFor(1.1);
  // A self-managed effect is taken while the pooled instance is free, yet the next call still gets
  // that instance: the two don't share a pool. The call after it finds the instance busy and needs
  // a new one.
  const Ref<SceneObject> own = fx.Play(Vec3(), {.selfManageFx = true});
  EXPECT_EQ(fx.Play(Vec3(1, 2, 3), {}), effect);
  EXPECT_NE(fx.Play(Vec3(), {}), effect);
  RunFor(0.5);
  EXPECT_THAT(effect, IsAt(Vec3(1, 2, 3)));
  RunFor(0.6);
  // Both had their time, but only the pooled instance is kept.
  EXPECT_TRUE(effect && !own);

  fx.attachType = Hierarchy;
  const Ref<SceneObject> parent = SceneObject::Create("Parent");
  EXPECT_EQ(fx.Play(*parent, {}), effect);
  RunFor(1.1);
  // By now the effect has ended and left its parent. Had it stayed below it, the pool would lose
  // the instance here.
  DestroyNow(parent);
  EXPECT_TRUE(effect) << "an unused instance went with its last parent";
}

// A pooled object outlives its uses, so a plain reference can't tell that it now shows somebody
// else's effect. A hold is tied to one use and turns empty when the next one begins.
TEST_F(EffectTest, AHoldEndsWhenTheInstanceIsUsedAgain) {
  const Ref<SceneObject> effect = Spark().Play(Vec3(), {});
  const HeldEffect first(*effect);
  EXPECT_EQ(first.Get(), effect);

  RunFor(1.1);
  ASSERT_EQ(Spark().Play(Vec3(), {}), effect);
  EXPECT_FALSE(first.Get());
  EXPECT_EQ(HeldEffect(*effect).Get(), effect);
}

TEST_F(EffectTest, WithoutATemplateOrOnAServerNoEffectIsMade) {
  Fx fx;
  fx.sePath = "bang";
  // The variant alone would name a loaded template, but an Fx without a path of its own makes
  // nothing of it.
  EXPECT_FALSE(fx.Play(Vec3(1, 0, 0), {}, "Fx/spark"));
  EXPECT_TRUE(Spark().Play(Vec3(), {}, "_missing"));  // a missing variant falls back on the effect
  EXPECT_THAT(Spark().Play(nullptr, false), IsEmpty());
  // This comes last because it stops every effect from here on.
  Application::I()->isServer = true;
  EXPECT_THAT(Spark().Play(&puppet, false), IsEmpty());
}

TEST_F(EffectTest, BadRequestsAreLoggedOnceAndLeaveThePoolWorking) {
  EffectManager& manager = *EffectManager::I();
  for (int round = 0; round < 2; ++round) {
    const Ref<SceneObject> parent = SceneObject::Create("Parent");
    ASSERT_TRUE(manager.CreateEffect("Fx/spark", parent));
    // The parent goes while the effect still plays, so this instance is lost with it.
    DestroyNow(parent);
    int made = 0;
    for (int i = 0; i < 1000; ++i) made += bool(manager.CreateEffect("Fx/spark", nullptr));
    // The full number is reached although one instance was just lost, so a lost one gives its
    // place back. The second round shows the same for those that ran out in time.
    EXPECT_EQ(made, EffectManager::MostTimedInstances);
    EXPECT_FALSE(manager.CreateEffect("Fx/missing", nullptr));
    RunFor(1.1);
  }
  const std::string log = LogText();
  for (const char* report : {"destroyed with its parent", "plays too often", "is not loaded"}) {
    EXPECT_THAT(log, HasSubstr(report));
    // The first and the last occurrence are the same, so the second round has added no further
    // report.
    EXPECT_EQ(log.find(report), log.rfind(report)) << report;
  }
}

// A named bone is used wherever it occurs. Without a name the effect goes to half the actor's
// height, 1.8 / 2 = 0.9, and a name that is not found leads to the hip.
TEST_F(EffectTest, OnAnActorItFindsItsBonesOrTheNextBest) {
  const Effects onHands = Spark("Hand").Play(&puppet, false);
  ASSERT_THAT(onHands, SizeIs(2));
  EXPECT_EQ(onHands[1]->Parent(), puppet.hands[1]);
  // The template's scale 2 times the actor's effect scale 3.
  EXPECT_EQ(onHands[1]->LocalScale(), Vec3(6));

  EXPECT_THAT(Spark().Play(&puppet, false), ElementsAre(IsAt(Vec3(10, 0.9, 0))));
  EXPECT_THAT(Spark("Character1_Reference").Play(&puppet, false), ElementsAre(IsAt(Vec3(10, 0, 0))));
  EXPECT_EQ(Spark("Tail").Play(&puppet, false).at(0)->Parent(), puppet.hip);

  FxExt beside = Spark<FxExt>("Wing");
  // The position counts only with playIfBoneNull; before that the effect just hangs on the root.
  beside.posIfBoneNull = {0, 0, 4};
  EXPECT_EQ(beside.Play(&puppet, false).at(0)->Parent(), puppet.root);
  beside.playIfBoneNull = true;
  EXPECT_THAT(beside.Play(&puppet, false), ElementsAre(IsAt(Vec3(10, 0, 4))));
  // A plain Fx asks the actor to watch for its missing bone. FxExt has its own answer, so "Wing"
  // is not in the list.
  EXPECT_THAT(puppet.awaited, ElementsAre("Tail"));
}

// The variant is built in the order of the Fx's own options, from those that the actor lists too:
// "_a" and "_b" stay, "_x" drops out, and "_a_b" is added to the path. The key also replaces the
// bones, so "nothing", which is known but has none, gives no effect, while an unknown key changes
// nothing.
TEST_F(EffectTest, AnActorChoosesBonesAndVariantForTheKeysThatItKnows) {
  puppet.infos = {{"aura", {{.boneName = "Hand"}}, {"_b", "_a"}}, {"nothing", {}, {}}};
  ActorFx fx = Spark<ActorFx>();
  fx.options = {"_a", "_x", "_b"};
  const auto namesFor = [&](std::string key) {
    fx.uniqueEffectKey = std::move(key);
    std::vector<std::string> names;
    for (const Ref<SceneObject>& effect : fx.Play(&puppet, false)) names.push_back(effect->Path());
    return names;
  };
  EXPECT_THAT(namesFor("aura"), AllOf(SizeIs(2), Each("Puppet/Hand/spark_a_b(Clone)")));
  EXPECT_THAT(namesFor("nothing"), IsEmpty());
  EXPECT_THAT(namesFor("unknown"), ElementsAre("Puppet/spark(Clone)"));
}

TEST_F(EffectTest, StoppingPlaysOutWhatCanAndDestroysTheRest) {
  Fx fading = Spark();
  fading.fxPath += "_a_b";
  const Effects played{fading.Play(*bone, {}), Spark().Play(*bone, {}), Spark().Play(*bone, {})};
  // Stop must cope with an effect that has already gone.
  DestroyNow(played[1]);
  // Stop empties the list it is given, so it gets a copy and the checks keep theirs.
  Effects held = played;
  Fx::Stop(held, true);
  RunFrames();
  EXPECT_THAT(held, IsEmpty());
  // The one without a fade is gone at once. The fading one lives on, released from its bone but
  // still at the bone's place.
  EXPECT_FALSE(played[2] || played[0]->Parent());
  EXPECT_THAT(played[0], IsAt(Vec3(0, 5, 0)));
  // One of the two faders sits on an inactive child, and it must have got both calls as well.
  for (const Ref<Fader>& fader : played[0]->GetAllInChildren<Fader>(Inactive::Include)) {
    EXPECT_EQ(fader->phases, "in out");
  }
}

}  // namespace
}  // namespace Qel
