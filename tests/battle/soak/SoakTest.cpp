// Matches of bots, watched from the audience and checked in every frame. scripts/soak plays whole ones through the
// variables SOAK_STAGE and SOAK_SEED; the script's head lists the others.

#include "assets/Assets.h"
#include "battle/result/BattleResult.h"
#include "battle/rules/team/BotRoster.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Random.h"
#include "engine/frame/Time.h"
#include "engine/net/Http.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/user/UserData.h"
#include "tests/battle/soak/Invariants.h"
#include "tests/battle/soak/MatchTally.h"
#include "tests/game/BattleTest.h"
#include "tests/game/ScriptedUser.h"

namespace Qel {
namespace {

class SoakTest : public BattleTest {
 protected:
  struct Match {
    int stageId = 0;
    int seed = 0;
    std::optional<float> seconds;     // of the robbery, if not all
    const UserSkill* user = nullptr;  // who takes part, if anybody
  };

  // What could pile up from match to match: objects, listeners, tasks and holds on assets.
  using Leftovers = std::array<size_t, 4>;

  static std::optional<int> Variable(const char* name) {
    const char* text = std::getenv(name);
    return text ? std::optional(std::stoi(text)) : std::nullopt;
  }

  SoakTest() {
    Launch();
    RegisterAs("Tester");
  }

  // From the door to the door. Fills `line` and `counts`, unless the test has failed.
  void PlayMatch(const Match& match) {
    ASSERT_NO_FATAL_FAILURE(Depart(match));
    StateBattleTeamSurvival& rule = Rule();
    Invariants invariants(TheBattle());
    const auto playUntil = [&](const std::function<bool()>& isReached, float seconds) {
      const auto isOver = [&] {
        if (!match.user) invariants.CheckFrame();
        return HasFailure() || isReached();
      };
      return RunUntil(isOver, seconds, frameRate) && !HasFailure();
    };

    const BattleParamSettings::TeamBattle& times = BattleParams().teamBattle;
    const float opening = times.offlineMatchingTime + times.startFadeOutTime + times.startFadeWaitTime +
                          rule.timeOfStartCountDown.Value().max + times.playerWaitTimeout;
    ASSERT_TRUE(playUntil([&] { return rule.IsPlaying(); }, opening));
    if (match.seconds) rule.timeOfRobberyPhase.SetValue({.value = *match.seconds, .max = *match.seconds});
    if (match.user) Local().intelligencePadControl = MakeOwn<ScriptedUser>(Local(), TheBattle(), *match.user);
    if (const auto points = Variable("SOAK_BATTLE_POINTS")) TheBattle().battleServer->SetEnemyBalanceSetting(*points);
    const auto tally = MakeOwn<MatchTally>(TheBattle());
    ASSERT_TRUE(playUntil([&] { return tally->Update(), rule.IsGameFinish(); }, times.robberyPhaseTime + 1));
    RunFrames(1, 1.0 / frameRate);
    if (!match.user) invariants.CheckFinish();

    ASSERT_TRUE(RunUntil([] { return TheBattle().battleResult->IsBattleResultFadeOutCompleted(); }, 10, frameRate));
    invariants.CheckResult();
    line = tally->Line();
    counts = tally->Counts();
    LeaveBattle();
  }

  Leftovers CountLeftovers() {
    RunFor(5, frameRate);
    CloseIdleHttpConnections();  // their number depends on how many requests happened to overlap
    RunFrames(1, 1.0 / frameRate);
    return {Lifetime::ObjectCount(), EventBase::TotalListenerCount(), Flow::UnfinishedCount(),
            BuiltinAssets::I()->HoldCount() + Assets::HoldCount()};
  }

  std::string line;
  std::string counts;

 private:
  // An earlier match makes the game reach the door later and fetch fewer tables. So the clocks are set to a round time,
  // and stand still while the battle fetches its tables.
  void Depart(const Match& match) {
    const auto records = UserData::I()->LoadOnStartBattle();
    PlayUntil([&] { return records.IsDone(); });
    SkipToRoundTime();
    Random::Shared() = Random(match.seed);
    GameManager::I()->currentGameState.As<StateHomeOnline>()->GoOfflineBattle(
        {.rule = Battle::Rule::TeamSurvival,
         .participantType = match.user ? ParticipantType::Player : ParticipantType::Audience,
         .stageId = match.stageId},
        Battle::DrawBotRoster());
    ASSERT_TRUE(RunUntil(&IsIn<StateBattle>, 10, frameRate));
    const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(2);
    while (!TheBattle().battleServer && std::chrono::steady_clock::now() < limit) RunFrames(1, 0);

    const ptrdiff_t requests = std::ssize(server->Seen());
    ASSERT_TRUE(RunUntil([] { return TheBattle().IsReady(); }, 120, frameRate));
    const std::vector<std::string> seen = server->Seen();
    EXPECT_THAT(std::vector(seen.begin() + requests, seen.end()), testing::Each("push"));
    if (const auto fixedRate = Variable("SOAK_FIXED_RATE")) Time::SetFixedDelta(1 / float(*fixedRate));
  }

  // Afterwards no part of a fixed step is left over. Times from one power of two to the next round alike.
  void SkipToRoundTime() {
    constexpr double Period = 1024;
    constexpr float WithinTolerance = 5e-7f;
    const double time = std::max(4 * Period, std::ceil((Time::Now() + 2) / Period) * Period);
    const float fixedDelta = Time::FixedDelta();
    Time::SetFixedDelta(1);
    RunFrames(1, time - 1 - Time::Now());
    Time::SetFixedDelta(1 + Time::FixedFraction() + WithinTolerance);
    RunFrames(1, time - Time::Now());
    Time::SetFixedDelta(fixedDelta);
  }

  const int frameRate = Variable("SOAK_FRAME_RATE").value_or(20);
};

TEST_F(SoakTest, TheSameSeedPlaysTheSameMatchAndLeavesNothingMore) {
  constexpr Match Short{.stageId = 102, .seed = 1, .seconds = 20};
  ASSERT_NO_FATAL_FAILURE(PlayMatch(Short));
  const std::string firstLine = line;
  const Leftovers afterFirst = CountLeftovers();

  ASSERT_NO_FATAL_FAILURE(PlayMatch(Short));
  EXPECT_THAT(CountLeftovers(), testing::Pointwise(testing::Le(), afterFirst));

  // What an earlier match has left loaded shortens the loading, so the comparison is with a new start of the game.
  RemoveAccountFiles();
  Launch();
  RegisterAs("Tester");
  ASSERT_NO_FATAL_FAILURE(PlayMatch(Short));
  EXPECT_EQ(line, firstLine);
}

TEST_F(SoakTest, DISABLED_AWholeMatch) {
  const int seed = Variable("SOAK_SEED").value();
  const std::string_view user = std::getenv("SOAK_USER") ? std::getenv("SOAK_USER") : "";
  ASSERT_NO_FATAL_FAILURE(PlayMatch({.stageId = Variable("SOAK_STAGE").value(),
                                     .seed = seed,
                                     .user = user == "idle"     ? &UserSkill::Idle
                                             : user == "clumsy" ? &UserSkill::Clumsy
                                             : user == "able"   ? &UserSkill::Able
                                                                : nullptr}));
  // The invariants would also hold for a match in which nothing happens.
  EXPECT_THAT(line, testing::Not(testing::ContainsRegex(" 0 (kills|chests|cards|of)")));
  fmt::print("seed {}: {}\n{}", seed, line, counts);
}

}  // namespace
}  // namespace Qel
