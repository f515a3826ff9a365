/*
 * Runs particle systems without drawing and checks how many particles they hold and where. Systems
 * are built from JSON fields, driven by frames, by Emit or by Simulate, and read through Places,
 * which converts to world positions so that both simulation spaces compare alike. The expected
 * numbers rely on defaults: a lifetime of one second, looping, and no emission unless a rate,
 * burst or command asks for it.
 */
#include "engine/effects/ParticleSystem.h"
#include "engine/frame/Time.h"
#include "tests/engine/effects/EffectsFixture.h"

namespace Qel {
namespace {

// No test here has a picture.
class ParticleSystemTest : public WithEffects<EngineTest> {
 protected:
  Ref<ParticleSystem> System(std::string_view fields) {
    return Make(fmt::format(R"("ParticleSystem": {{{}}})", fields))->Get<ParticleSystem>();
  }
  static std::vector<Vec3> Places(const ParticleSystem& system) {
    std::vector<Vec3> places;
    for (const Particle& each : system.Particles())
      places.push_back(TransformPoint(system.SpaceToWorld(), each.position));
    return places;
  }
};

TEST_F(ParticleSystemTest, EmitsTheSameAtAnyFrameRate) {
  for (const int framesASecond : {4, 30, 144}) {
    const auto system = System(R"("duration": 0.6, "startDelay": 0.25, "lifetime": 9, "rate": 10, "speed": 1,
                                  "bursts": [{"count": 100}, {"time": 0.5, "count": 1000}], "maxParticles": 9999)");
    // Two seconds less the delay leave 1.75 of emission: 17.5 particles from the rate, of which 17
    // are whole. Rounds begin at 0, 0.6 and 1.2, giving 3 * 100, and the later burst falls at 0.5,
    // 1.1 and 1.7, giving 3 * 1000. The long lifetime and high limit keep any from being lost.
    RunFrames(framesASecond * 2, 1.0 / framesASecond);
    EXPECT_EQ(system->Particles().size(), 17 + 300 + 3000) << framesASecond;
  }
}

TEST_F(ParticleSystemTest, AStreamIsEvenWithinAFrame) {
  const auto jet = System(R"("rate": 600, "speed": 6)");
  const auto wake = System(R"("rateOverDistance": 2, "space": "World")");
  // This frame fixes where the wake starts, so that the move below counts as distance travelled.
  RunFrames();
  wake->object->SetPosition({2.2f, 0, 0});
  RunFrames();
  const std::vector<Vec3> drops = Places(*jet);
  ASSERT_GT(drops.size(), 15);
  // Particles leave 1/600 second apart at 6 metres a second, hence 0.01 metres, with the oldest
  // first and farthest.
  for (size_t i = 1; i < drops.size(); ++i) EXPECT_NEAR(drops[i - 1].z - drops[i].z, 0.01f, 1e-4f);
  // Two for each metre puts one at 0.5, 1, 1.5 and 2 along the 2.2 metres; the remaining 0.2 isn't
  // enough for a fifth.
  ASSERT_EQ(Places(*wake).size(), 4);
  EXPECT_NEAR(Places(*wake)[2].x, 1.5f, 1e-4f);
}

TEST_F(ParticleSystemTest, CommandsReachTheSystemsBelow) {
  const auto system = System(R"("rate": 10, "speed": 1)");
  const auto child = System(R"("rate": 10, "lifetime": 2)");
  // The object between them has no particle system, so commands must search deeper than direct
  // children.
  child->object->SetParent(SceneObject::Create("Between", system->object));
  RunFor(0.55);

  system->Pause();
  const std::vector<Vec3> frozen = Places(*system);
  // Longer than either lifetime: a paused system must neither age its particles nor emit.
  RunFor(3);
  EXPECT_EQ(Places(*system), frozen);
  EXPECT_EQ(child->Particles().size(), 5);

  system->Play();
  RunFor(0.1);
  EXPECT_EQ(child->Particles().size(), 6);
  system->Pause();
  // Stop also has to end the pause, or the living particles would never age and the system would
  // never count as stopped. The child's particles live for two seconds, so its six are still there
  // after 1.1.
  system->Stop();
  EXPECT_FALSE(system->IsStopped()) << "its particles are alive";
  RunFor(1.1);
  EXPECT_TRUE(system->IsStopped());
  EXPECT_EQ(child->Particles().size(), 6);

  system->Play(WithChildren::No);
  EXPECT_TRUE(system->IsEmitting());
  EXPECT_FALSE(child->IsEmitting());
}

TEST_F(ParticleSystemTest, OneRoundEndsAndBeginsAgainWhenItsObjectIsUsedAgain) {
  const auto system = System(R"("looping": false, "duration": 0.1, "bursts": [{"count": 3}], "space": "World")");
  RunFor(0.5);
  EXPECT_FALSE(system->IsEmitting());
  system->object->SetActive(false);
  // Playing has no effect while the object is inactive; activating it is what begins a new round.
  // The burst waits for the next frame and so appears at the new position.
  system->Play();
  EXPECT_TRUE(system->IsStopped());
  system->object->SetActive(true);
  system->object->SetPosition({5, 0, 0});
  RunFrames();
  EXPECT_THAT(Places(*system), testing::AllOf(testing::SizeIs(3), testing::Each(Vec3(5, 0, 0))));
  RunFor(1.1);
  EXPECT_TRUE(system->IsStopped());
}

TEST_F(ParticleSystemTest, FallsDownInEitherSpaceAndScalesAsAWhole) {
  for (const char* space : {"Local", "World"}) {
    const auto system = System(fmt::format(R"("space": "{}", "speed": 1, "gravity": 1, "lifetime": 5)", space));
    const Ref<SceneObject> parent = SceneObject::Create("Parent");
    system->object->SetParent(parent);
    parent->SetLocalScale(Vec3(2));
    parent->SetRotation(FromEuler({0, 90, 40}));
    system->Emit(1);
    system->Simulate(1);
    // The yaw of 90 degrees turns forward into +x, and the scale of 2 doubles the whole motion: 1
    // * 2 = 2 metres along x and 9.81 / 2 * 2 = 9.81 down. The roll of 40 shows that gravity
    // follows the world and not the tilted parent.
    EXPECT_LT(glm::distance(Places(*system)[0], {2, -9.81f, 0}), 1e-3f) << space;
    system->scaling = ParticleScaling::Local;
    // Local scaling counts only the system's own scale, 1, and not the parent's 2.
    EXPECT_EQ(system->SizeScale(), 1);
  }
}

TEST(EmitterShapeTest, EachKindKeepsToItsPlaceAndItsDirections) {
  using enum EmitterShape::Kind;
  Random random(1);
  // Radius 2 with a thickness of 0.25 leaves a shell from 1.5 to 2, checked below as 1.75 give or
  // take 0.25. The cone opens evenly to 20 degrees at its rim, 10 for each metre from the axis,
  // and the box reaches half its size to each side.
  const auto draw = [&](EmitterShape::Kind kind) { return EmitterShape{kind, 2, 0.25f, 20, {2, 4, 0}}.Draw(random); };
  for (int i = 0; i < 200; ++i) {
    for (const auto kind : {Sphere, Hemisphere, Circle}) {
      const Ray start = draw(kind);
      EXPECT_NEAR(glm::length(start.origin), 1.75f, 0.251f);
      EXPECT_TRUE(Approximately(Normalized(start.origin), start.direction));
    }
    EXPECT_GE(draw(Hemisphere).origin.z, 0);
    EXPECT_EQ(draw(Circle).origin.z, 0);
    const Ray inCone = draw(Cone);
    EXPECT_NEAR(Angle(inCone.direction, Axis::Forward), glm::length(inCone.origin) * 10, 0.01f);
    EXPECT_TRUE((Bounds{{}, {1, 2, 0}}.Contains(draw(Box).origin)));
  }
}

TEST_F(ParticleSystemTest, ASeedRepeatsAndTheGamesGeneratorIsLeftAlone) {
  // A copy of the shared generator: if both give the same next number at the end, no system has
  // drawn from it. That includes those with seed 0, which must differ from each other.
  Random before = Random::Shared();
  const auto cloud = [this](int seed) {
    return System(
        fmt::format(R"("seed": {}, "rate": 50, "prewarm": true, "shape": {{"kind": "Sphere", "radius": 1}})", seed));
  };
  const std::array systems{cloud(7), cloud(7), cloud(0), cloud(0)};
  RunFrames();
  EXPECT_NEAR(Places(*systems[0]).size(), 50, 2);
  EXPECT_EQ(Places(*systems[0]), Places(*systems[1]));
  EXPECT_NE(Places(*systems[2]), Places(*systems[3]));
  EXPECT_EQ(Random::Shared().Next(), before.Next());
}

TEST_F(ParticleSystemTest, ASubEmitterEmitsWhereAParticleDies) {
  const auto rocket = System(R"("speed": 10, "lifetime": 0.49)");
  const auto sparks = System(R"("playOnEnable": false)");
  sparks->object->SetPose({3, 3, 3}, FromEuler({30, 0, 0}));
  rocket->subEmitters = {{.system = sparks, .count = 4}};
  // The rocket dies in the frame that reaches 0.5 seconds, 10 * 0.5 = 5 metres out. The sparks
  // must appear there although their own object is elsewhere and turned.
  rocket->Emit(1);
  RunFor(0.6);
  ASSERT_EQ(sparks->Particles().size(), 4);
  EXPECT_LT(glm::distance(Places(*sparks)[0], {0, 0, 5}), 0.01f);

  rocket->subEmittersEnabled = false;
  rocket->Emit(1);
  // The first four sparks are about 0.7 seconds old by now and still alive, so a count of 4 means
  // that none were added.
  RunFor(0.6);
  EXPECT_EQ(sparks->Particles().size(), 4);
}

TEST_F(ParticleSystemTest, AbsurdSettingsNeitherHangNorSpread) {
  // Each set would break an unbounded loop or number: a round of no length repeats endlessly
  // within a frame, and a system that is its own birth emitter feeds itself. The position that
  // isn't a number is set after particles exist, and must not spread to them.
  for (const char* fields : {
           R"("rate": 1e30, "maxParticles": 2000000000)",
           R"("duration": 0, "bursts": [{"count": 2000000000}, {"count": -5}], "simulationSpeed": 1e30)",
           R"("rate": 99, "prewarm": true, "lifetime": [-1, 1e30], "speed": 1e38, "drag": -1e9, "trailSeconds": 1e-44)",
           R"("rate": 99, "subEmitters": [{"on": "Birth", "system": ".", "count": 9}, {"system": "."}, {}])",
           R"("rate": -5, "maxParticles": -1, "simulationSpeed": -1)",
       }) {
    const auto system = System(fields);
    RunFrames(3);
    system->object->SetPosition(Vec3(NAN));
    RunFrames(2);
    EXPECT_LE(system->Particles().size(), ParticleSystem::MostParticles) << fields;
    EXPECT_TRUE(std::ranges::all_of(system->Particles(), IsFinite, &Particle::position)) << fields;
    Destroy(system->object);
  }
}

}  // namespace
}  // namespace Qel
