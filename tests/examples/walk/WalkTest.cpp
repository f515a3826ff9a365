/*
 * Plays the whole tour by script in the populated town, and lets the followers climb to a hero who
 * stands high up. While the tour runs, each frame adds samples of toe speed, aim, gaze and head
 * height, sorted by what the Walker is doing. The checks come after the tour and compare medians
 * with limits, so a few odd frames during a change of state don't decide the result.
 */
#include "engine/input/InputScript.h"
#include "engine/scene/Search.h"
#include "engine/storage/Files.h"
#include "examples/walk/Follower.h"
#include "examples/walk/Gaze.h"
#include "examples/walk/Pilot.h"
#include "examples/walk/Town.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

using State = Walker::State;

// How fast a toe moves over the ground in the frames in which it stands on it.
class SlideMeter {
 public:
  explicit SlideMeter(Ref<SceneObject> toe) : toe(toe) {}

  // Has to be called once per frame, because the way since the last call is divided by the time of
  // one frame. A toe that moves 0.005 in 1/60 second gives a speed of 0.3.
  void Measure(std::vector<float>& speeds) {
    constexpr float Standing = 0.036f;
    const Vec3 before = std::exchange(position, toe->Position());
    const bool stands = bool(Physics::Raycast({position, -Axis::Up}, Standing, {Town::Ground, Side::Both}));
    // Only a frame that follows another standing frame counts, so the step in which the toe lands
    // is left out. The exchange comes first, so `stood` is updated whatever the result. The first
    // call records nothing, as `stood` begins false and `position` holds no real place yet.
    if (std::exchange(stood, stands) && stands) speeds.push_back(glm::distance(before, position) / Time::Delta());
  }

 private:
  Ref<SceneObject> toe;
  Vec3 position;
  bool stood = false;
};

// Takes a copy, since sorting changes the order. With an even count it gives the upper of the
// middle two: 3 for 1, 2, 3, 4. An empty list makes `at` throw, so a state that never came up
// can't pass its check.
float Median(std::vector<float> values) {
  std::ranges::sort(values);
  return values.at(values.size() / 2);
}

class WalkTest : public EngineTest {
 protected:
  WalkTest() { Town::LoadStage(); }
};

TEST_F(WalkTest, TheTourPlaysWithoutAPicture) {
  Town::Populate();
  const Ref<SceneObject> hero = FindObjectOfType<Pilot>()->object;
  const auto bone = [&](const std::string& name) { return hero->FindDeepChild(name); };
  const auto degreesOffTarget = [&](const std::string& name) {
    return Angle(bone(name)->Forward(), hero->Get<Gaze>()->Target()->Position() - bone(name)->Position());
  };
  SlideMeter toes[] = {SlideMeter(bone("Character1_LeftToeBase")), SlideMeter(bone("Character1_RightToeBase"))};
  std::map<State, std::vector<float>> slides;
  std::vector<float> aimErrors, lookErrors, headHeightsWhileLimp;
  // Begins with the state before the first input. Only changes are added, so no state stands twice
  // in a row.
  std::vector<State> story{State::Idle};

  const Task<> tour =
      InputScript::Play(std::string(AsText(ReadFile(QEL_PROJECT_FOLDER "/examples/walk/tour.script").value())));
  RunUntil([&] {
    const State state = hero->Get<Walker>()->Doing();
    if (state != story.back()) story.push_back(state);
    // A sample is booked under the state of the current frame, even if the step began in the one
    // before.
    for (SlideMeter& toe : toes) toe.Measure(slides[state]);
    if (state == State::Aim) aimErrors.push_back(degreesOffTarget("Aimer"));
    // In a dash there may be no target, and degreesOffTarget would dereference it. For State::Aim
    // a target is taken for granted.
    if (state == State::Dash && hero->Get<Gaze>()->Target()) lookErrors.push_back(degreesOffTarget("Character1_Head"));
    if (state == State::Limp)
      headHeightsWhileLimp.push_back(bone("Character1_Head")->Position().y - hero->Position().y);
    return tour.IsDone();
  });

  EXPECT_THAT(story,
              testing::ElementsAre(State::Idle, State::Walk, State::Dash, State::Walk, State::Aim, State::Walk,
                                   State::Dash, State::Walk, State::Limp, State::GetUp, State::Idle, State::Aim));
  for (const State state : {State::Walk, State::Dash, State::Aim}) {
    EXPECT_LT(Median(slides[state]), 0.3f) << NameOf(state) << ", at 2 to 6 m/s";
  }
  EXPECT_LT(Median(aimErrors), 4);
  EXPECT_LT(Median(lookErrors), 8);
  EXPECT_LT(Median(headHeightsWhileLimp), 0.4f);
  EXPECT_GT(hero->Position().y, 1) << "up the ramp";
  // The limp head stayed within 0.4 of the hero's position. A height above 1.2 shows that the
  // figure has really stood up.
  EXPECT_GT(bone("Character1_Head")->Position().y - hero->Position().y, 1.2f) << "and up again";
  EXPECT_THAT(FindObjectsOfType<Follower>(), testing::SizeIs(3));
  for (const Ref<Follower>& follower : FindObjectsOfType<Follower>()) {
    EXPECT_THAT(follower->object->Position(), IsNear(hero->Position(), 3.5f));
  }
}

TEST_F(WalkTest, FollowersFindTheRampsToALeaderWhoIsOutOfSight) {
  Town::Populate();
  const Ref<SceneObject> hero = FindObjectOfType<Pilot>()->object;
  DestroyNow(hero->Parent()->FindDeepChild("Pendulum"));
  // The hero is put at a height of 2.6, so a follower above 2.5 must have come up to the same
  // level.
  hero->SetPose(Town::Origin + Vec3(35, 2.6f, 15.5f), FromEuler({0, 180, 0}));  // on the containers
  for (const Ref<Follower>& follower : FindObjectsOfType<Follower>()) {
    // The followers are awaited one after the other, but all of them walk meanwhile. One that is
    // already up passes at once.
    RunUntil([&] { return follower->object->Position().y > 2.5f; }, 25);
  }
}

}  // namespace
}  // namespace Qel
