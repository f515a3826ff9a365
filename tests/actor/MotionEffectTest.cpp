/*
 * Follows motion effects from their asset to the screen: they are created once the actor's parts
 * are combined, placed at their bone, and switched on and off by the tag of the playing animation.
 * The single test walks one body through these stages in order, so each step builds on the state
 * the last one left.
 */
#include "actor/Actor.h"
#include "actor/events/MotionEffect.h"
#include "render/effects/EffectManager.h"
#include "tests/support/EngineTest.h"

namespace Qel {

using MotionEffectTest = EngineTest;

TEST_F(MotionEffectTest, EffectsWaitForTheModelFollowTheirBoneAndShowByTag) {
  SceneObject::Create("Effects")->Add<EffectManager>();
  AddAsset("Effects.asset", R"({"class": "MotionEffectAsset", "Effects": [
    {"EffectName": "Trail", "BoneName": "Fist", "Position": [0, 1, 0], "AnimationTagNames": ["attack"]},
    {"EffectName": "Aura", "AnimationTagNames": ["attack"], "IsExclusive": true}, {"EffectName": "Unknown"}]})");
  const Ref<SceneObject> body = Instantiate(ParseTemplate(R"({"children": [{"name": "Fist", "position": [2, 0, 0]}],
    "components": {"Actor": {}, "MotionEffect": {"motionEffectAsset": "@Effects.asset"},
    "Animator": {"controller": {"layers": [{"states": [{"name": "idle"}, {"name": "punch", "tag": "attack"}]}]}}}})"));
  // No template is called Unknown, so that entry yields no object: the bone and two effects make
  // the 3 children below.
  body->Get<MotionEffect>()->Initialize({ParseTemplate(R"({"name": "Trail"})"), ParseTemplate(R"({"name": "Aura"})")},
                                        MotionEffect::CreationGroup::None);
  RunFrames(2);
  EXPECT_EQ(body->ChildCount(), 1);

  body->Get<Actor>()->isPartsCombined = true;
  RunFrames(2);
  ASSERT_EQ(body->ChildCount(), 3);
  const Ref<SceneObject> trail = body->Child(1);
  const Ref<SceneObject> aura = body->Child(2);
  // Idle lacks the attack tag. IsExclusive turns the condition round, so the aura shows just while
  // the tag is absent.
  EXPECT_TRUE(aura->IsActive() && !trail->IsActive());

  body->Get<Animator>()->Play("punch");
  RunFrames(2);
  EXPECT_TRUE(trail->IsActive() && !aura->IsActive());
  // The bone's (2, 0, 0) plus the effect's own offset (0, 1, 0).
  EXPECT_EQ(trail->Position(), Vec3(2, 1, 0));

  // Without a running Animator neither condition counts, not even the exclusive one.
  body->Get<Animator>()->SetEnabled(false);
  RunFrames();
  EXPECT_FALSE(trail->IsActive() || aura->IsActive());
}

}  // namespace Qel
