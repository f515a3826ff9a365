// Movement must not depend on the frame rate, nor on the physics step, which the quality level sets.

#include <set>

#include "battle/player/roles/PlayerClient.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/stage/StageGimmicks.h"
#include "battle/weapons/Weapon.h"
#include "engine/physics/Colliders.h"
#include "engine/scene/Search.h"
#include "engine/scene/Template.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

using State = PlayerStateId;
using Level = Config::Quality::Level;

// Plays one move under many pairs of quality level and frame rate and compares where the player
// ends up with a reference run at 60 frames a second on the highest level used here.
class MovementTest : public BattleTest {
 protected:
  static constexpr float CourseX = -13;
  // A share, not a length: 5% of the distance covered, or of a quarter turn, which makes 4.5
  // degrees.
  static constexpr float Tolerance = 0.05f;
  static constexpr float DashSpeed = 7.7f;
  static constexpr std::pair<Level, int> Devices[] = {{Level::Lv1, 15}, {Level::Lv1, 144}, {Level::Lv2, 60},
                                                      {Level::Lv3, 15}, {Level::Lv4, 144}, {Level::Lv5, 15}};

  struct Ending {
    float distance = 0;
    float height = 0;
    float yaw = 0;
  };

  MovementTest() {
    StartTrial();
    // An enemy's hit would scatter gold, and whoever picks that up is faster for a while.
    Server().flag.isInvincible.SetValue(true);
  }

  // Holds the keys that long. Whole frames fit into a third of a second at each of the rates.
  void Hold(float seconds) {
    // Rounding keeps a float product just below a whole number from losing a frame: a third of a
    // second is 5 frames at 15, 20 at 60 and 48 at 144. The state is noted after every frame, so
    // short states on the way are recorded too.
    for (long frames = std::lround(seconds * float(framesPerSecond)); frames > 0; --frames) {
      RunFrames(1, 1.0 / framesPerSecond);
      seenStates.insert(Local().GetState());
    }
  }

  // A negative `steering` is to the left.
  static void HoldDash(float steering = 0) {
    // The direction is taken once, from where the player faces now, so the player has to be placed
    // before this call.
    HoldWalk(Local().GetOwnerRotation() * Axis::Forward);
    Keys().isInputDash = true;
    // The second part completes a vector of length 1: steering 0.8 leaves 0.6 forward. Steering
    // must stay within -1 and 1, or the root has no real value.
    Keys().screenDirection = {steering, std::sqrt(1 - steering * steering)};
    Keys().screenDistance = 100;
  }

  // Places the player, runs the move, then lets go of the keys and waits a second, so that the
  // player comes to rest and server and client can agree before they are compared. The result is
  // measured after that wait.
  Ending Perform(const Vec3& start, const std::function<void()>& move) {
    Place(start);
    // Cleared for each run, or a state seen on one device would count for the next.
    seenStates.clear();
    move();
    HoldWalk({});
    Keys().isInputDash = false;
    Hold(1);
    EXPECT_LT(glm::distance(Server().GetOwnerPosition(), Local().GetOwnerPosition()), 0.05f);
    EXPECT_EQ(Server().GetState(), Local().GetState());
    return {glm::distance(Local().GetOwnerPosition(), start), Local().GetOwnerPosition().y,
            ToEuler(Local().GetOwnerRotation()).y};
  }

  void ExpectTheSameEverywhere(const Vec3& start, State state, const std::function<void()>& move) {
    framesPerSecond = 60;
    SetQuality(Level::Lv5);
    // The gold on the way would make the player faster for a while.
    Perform(start, move);
    // Lets the effect of the gold from the first run wear off before the reference is taken.
    RunFor(10, 15);

    const Ending expected = Perform(start, move);
    // A move that goes nowhere would end the same on every device, and the comparison would prove
    // nothing.
    EXPECT_GT(expected.distance, 2);
    for (const auto& [level, rate] : Devices) {
      SCOPED_TRACE(fmt::format("{} at quality {} and {} frames a second", int(state), int(level) + 1, rate));
      SetQuality(level);
      framesPerSecond = rate;
      const Ending ending = Perform(start, move);
      // These begin with a frame and end with another one, so each may be a frame late.
      const bool mayBeLate = state == State::DashClimb || state == State::DashLongJump;
      // One frame at each end, turned into distance: 2 * 7.7 / 15 is about 1.03 at 15 frames a
      // second, but only about 0.11 at 144.
      const float lateness = mayBeLate ? 2 * DashSpeed / float(rate) : 0;
      EXPECT_TRUE(seenStates.contains(state));
      EXPECT_NEAR(ending.distance, expected.distance, expected.distance * Tolerance + lateness);
      EXPECT_NEAR(ending.height, expected.height, 0.1f);
      // The difference of angles is compared with 0 because yaws such as 359 and 1 are only 2
      // degrees apart.
      EXPECT_NEAR(DeltaAngle(ending.yaw, expected.yaw), 0, 90 * Tolerance);
    }
  }

  Ref<BoxCollider> AddBlock(const Vec3& position, const Vec3& size) {
    const Ref<BoxCollider> block =
        Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {}}})"))->Get<BoxCollider>();
    block->object->SetPosition(position);
    block->SetSize(size);
    return block;
  }

  static void SetQuality(Level level) {
    AccountManager::I()->config.quality.level = level;
    AccountManager::I()->CallConfigChangedAll();
  }

  const Vec3 openGround{0, 0, -33};
  // `Hold` reads this at each call, so a move written once as a lambda follows the rate of the
  // device being tried.
  int framesPerSecond = 60;
  std::set<State> seenStates;
};

TEST_F(MovementTest, OnOpenGround) {
  ExpectTheSameEverywhere(openGround, State::Walk, [this] {
    HoldWalk(Axis::Right);
    // The first frame runs alone to show that walking starts at once. The rest of the second
    // follows, 59 frames at a rate of 60, so every device walks for the same time.
    RunFrames(1, 1.0 / framesPerSecond);
    EXPECT_EQ(Local().GetState(), State::Walk);
    Hold(1 - 1.0f / float(framesPerSecond));
  });
  ExpectTheSameEverywhere(openGround, State::Dash, [this] {
    HoldDash(0.8f);
    Hold(1);
  });
  ExpectTheSameEverywhere(openGround, State::Dodge, [this] {
    Keys().screenDirection = Keys().screenDirectionFlick = {1, 0};
    Keys().worldDirection = Keys().worldDirectionFlick = Axis::Right;
    Keys().Dodge(Local());
    Hold(1.0f / 3);
  });

  // The model turns evenly, although this level has fewer fixed steps than frames.
  constexpr float DegreesAFrame = 2;
  framesPerSecond = 60;
  SetQuality(Level::Lv3);
  Place(openGround);
  // The target moves on by 2 degrees a frame up to 24, and the model has to be there after each
  // single frame. A model that turned only with the physics step would lag in some frames and jump
  // in others.
  for (int frame = 1; frame <= 12; ++frame) {
    Keys().targetRotationYaw = DegreesAFrame * float(frame);
    Hold(1 / 60.0f);
    EXPECT_NEAR(ToEuler(Local().object->Rotation()).y, Keys().targetRotationYaw, 0.01f);
  }
}

TEST_F(MovementTest, OverTheCourse) {
  const auto dash = [this] {
    HoldDash();
    Hold(2);
  };
  ExpectTheSameEverywhere({CourseX, 0, -37}, State::DashGetOver, dash);
  ExpectTheSameEverywhere({CourseX, 0, -27}, State::DashSliding, dash);
  ExpectTheSameEverywhere({CourseX, 0, -13}, State::DashClimb, dash);
  ExpectTheSameEverywhere({CourseX, 3, -7}, State::DashLongJump, dash);
}

TEST_F(MovementTest, EveryClimbOfTheCityLeadsOntoARoof) {
  constexpr float Roof = 3, RunUp = 2;
  // The fixture has already started a trial, which must be left first. The new match has its own
  // server player, so invincibility is set again.
  LeaveBattle();
  StartBattle({.rule = Battle::Rule::Trial, .stageId = 101});
  Server().flag.isInvincible.SetValue(true);
  const auto climbs = FindObjectsOfType<StageGimmickClimb>();
  EXPECT_GT(climbs.size(), 10u);
  for (const Ref<StageGimmickClimb>& climb : climbs) {
    // The start lies 2 behind the climb in its own space, whichever way it is turned, and is then
    // put on the ground. Facing as the climb does, the player dashes straight at it.
    Vec3 start = climb->object->PointToWorld({0, 0, -RunUp});
    start.y = 0;
    SCOPED_TRACE(fmt::format("{} from {}, {}", climb->Describe(), start.x, start.z));
    Place(start, ToEuler(climb->object->Rotation()).y);
    HoldDash();
    EXPECT_TRUE(RunUntil([] { return Local().GetState() == State::DashClimb; }, 1));
    HoldWalk({});
    Keys().isInputDash = false;
    Hold(1.5f);
    EXPECT_NEAR(Local().GetOwnerPosition().y, Roof, 0.1f);
  }
}

TEST_F(MovementTest, OneFlickIsOneDodgeAlsoWhenTheNextUpdateIsLate) {
  const Ref<PlayerServer> remote = AddDummy(openGround);
  // The count grows with each update, so none repeats the time of an earlier one.
  auto tell = [&, count = 0](bool flicks) mutable {
    Packet::Shared<Packet::PlayerUpdate> update;
    update.Edit() = {.localTimeCount = ++count,
                     .key = KeyInput{.worldDirectionFlick = Axis::Right, .trgDodge = flicks}.ToPacket()};
    remote->OnEvent(update);
  };
  for (int dodges = 1; dodges <= 2; ++dodges) {
    tell(false);  // it comes in the same frame as the next flick
    tell(true);
    RunFor(1.5f);
    EXPECT_EQ(remote->result.dodgeCount, dodges);
    // Leaving the dodge by force gives a flick that was kept by mistake the chance to start a
    // second one, which the count would then show.
    remote->SetState(State::Reload);
    RunFor(0.1f);
    EXPECT_EQ(remote->result.dodgeCount, dodges);
  }
}

// The server begins a rush a moment before the client does.
TEST_F(MovementTest, NoReportPutsARushBack) {
  TheBattle().regulation.isOnline = true;
  Place(openGround);
  Keys().isInputGangAction = true;
  // The key is let go only once some charge has built up.
  ASSERT_TRUE(RunUntil([] { return Local().status.gangAction->chargeLevel.value > 0; }));
  Keys().GangAction(Local());
  Keys().isInputGangAction = false;
  float farthest = openGround.z;
  for (int frame = 0; frame < 120; ++frame) {
    RunFrames();
    // Measured from the farthest point so far, not from the last frame, so a slow drift backwards
    // fails as well as a jump.
    ASSERT_GT(Server().GetOwnerPosition().z, farthest - 1);
    farthest = std::max(farthest, Server().GetOwnerPosition().z);
  }
  EXPECT_GT(farthest, openGround.z + 5);
}

TEST_F(MovementTest, ARemotePlayersCopyStaysNearWithoutJumping) {
  const Ref<PlayerServer> remote = AddDummy(openGround + Vec3(0, 0, 4));
  const PlayerClient& copy = *TheBattle().battleClient->GetPlayer(remote->GetObjectId());
  Place(openGround);
  const auto follow = [&](float largestGap) {
    Vec3 last = copy.GetOwnerPosition();
    for (int frame = 0; frame < 60; ++frame) {
      RunFrames(1, 1.0 / 60);
      // `exchange` hands out the position of the frame before and stores the new one. A limit of
      // 0.25 a frame allows 15 a second at this rate.
      EXPECT_LT(glm::distance(std::exchange(last, copy.GetOwnerPosition()), copy.GetOwnerPosition()), 0.25f);
    }
    EXPECT_LT(glm::distance(copy.GetOwnerPosition(), remote->GetOwnerPosition()), largestGap);
    EXPECT_NEAR(DeltaAngle(ToEuler(copy.GetOwnerRotation()).y, ToEuler(remote->GetOwnerRotation()).y), 0, 5);
  };

  // A reference to the input on the server: what is set here stays held through all the frames of
  // `follow`.
  KeyInput& keys = remote->localCurrentKey;
  keys.isInputWalk = true;
  for (const Vec3& direction : {Axis::Right, Axis::Forward, -Axis::Right}) {
    keys.worldDirection = direction;
    follow(0.5f);
  }
  keys.isInputWalk = false;
  keys.worldDirection = {};
  follow(0.1f);

  // The client hears of this push only by where it leads.
  const Vec3 start = remote->GetOwnerPosition();
  remote->motion.AddPush(Axis::Right * 8.0f);
  follow(0.1f);
  // Without a real push the copy would pass just by standing still.
  EXPECT_GT(glm::distance(remote->GetOwnerPosition(), start), 0.5f);
}

}  // namespace
}  // namespace Qel
