/*
 * Plays small controllers and clips written as JSON on a doll of a few objects and checks what
 * they do to poses, fields, states and events. The fixture builds the doll with an Animator and a
 * Sign, whose fields are the targets of tracks and whose functions are the targets of events.
 * Tests then advance either the Animator alone, by a chosen time, or the whole engine by frames of
 * a sixtieth of a second. Clips that hold an object at a fixed x make the weight of a state
 * readable from a position.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/IAnimatedFields.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/frame/Time.h"
#include "engine/render/MeshRenderer.h"
#include "tests/support/EngineTest.h"

namespace Qel {

using testing::ElementsAre;
using testing::HasSubstr;

struct Glow {
  void Fields(FieldVisitor& f) { f("strength", strength); }
  float strength = 0;
};

class Sign : public Component, public IAnimatedFields {
 public:
  void Fields(FieldVisitor& f) override {
    f("color", color);
    f("count", count);
    f("text", text);
    f("glow", glow);
    f("weights", weights);
    f("note", note);
    f.Function("Ring", &Sign::Ring);
    f.Function("Vanish", &Sign::Vanish);
  }
  // Counts the notices, so that a test can tell whether an update wrote anything.
  void OnFieldAnimated() override { ++changes; }
  void Ring() { ++rings; }
  // Destroys the object at once, in the middle of the update that fired the event.
  void Vanish() { DestroyNow(object); }

  Color color;
  int count = 0;
  std::string text;
  Glow glow;
  std::vector<float> weights;
  AssetRef<TextAsset> note;
  int changes = 0;
  int rings = 0;
};
const Registered<Sign> registered;

class AnimatorTest : public EngineTest {
 protected:
  // A tree of Body, Body/Arm and Leg, with this controller.
  void Make(std::string_view controller) {
    root = Instantiate(ParseTemplate(fmt::format(
        R"({{"name": "Doll", "components": {{"Sign": {{}}, "Animator": {{"controller": {}}}}},
             "children": [{{"name": "Body", "children": [{{"name": "Arm"}}]}}, {{"name": "Leg"}}]}})",
        controller)));
    animator = root->Get<Animator>();
    sign = root->Get<Sign>();
  }
  void MakeWithClip(std::string_view clip) {
    // The second state has no clip, so playing it leaves everything uncovered.
    Make(fmt::format(R"({{"layers": [{{"states": [{{"name": "only", "clip": {}}}, {{"name": "empty"}}]}}]}})", clip));
  }
  // A clip file that holds Leg and Arm at this x.
  void AddHold(const std::string& name, float x, float length = 1, bool loop = false) {
    // A single key at 0 holds its value for the whole clip. Leg is found by its path, Arm at any
    // depth through the wildcard.
    AddAsset(name + ".anim", fmt::format(R"({{"length": {1}, "loop": {2}, "tracks": {{
        "Leg": {{"position.x": [[0, {0}]]}}, "**/Arm": {{"position.x": [[0, {0}]]}}}}}})",
                                         x, length, loop));
  }
  float X(std::string_view name) const { return root->FindDeepChild(name)->LocalPosition().x; }

  Ref<SceneObject> root;
  Ref<Animator> animator;
  Ref<Sign> sign;
};

TEST_F(AnimatorTest, AClipWritesPosesSwitchesAndFields) {
  AddAsset("note.txt", "hello");
  MakeWithClip(R"({"frameRate": 2, "tracks": {
      "Body": {"position": {"frames": [[0, 0, 0], [2, 0, 0], [2, 4, 0]]}, "scale": [[0, 1], [1, 3, "In"]]},
      "Body/Arm": {"rotation": [[0, [0, 0, 0]], [1, [0, 360, 0]]]},
      "Leg": {"active": [[0, true], [0.5, false]]},
      ".": {"Sign.color.a": [[0, 0], [1, 1]], "Sign.count": [[0, 0], [1, 9]], "Sign.glow.strength": [[0, 0], [1, 8]],
            "Sign.text": [[0, "a"], [0.7, "b"]], "Sign.weights.2": [[0, 0], [1, 100]],
            "Sign.note": [[0, null], [0.5, "@note.txt"]], "Sign.enabled": [[0, false]]}}})");
  animator->Update(0.75f);

  // Two frames a second put the keys at 0, 0.5 and 1, so 0.75 lies halfway between (2, 0, 0) and
  // (2, 4, 0).
  EXPECT_EQ(root->FindChild("Body")->LocalPosition(), Vec3(2, 2, 0));
  // "In" squares the share: 0.75 becomes 0.5625, and 1 + 2 * 0.5625 is 2.125.
  EXPECT_EQ(root->FindChild("Body")->LocalScale(), Vec3(2.125f));
  // Three quarters of the full turn are 270 degrees, which points forward to -x. Taking the
  // shortest way between the keys would give no turn at all, as 0 and 360 are the same rotation.
  EXPECT_NEAR(root->FindChild("Body/Arm")->Forward().x, -1, 1e-5);
  EXPECT_FALSE(root->FindChild("Leg")->IsActiveSelf());
  EXPECT_EQ(sign->color, Color().WithAlpha(0.75f));
  // 9 * 0.75 is 6.75, which is rounded for an int and not cut off.
  EXPECT_EQ(sign->count, 7);
  EXPECT_EQ(sign->glow.strength, 6);
  EXPECT_EQ(sign->text, "b");
  // The vector was empty and is lengthened with zeros to reach index 2.
  EXPECT_THAT(sign->weights, ElementsAre(0, 0, 75));
  EXPECT_EQ(sign->note->Text(), "hello");
  EXPECT_FALSE(sign->IsEnabled());

  const int changes = sign->changes;
  EXPECT_GT(changes, 0);
  // No time passes, so each value is the same as before and the component isn't told again.
  animator->Update(0);
  EXPECT_EQ(sign->changes, changes);
}

TEST_F(AnimatorTest, WhatNoClipCoversGoesBackOnceAndIsThenLeftAlone) {
  MakeWithClip(R"({"tracks": {"Leg": {"position.x": [[0, 5]], "active": [[0, false]]}}})");
  RunFrames();
  animator->Play("empty");
  RunFrames();
  EXPECT_EQ(X("Leg"), 0);
  EXPECT_TRUE(root->FindChild("Leg")->IsActive());
  // Leg was put back to 0 when its clip ended. A value set by other code afterwards must survive,
  // so the reset may not be repeated in each frame.
  root->FindChild("Leg")->SetLocalPosition({7, 0, 0});
  RunFrames();
  EXPECT_EQ(X("Leg"), 7);
}

TEST_F(AnimatorTest, PlayTellsOfTheNewStateAtOnce) {
  AddHold("a", 1);
  AddHold("b", 2, 3);
  Make(R"({"floats": {"pace": 2}, "layers": [{"states": [{"name": "a", "clip": "@a.anim"},
      {"name": "b", "tag": "fire", "clip": "@b.anim", "speedParameter": "pace"}]}]})");
  animator->Play("Base Layer.b", 0, 0.5f);
  EXPECT_TRUE(animator->CurrentState().IsName("b"));
  EXPECT_TRUE(animator->CurrentState().IsTag("fire"));
  // The clip lasts 3 seconds and pace is 2, hence 1.5.
  EXPECT_EQ(animator->CurrentState().length, 1.5f);
  animator->Update(1.5f);
  // It began at 0.5, and 1.5 seconds are exactly one round more.
  EXPECT_FLOAT_EQ(animator->CurrentState().normalizedTime, 1.5f);

  animator->speed = 0;
  // At speed 0 the state would never end.
  EXPECT_TRUE(std::isinf(animator->CurrentState().length));
  // An empty name is ignored and the current state goes on.
  animator->Play("");
  EXPECT_TRUE(animator->CurrentState().IsName("b"));

  animator->SetEnabled(false);
  EXPECT_TRUE(animator->CurrentState().IsName("b"));
  animator->SetEnabled(true);
  // Disabling keeps the state, but enabling starts over in the first one.
  EXPECT_TRUE(animator->CurrentState().IsName("a"));

  animator->SetFloat("pace", 5);
  root->SetActive(false);
  // A Play on an inactive object is remembered and takes effect on activation, whereas the
  // parameters go back to the controller's values, so pace is 2 again.
  animator->Play("b");
  root->SetActive(true);
  EXPECT_TRUE(animator->CurrentState().IsName("b"));
  EXPECT_EQ(animator->GetFloat("pace"), 2);
}

TEST_F(AnimatorTest, TransitionsFadeByConditionsAndExitTimes) {
  AddHold("idle", 0, 1, true);
  AddHold("hit", 10);
  Make(R"({"triggers": ["trg"], "integers": {"kind": 0}, "layers": [{
      "states": [{"name": "idle", "clip": "@idle.anim"},
                 {"name": "hit", "clip": "@hit.anim", "transitions": [{"to": "idle", "exitTime": 0.9}]}],
      "anyState": [{"to": "hit", "when": ["trg", "kind == 2"], "duration": 0.4}]}]})");
  // The transition needs both conditions, so the trigger alone starts nothing and stays set for
  // later.
  animator->SetTrigger("trg");
  animator->Update(0.1f);
  EXPECT_FALSE(animator->IsInTransition());

  animator->SetInteger("kind", 2);
  animator->Update(0.1f);
  // Starting the transition uses the trigger up.
  EXPECT_FALSE(animator->GetBool("trg"));
  animator->Update(0.1f);
  EXPECT_TRUE(animator->CurrentState().IsName("idle"));
  EXPECT_TRUE(animator->NextState().IsName("hit"));
  EXPECT_TRUE(animator->Transition().anyState);
  // The fade begins to count in the update after the one that started it: 0.1 of 0.4 seconds is a
  // quarter of the way from 0 to 10.
  EXPECT_FLOAT_EQ(X("Leg"), 2.5f);

  animator->Update(0.7f);
  EXPECT_TRUE(animator->CurrentState().IsName("hit"));
  // The hit has run for 0.8 seconds of its one second clip, so these 0.15 pass the exit time of
  // 0.9. That transition has no duration and is over at once.
  animator->Update(0.15f);
  EXPECT_TRUE(animator->CurrentState().IsName("idle"));
}

TEST_F(AnimatorTest, AMaskedLayerCoversItsPartAndSeesTheSameTrigger) {
  AddHold("low", 2);
  AddHold("high", 10);
  Make(R"({"triggers": ["go"], "layers": [
      {"states": [{"name": "a"}, {"name": "b", "clip": "@low.anim"}], "anyState": [{"to": "b", "when": ["go"]}]},
      {"mask": ["Body"], "weight": 0.5, "states": [{"name": "a"}, {"name": "b", "clip": "@high.anim"}],
       "anyState": [{"to": "b", "when": ["go"]}]}]})");
  animator->SetTrigger("go");
  RunFrames();
  EXPECT_EQ(X("Leg"), 2);
  // The upper layer goes half the way from 2 to 10. Leg lies outside its mask and keeps the 2 of
  // the base layer. Both layers must see the trigger before it is cleared.
  EXPECT_EQ(X("Arm"), 6);
  EXPECT_FALSE(animator->GetBool("go"));
}

TEST_F(AnimatorTest, ABlendFollowsItsParametersAndClipsCanBeOverridden) {
  AddHold("slow", 1, 2);
  AddHold("fast", 5, 1);
  AddHold("other", 9, 1);
  Make(R"({"floats": {"v": 0}, "layers": [{"states": [{"name": "move", "blendBy": ["v"],
      "children": [{"at": [5], "clip": "@fast.anim"}, {"at": [1], "clip": "@slow.anim"}]}]}]})");
  // The clips hold x at the place they stand for, so the result equals v within 1 to 5 and the
  // nearest end outside. The children are listed out of order on purpose of the test: 2 still
  // gives 0.75 * 1 + 0.25 * 5.
  for (const auto& [asked, expected] : {std::pair(-3.0f, 1.0f), {2, 2}, {9, 5}, {3, 3}}) {
    animator->SetFloat("v", asked);
    RunFrames();
    EXPECT_FLOAT_EQ(X("Leg"), expected);
  }
  // At v = 3 both clips count half, and so do their lengths of 2 and 1.
  EXPECT_EQ(animator->CurrentState().length, 1.5f);

  EXPECT_TRUE(animator->OverrideClip("fast", BuiltinAssets::I()->LoadNow<AnimationClip>("other.anim")));
  RunFrames();
  // The same halves now mix 1 and 9.
  EXPECT_FLOAT_EQ(X("Leg"), 5);
}

TEST(BlendSpace, TheWeightedPointsMakeThePlaceAndChangeSmoothly) {
  std::vector<Vec2> grid;
  // Lays the points out row by row at -1, 0 and 1 on both axes; i = 5 is (1, 0).
  for (int i = 0; i < 9; ++i) grid.emplace_back(i % 3 - 1, i / 3 - 1);
  const BlendSpace space(grid);
  const auto weightsAt = [&](const Vec2& place) {
    std::array<float, 9> weights{};
    for (const auto& share : space.SharesAt(place)) weights[share.point] += share.weight;
    return weights;
  };
  // The places reach 0.3 beyond the grid, where the shares must make up the nearest place on its
  // edge.
  for (float x = -1.3f; x < 1.3f; x += 0.02f) {
    for (float y = -1.3f; y < 1.3f; y += 0.13f) {
      Vec2 made;
      for (int i = 0; i < 9; ++i) {
        made += grid[i] * weightsAt({x, y})[i];
        // A step of 0.02 may shift a weight by no more than 0.03, so a jump at the border between
        // two cells would show.
        ASSERT_NEAR(weightsAt({x, y})[i], weightsAt({x + 0.02f, y})[i], 0.03f);
      }
      ASSERT_LT(glm::distance(made, glm::clamp(Vec2(x, y), -1.0f, 1.0f)), 1e-4f);
    }
  }
}

TEST_F(AnimatorTest, EventsComeOnceARoundAtAnyFrameRate) {
  for (const bool loop : {false, true}) {
    for (const double step : {1.0 / 60, 0.25, 0.3}) {
      MakeWithClip(fmt::format(R"({{"length": 0.5, "loop": {}, "events": [{{"time": 0, "function": "Ring"}},
          {{"time": 0.25, "function": "Ring"}}, {{"time": 0.5, "function": "Ring"}}]}})",
                               loop));
      double passed = 0;
      for (; passed + step < 2.1; passed += step) animator->Update(static_cast<float>(step));
      // The last step fills up to 2.1 seconds, so that all step sizes cover the same time.
      animator->Update(static_cast<float>(2.1 - passed));
      // Four whole rounds ring three times each, and the start of the fifth at 2.0 makes 13.
      // Without the loop each event comes once, also the one right at the end.
      EXPECT_EQ(sign->rings, loop ? 13 : 3) << step;
    }
  }
}

TEST_F(AnimatorTest, AnEventMayDestroyItsAnimator) {
  // Ring is still outstanding when Vanish destroys the object, so the Animator has to notice that
  // it is gone before it goes on.
  MakeWithClip(R"({"length": 1, "events": [{"function": "Vanish"}, {"function": "Ring"}]})");
  RunFrames(2);
  EXPECT_FALSE(root);
}

TEST_F(AnimatorTest, AnEventThatNobodyHearsIsAMistakeUnlessItIsOptional) {
  MakeWithClip(R"({"length": 1, "events": [{"function": "Knock"}, {"function": "Step", "isOptional": true},
                                           {"function": "Ring", "isOptional": true}]})");
  RunFrames();
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("'Knock'")));
  // Being optional only silences the complaint; a function that exists is still called.
  EXPECT_EQ(sign->rings, 1);
}

TEST_F(AnimatorTest, RootMotionCarriesTheObjectThroughLoops) {
  MakeWithClip(R"({"loop": true, "rootMotion": [[0, [0, 0, 0]], [0.4, [0, 0, 2]]]})");
  animator->applyRootMotion = true;
  root->SetLocalRotation(FromEuler({0, 90, 0}));
  RunFrames(60);
  // One second is two and a half rounds of 2 units each. The object is turned by 90 degrees, so
  // its forward motion goes along x.
  EXPECT_NEAR(root->Position().x, 5, 1e-3);
}

TEST_F(AnimatorTest, UnseenItMaySkipThePoseButNoEvent) {
  MakeWithClip(R"({"tracks": {"Leg": {"position.x": [[0, 5]]}}, "events": [{"time": 0.01, "function": "Ring"}]})");
  root->Add<MeshRenderer>();
  animator->cullingMode = Animator::CullingMode::SkipPoseWhenUnseen;
  RunFrames(2);
  // Nothing has drawn the renderer, so Leg isn't moved, yet time runs on and the event at 0.01
  // comes.
  EXPECT_EQ(X("Leg"), 0);
  EXPECT_EQ(sign->rings, 1);
}

TEST_F(AnimatorTest, UpdateModesChooseTheClock) {
  MakeWithClip(R"({"length": 1})");
  Time::SetScale(0);
  RunFrames(6);
  EXPECT_EQ(animator->CurrentState().normalizedTime, 0);
  animator->updateMode = Animator::UpdateMode::UnscaledTime;
  RunFrames(6);
  // Six frames are 0.1 seconds, which count although the time scale is 0.
  EXPECT_NEAR(animator->CurrentState().normalizedTime, 0.1, 1e-5);
  Time::SetScale(1);
  animator->updateMode = Animator::UpdateMode::FixedStep;
  RunFrames(1, 0.05);
  // The frame lasts 0.05 seconds, but only whole fixed steps count, which make 0.04 here.
  EXPECT_NEAR(animator->CurrentState().normalizedTime, 0.14, 1e-5);
}

TEST_F(AnimatorTest, ATrackThatLeadsNowhereIsLoggedOnceAndFoundAfterRebinding) {
  MakeWithClip(R"({"tracks": {"Tail": {"position.x": [[0, 3]]}, "Leg": {"position.x": [[0, 1]], "Lamp.on": [[0, 1]]},
                              ".": {"Sign.size": [[0, 1]], "Sign.count": [[0, "many"]]}}})");
  RunFrames(3);
  EXPECT_EQ(X("Leg"), 1);
  // Three frames have run, yet each faulty track is reported a single time, and the sound one
  // beside them works.
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("'Tail:position.x'"), HasSubstr("no such component"),
                                        HasSubstr("no such field"), HasSubstr("Doll(Clone):Sign.count")));
  SceneObject::Create("Tail", root);
  // Looks the paths up again, so that the Tail made after the first binding is found.
  animator->RebindPaths();
  RunFrames();
  EXPECT_EQ(X("Tail"), 3);
  TakeErrors();
}

TEST_F(AnimatorTest, MistakesInAControllerCostALineEach) {
  Make(R"({"layers": [{"states": [
      {"name": "a", "blendBy": ["none"], "children": [{"at": [0]}],
       "transitions": [{"to": "nowhere"}, {"to": "b", "when": ["unknown"]}, {"to": "b"}]},
      {"name": "b", "transitions": [{"to": "a"}]}]}]})");
  // States a and b lead to each other without a condition, so following the transitions would
  // never end; the Animator has to stop and log the circle.
  RunFrames(3);
  animator->Play("c");
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("to nowhere"), HasSubstr("'unknown'"), HasSubstr("'none'"),
                                        HasSubstr("in a circle"), HasSubstr("no state")));
}

}  // namespace Qel
