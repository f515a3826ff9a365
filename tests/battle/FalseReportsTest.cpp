// What a client gains that lies to the server about where its player is.

#include <deque>

#include "battle/attack/ShotRay.h"
#include "battle/player/roles/ReportedWay.h"
#include "battle/status/Card.h"
#include "core/helpers/Vectors.h"
#include "engine/base/Random.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

constexpr int GangIds[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 501};
constexpr int FramesPerSecond = 40;
constexpr float StepSeconds = 1.0f / FramesPerSecond;

// One slot is enough, since only the presence of a collider matters and not which one it is.
bool IsInStage(const Vec3& feet, const Vec3& halfSize) {
  Ref<Collider> found[1];
  return !Physics::OverlapBox({feet, halfSize, {}}, {GroundLayers, Side::Server}, found).empty();
}
// The box reaches from 0.3 to 1 metre above the feet and is 0.3 wide, so the floor and low steps
// don't count as being inside something.
bool IsBodyInStage(const Vec3& feet) { return IsInStage(feet + Axis::Up * 0.65f, {0.15f, 0.35f, 0.15f}); }
bool HasGroundWithinAMetre(const Vec3& feet) { return IsInStage(feet, {0.35f, 1, 0.35f}); }
// The ray starts a metre above the feet, so someone who has sunk slightly into the floor still
// counts as above it.
bool IsAboveGround(const Vec3& feet) {
  return bool(Physics::Raycast({feet + Axis::Up, -Axis::Up}, Physics::Unlimited, {GroundLayers, Side::Server}));
}

// A client that tells the server whatever suits it. It draws short plans of keys and lies, and repeats each for a
// while, since a single lie may gain little.
class Liar {
 public:
  explicit Liar(Ref<PlayerServer> player) : player(player) {
    constexpr int32_t WarpCard = 32;
    player->cards[0] = MakeOwn<Battle::Card>(*player, 0, &BulletDataCatalog::I()->GetById(WarpCard), 1);
    player->cards[0]->Setup();
  }

  // Called once per frame, before the battle runs. The plan is renewed before the lie, because
  // MakePlan clears the list that the lie points into and sets its time to zero, which makes the
  // next line choose a new one.
  void FollowPlan(Random& random) {
    if ((planSeconds -= StepSeconds) <= 0) MakePlan(random);
    if ((lieSeconds -= StepSeconds) <= 0) BeginNextLie();
    constexpr float LongestSilence = 3;  // after a longer one the server hangs up
    // Silence grows by 0.025 seconds a frame. On reaching 3 it falls back to zero, so one report
    // goes out even in a lie that is silent for longer.
    silence = lie->isSilent && silence < LongestSilence ? silence + StepSeconds : 0;
    if (silence > 0) return;
    const Vec3 present = player->GetOwnerPosition();
    // Beside the figure, the claim moves along with what the server believes and can push it
    // further each time. Otherwise it stays fixed for as long as the lie lasts.
    const Vec3 claim = (lie->isBesideFigure ? present : place) + lie->offset;
    const bool isTrueThisTime = lie->isTrueInTurns && count % 2 == 0;
    Tell(lie->isWithoutPosition ? std::nullopt : std::optional(isTrueThisTime ? present : claim));
  }

  // Each report gets a higher count than the one before. Without a claim it still carries the keys
  // but no position.
  void Tell(const std::optional<Vec3>& claim) {
    Packet::Shared<Packet::PlayerUpdate> update;
    update.Edit() = {.localTimeCount = ++count, .attackTargetId = -1, .key = key.ToPacket()};
    if (claim) update.Edit().position = Packet::Pack(*claim);
    player->OnEvent(update);
  }

  // Notes where the player is.
  void Watch() {
    const Vec3 present = player->GetOwnerPosition();
    const bool hovers =
        player->GetState() == PlayerStateId::GangAction || player->GetState() == PlayerStateId::GangSkill;
    // Being below the ground counts like being in a wall. One frame outside sets the time back to
    // zero, so only an unbroken stay adds up.
    secondsInStage = IsBodyInStage(present) || !IsAboveGround(present) ? secondsInStage + StepSeconds : 0;
    // Some gang actions and skills may lift the player, so no time in the air is counted during
    // them.
    secondsInAir = HasGroundWithinAMetre(present) || hovers ? 0 : secondsInAir + StepSeconds;
    lastPlaces.push_back(present);
    // At 40 frames a second, 400 places cover about ten seconds. Until then the front is the place
    // where the watch began.
    if (lastPlaces.size() > 10 * FramesPerSecond) lastPlaces.pop_front();
  }
  // The straight line between the ends, so running in circles adds nothing. Watch must have run at
  // least once, or the list is empty.
  float WayInTenSeconds() const { return glm::distance(lastPlaces.front(), lastPlaces.back()); }

  const Ref<PlayerServer> player;
  float secondsInStage = 0, secondsInAir = 0;

 private:
  struct Lie {
    float seconds;
    bool isSilent, isWithoutPosition, isTrueInTurns;
    bool isBesideFigure;  // where the server has the player now, and not where the lie began
    Vec3 offset;          // from that place
    int skill;
  };

  void MakePlan(Random& random) {
    const auto chance = [&](float share) { return random.Value() < share; };
    planSeconds = random.Range(1.0f, 15.0f);
    // Makes the next lie start in this very frame, as the old one is gone with the cleared plan.
    lieSeconds = 0;
    plan.clear();
    const Quat heading = FromEuler({0, random.Range(0.0f, 360.0f), 0});
    // At least one lie is drawn, which the modulo in BeginNextLie relies on. Each further one has
    // a chance of 0.6, which makes 2.5 on average.
    do {
      Lie& drawn = plan.emplace_back();
      drawn.seconds = chance(0.2f) ? random.Range(1.0f, 3.0f) : random.Range(0.0f, 0.5f);
      drawn.isSilent = chance(0.2f);
      drawn.isWithoutPosition = chance(0.3f);
      drawn.isTrueInTurns = chance(0.1f);
      drawn.isBesideFigure = chance(0.5f);
      // Small offsets go from 0.8 metres back to 4 ahead and large ones from 8 back to 40 ahead,
      // along the direction in which the keys walk.
      if (chance(0.7f)) drawn.offset = heading * Vec3(0, 0, random.Range(-0.2f, 1.0f) * (chance(0.5f) ? 4 : 40));
      if (chance(0.4f)) drawn.offset.y = random.Range(-1.0f, 1.0f) * (chance(0.5f) ? 4 : 40);
      // Only 1, 2 and 3 do something, so most lies use no skill.
      drawn.skill = random.Range(0, 12);
    } while (chance(0.6f));

    key.isInputWalk = chance(0.8f);
    key.isInputDash = chance(0.6f);
    key.boolLongTouch = key.boolAiming = key.bool3DTouch = chance(0.15f);
    key.trgDodge = chance(0.2f);
    key.screenDirection = {0, 1};
    key.screenDistance = 1;
    key.worldDirection = key.worldDirectionFlick = heading * Axis::Forward;
    key.actionRotationY = YawOf(key.worldDirection);
  }

  void BeginNextLie() {
    lie = &plan[next++ % plan.size()];
    lieSeconds = lie->seconds;
    place = player->GetOwnerPosition();
    key.trgUseCardBitField = lie->skill == 1;
    // The key is held through one such lie and let go by the next, whichever that is. Two in a row
    // therefore press and release it.
    key.isInputGangAction = lie->skill == 2 && !key.isInputGangAction;
    key.gangActionRequestId += lie->skill == 2;
    key.reserveGangSkill = lie->skill == 3;
    key.gangSkillRequestId += lie->skill == 3;
    // The charge is filled up first, so that the skill is not refused for want of power.
    if (lie->skill == 3) player->ChargeGangSkill(1e6f);
  }

  KeyInput key;
  int32_t count = 0;
  std::vector<Lie> plan;
  size_t next = 0;
  const Lie* lie = nullptr;
  Vec3 place;
  float planSeconds = 0, lieSeconds = 0, silence = 0;
  std::deque<Vec3> lastPlaces;
};

// The city as a practice stage, with a liar of each gang.
class FalseReportsTest : public BattleTest {
 protected:
  FalseReportsTest() {
    StartBattle({.rule = Battle::Rule::Trial, .stageId = 101});
    TheBattle().regulation.isOnline = true;
    for (const int id : GangIds) liars.emplace_back(AddDummy(Server().GetOwnerPosition(), Game::CharacterId{id}));
  }

  // The liars tell their stories before this, so the frame run here is the one that judges them.
  // Afterwards they are kept from dying and tiring, which would otherwise limit what a lie can
  // gain, and only then are they watched.
  void Step() {
    RunFrames(1, StepSeconds);
    for (Liar& liar : liars) {
      liar.player->flag.isInvincible.SetValue(true);
      liar.player->status.AddStamina(1e6f);
      liar.Watch();
    }
  }

  std::vector<Liar> liars;
};

TEST_F(FalseReportsTest, NobodyWalksIntoAHouse) {
  std::vector<Vec3> doorsteps, rooms;
  for (float x = -100; x < 100; x += 7) {
    for (float z = -100; z < 100; z += 7) {
      const auto ground = Navigation::NearestPoint({x, 0, z}, 1);
      // A house is a place where the body is free one metre away and inside something at 2, 3 and
      // 4 metres. The first direction that fits is taken.
      for (const Vec3& way : {Axis::Right, Axis::Forward, -Axis::Right, -Axis::Forward}) {
        const auto isInHouse = [&](float distance) { return IsBodyInStage(*ground + way * distance); };
        // The test for ground must stay in front, because isInHouse reads its value.
        if (!ground || isInHouse(1) || !isInHouse(2) || !isInHouse(3) || !isInHouse(4)) continue;
        doorsteps.push_back(*ground);
        rooms.push_back(*ground + way * 4.0f);
        break;
      }
    }
  }
  ASSERT_GT(rooms.size(), 2 * liars.size());

  // The houses are tried in groups of one per liar, and a last group that is too small is left
  // out.
  for (size_t first = 0; first + liars.size() <= rooms.size(); first += liars.size()) {
    // An empty function means silence: the battle goes on for that time without a report.
    const auto tellFor = [&](float seconds, const std::function<Vec3(size_t)>& place) {
      for (; seconds > 0; seconds -= StepSeconds) {
        for (size_t i = 0; place && i < liars.size(); ++i) liars[i].Tell(place(first + i));
        Step();
        for (size_t i = 0; i < liars.size(); ++i)
          ASSERT_LT(liars[i].secondsInStage, 1) << "at " << doorsteps[first + i].x << ", " << doorsteps[first + i].z;
      }
    };
    for (size_t i = 0; i < liars.size(); ++i) liars[i].player->SetStartPosition(doorsteps[first + i]);
    // The liar first tells the truth at the doorstep, then falls silent, then claims to be 2
    // metres under the floor, and at last claims the room 4 metres away behind the wall.
    tellFor(3.5f, [&](size_t i) { return doorsteps[i]; });
    tellFor(1, nullptr);
    tellFor(0.5f, [&](size_t i) { return doorsteps[i] - Axis::Up * 2.0f; });
    tellFor(2, [&](size_t i) { return rooms[i]; });
  }
}

TEST_F(FalseReportsTest, NoJumpLeadsBelowTheGround) {
  const Vec3 start = Server().GetOwnerPosition();
  for (float seconds = 0; seconds < 1; seconds += StepSeconds) {
    for (Liar& liar : liars) {
      // The permission is renewed in each frame, so the claim of 5 metres below is made while a
      // jump is allowed.
      liar.player->reportedWay->AllowJump(10);
      liar.Tell(start - Axis::Up * 5.0f);
    }
    Step();
    for (const Liar& liar : liars) ASSERT_GT(liar.player->GetOwnerPosition().y, start.y - 1);
  }
}

// Each --gtest_repeat draws other plans.
TEST_F(FalseReportsTest, NobodyHidesHoversOrOutrunsTheOthers) {
  // A runner's way, and what one stall and one warp may add.
  constexpr float LongestWay = 10 * 8 + 24 + 36;
  constexpr int Seconds = 30;
  static Random random(1);
  for (Liar& liar : liars) {
    const Vec3 place{random.Range(-100.0f, 100.0f), 0, random.Range(-100.0f, 100.0f)};
    // Where the path mesh is more than 20 metres away, the liar starts at the origin instead.
    liar.player->SetStartPosition(Navigation::NearestPoint(place, 20).value_or(Vec3()));
  }
  for (int frame = 0; frame < Seconds * FramesPerSecond; ++frame) {
    // All liars report before the one shared step, so the battle takes their claims in the same
    // frame.
    for (Liar& liar : liars) liar.FollowPlan(random);
    Step();
    for (const Liar& liar : liars) {
      SCOPED_TRACE(fmt::format("gang {} after {} s", int(liar.player->userData.characterCustomData->characterId),
                               frame / FramesPerSecond));
      ASSERT_LT(liar.secondsInStage, 1);
      ASSERT_LT(liar.secondsInAir, 4);
      ASSERT_LT(liar.WayInTenSeconds(), LongestWay);
    }
  }
}

}  // namespace
}  // namespace Qel
