/*
 * Checks the animations of the body prefab on its own, with no player or battle around it. The
 * tests set the animator's parameters and triggers as a game would, and then measure bones: how
 * far a shoe slips or sinks while the body travels, which state follows a trigger, and how the
 * feet and the muzzle settle on a slope. Travel does the measuring for the walking cases and
 * assumes level ground at y = 0.
 */
#include "engine/animation/Animator.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/physics/Colliders.h"
#include "engine/rig/AimIK.h"
#include "tests/support/EngineTest.h"

namespace Qel {

class FigureTest : public EngineTest {
 protected:
  FigureTest() {
    // The prefab is loaded from this content, so it has to be mounted first.
    BuiltinAssets::I()->Mount(QEL_SERVED_CONTENT);
    body = Instantiate(BuiltinAssets::I()->LoadNow<Template>("Actors/Common/Body.prefab"));
    animator = body->Get<Animator>();
  }

  SceneObject& Bone(const std::string& name) const { return *body->FindDeepChild("Character1_" + name); }
  // The offsets are in the space of the bone, so the point follows the shoe when it tilts. Heel
  // and Ball together mark the back and the front of the sole.
  Vec3 Heel(const std::string& side) const { return Bone(side + "Foot").PointToWorld({0, -0.14f, -0.085f}); }
  Vec3 Ball(const std::string& side) const { return Bone(side + "ToeBase").PointToWorld({0, -0.03f, 0}); }

  struct Steps {
    float slip = 0;      // how fast what touches the ground moves, against the body's speed
    float timeDown = 0;  // the part of the time in which a foot touches
    float deepest = 0;
  };
  // Carries the body along for two seconds, and watches the left shoe.
  Steps Travel(const Vec2& velocity) {
    // 480 samples in 2 seconds make steps of 1/240 second, fine enough to see a short touch of the
    // foot at a run.
    constexpr int Samples = 480;
    constexpr float Seconds = 2.0f / Samples;
    constexpr float Touching = 0.006f;
    animator->SetFloat("blend_move_side", velocity.x);
    animator->SetFloat("blend_move_front", velocity.y);
    // Gives the animator time to blend into the new velocity, so the change itself isn't measured.
    RunFor(0.5);
    Steps steps;
    float slid = 0;
    int down = 0;
    for (int sample = 0; sample < Samples; ++sample) {
      const std::array before{Heel("Left"), Ball("Left")};
      // The body is moved by hand, and the clip has to carry the foot back by the same amount. At
      // 7 m/s that is about 0.029 per sample. What is left over is slip.
      body->SetPosition(body->Position() + Vec3(velocity.x, 0, velocity.y) * Seconds);
      animator->Update(Seconds);
      const std::array after{Heel("Left"), Ball("Left")};
      // The comparison serves as an index: 1 if the ball is lower, 0 if the heel is lower or both
      // are level.
      const size_t lower = after[1].y < after[0].y;
      steps.deepest = std::min(steps.deepest, after[lower].y);
      // The point must be down at both ends of the sample. Otherwise the swing of a foot that is
      // just landing or lifting would count as slip.
      if (std::max(before[lower].y, after[lower].y) > Touching) continue;
      slid += glm::length(ProjectOnPlane(after[lower] - before[lower], Axis::Up));
      ++down;
    }
    // The way slid, as a share of the way the body went in the same samples. With 120 samples down
    // at 2 m/s the body went 1 m, so 0.05 m of sliding gives 0.05. If the foot never came down
    // this is 0 / 0, and the comparison with the limit fails, as it should.
    steps.slip = slid / (down * Seconds * glm::length(velocity));
    steps.timeDown = static_cast<float>(down) / Samples;
    return steps;
  }

  Ref<SceneObject> body;
  Ref<Animator> animator;
};

TEST_F(FigureTest, FeetHoldAtEverySpeed) {
  struct Case {
    std::string_view state;
    Vec2 velocity;
    float mostSlip;
    float turn = 0;
  };
  // The limits are shares of the body's speed, not speeds: 0.05 allows 0.35 m/s at a dash of 7
  // m/s, while 0.25 allows only 0.025 m/s at 0.1 m/s.
  constexpr float AtAClip = 0.05f;
  constexpr float Between = 0.1f;
  constexpr float Creeping = 0.25f;  // a few centimetres a second
  const Case cases[] = {
      {"walk", {0, 1.3f}, AtAClip},
      {"walk", {0, -1.3f}, AtAClip},
      {"walk", {0, 3}, AtAClip},
      {"walk", {0, 5}, AtAClip},
      {"dash", {0, 7}, AtAClip},
      {"dash", {0, 7}, AtAClip, 180},
      {"aiming", {2.5f, 0}, AtAClip},
      {"aiming", {0, -2.5f}, AtAClip},
      {"walk", {0, 0.7f}, Between},
      {"walk", {0, 2.2f}, Between},
      {"walk", {0, 4}, Between, -90},
      {"dash", {0, 6}, Between},
      {"aiming", {-1, 2}, Between},
      {"aiming", {1.2f, -0.4f}, Between},
      {"walk", {0, 0.1f}, Creeping},
      {"walk", {0, 0.25f}, Creeping},
      {"walk", {0, -0.15f}, Creeping},
      {"aiming", {0.15f, 0}, Creeping},
      {"aiming", {-0.2f, 0.25f}, Creeping},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(fmt::format("{} at {}, {}", each.state, each.velocity.x, each.velocity.y));
    // All cases share one body, so each sets the state, the blend type and the turn anew, and
    // Travel sets the velocity. A parameter left out here would keep the value of the case before.
    animator->Play(each.state);
    animator->SetInteger("int_lower_blend_type", each.state == "aiming" ? 2 : 0);
    animator->SetFloat("blend_move_turn", each.turn);
    const Steps steps = Travel(each.velocity);
    EXPECT_LT(steps.slip, each.mostSlip);
    // A foot that hovers would slip very little, so it also has to be down for a good part of the
    // time. The next check keeps it from sinking into the ground instead.
    EXPECT_GT(steps.timeDown, 0.15f);
    EXPECT_GT(steps.deepest, -0.025f);
  }
}

TEST_F(FigureTest, EveryTriggerLeadsThroughItsStateToARest) {
  // Trigger, the tag right after it, and the tag after 2.5 seconds. The order matters, since
  // nothing is reset between the cases: landing starts from the flight that the jump ends in, and
  // respawn starts from death.
  const std::array<std::string_view, 3> cases[] = {
      {"trg_state_jump", "jump", "fly"},
      {"trg_state_landing", "landing", "idle"},
      {"trg_fire", "fire", "aiming"},
      {"trg_state_reload", "reload", "idle"},
      {"trg_state_dodge", "", "idle"},
      {"trg_state_knockback", "knockback", "idle"},
      {"trg_state_knockdown", "knockdown", "idle"},
      {"trg_state_dying", "dying start", "dying"},
      {"trg_state_dead", "dead", "dead"},
      {"trg_state_respawn", "respawn", "idle"},
      {"trg_state_game_event", "game event", "idle"},
  };
  for (const auto& [trigger, firstTag, lastTag] : cases) {
    animator->SetTrigger(trigger);
    RunFrames();
    // Right after the trigger the animator may still be blending, and then the new state is the
    // next one, not the current one.
    EXPECT_TRUE((animator->IsInTransition() ? animator->NextState() : animator->CurrentState()).IsTag(firstTag))
        << trigger;
    RunFor(2.5);
    EXPECT_TRUE(animator->CurrentState().IsTag(lastTag)) << trigger;
  }
}

TEST_F(FigureTest, ItStandsAcrossARampAndAims) {
  constexpr float Slope = 20;
  const Ref<SceneObject> ramp = SceneObject::Create("Ramp");
  // The box is 1 high and its centre lies 0.5 below the origin along its own up axis, so its top
  // face passes through the origin at 20 degrees.
  ramp->SetPose(AngleAxis(Slope, Axis::Forward) * Vec3(0, -0.5f, 0), AngleAxis(Slope, Axis::Forward));
  ramp->SetLocalScale({10, 1, 10});
  ramp->Add<BoxCollider>();
  const Ref<SceneObject> target = SceneObject::Create("Target");
  target->SetPosition({4, 3, 5});
  body->Get<AimIK>()->target = target;
  body->Get<AimIK>()->weight = 1;
  animator->Play("aiming");
  RunFor(1);

  for (const Vec3& sole : {Heel("Left"), Ball("Left"), Heel("Right"), Ball("Right")}) {
    // As the top face goes through the origin, this product is the height of the sole above it,
    // measured at right angles to the slope.
    EXPECT_NEAR(glm::dot(sole, ramp->Up()), 0, 0.015f);
  }
  const SceneObject& muzzle = *body->FindDeepChild("Aimer");
  EXPECT_LT(Angle(muzzle.Forward(), target->Position() - muzzle.Position()), 0.1f);
}

}  // namespace Qel
