/*
 * Plays small matches as a player, a spectator or a replay, and checks that the viewer can leave
 * at awkward moments and lands on a home screen that works. A test starts its battle, drives it by
 * running clocks out, polling the rule and setting player states on the server, and then reads the
 * cockpit and the texts on screen. Viewer() works only while the battle's cockpit is a
 * CockpitAudience, so a test that begins as a player has to wait for that change first.
 */
#include "battle/cockpit/CockpitAudience.h"
#include "battle/drones/DroneClient.h"
#include "battle/hud/audience/UIBattleAudience.h"
#include "battle/hud/audience/UIBattleViewModeCount.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/rules/team/BusrunController.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "tests/game/BattleTest.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

using Phase = TeamSurvivalProgress;
constexpr int Rate = 10;  // frames a second

class MatchViewerTest : public BattleTest {
 protected:
  void StartMatch(ParticipantType type) {
    Battle::Regulation match = SmallMatch;
    match.participantType = type;
    StartBattle(match);
  }
  static CockpitAudience& Viewer() { return *TheBattle().cockpit.As<CockpitAudience>(); }
  static int32_t WatchedId() { return Viewer().targetPlayer->GetObjectId(); }

  // It cuts the waits before the robbery short.
  void Reach(Phase phase) {
    // The clocks are set again at each poll, but just those before the wanted phase: for
    // StartEvent the greeting is cut and the start countdown keeps its time. A later phase counts
    // as reached too, so the order of the enum matters.
    ASSERT_TRUE(RunUntil(
        [phase] {
          if (phase > Phase::Greeting) SetClock(Rule().timeOfGreeting, 0);
          if (phase > Phase::StartEvent) SetClock(Rule().timeOfStartCountDown, 0);
          return Rule().TeamProgress() >= phase;
        },
        30, Rate));
  }
  void ReachTheStreet() {
    Reach(Phase::PlayingRobberyPhase);
    ASSERT_TRUE(
        RunUntil([] { return Rule().busrunController->CurPhase() == BusrunController::Phase::Arrival; }, 40, Rate));
  }
  // The player's own knock-out, right after the jump from the bus.
  void ReachTheStreetAndFall() {
    Reach(Phase::PlayingRobberyPhase);
    RunFor(1.5f, Rate);
    Keys().trgBusTakeOff = true;
    ASSERT_TRUE(RunUntil([] { return Server().GetState() == PlayerStateId::Idle; }, 10, Rate));
    KnockOut(Server());
  }
  void KnockOut(PlayerServer& player) {
    // Each poll strikes again. A blow during the invincible time does nothing, so the attack is
    // repeated until one counts.
    const auto isFallen = [&player] {
      player.ApplyAttacked({.ownerObjectId = Rival().GetObjectId(), .power = 1e5f, .hitSpot = HitSpot::DoNotCheck});
      return player.IsKnockOut();
    };
    ASSERT_TRUE(RunUntil(isFallen, 10, Rate));  // who has just landed is invincible
  }
  static PlayerServer& Rival() {
    // The battle must hold a player of another team for whom IsEnemy is false, as the place found
    // is dereferenced at once.
    const auto isRival = [](const Ref<PlayerServer>& player) {
      return player->TeamId() != Server().TeamId() && !player->IsEnemy();
    };
    return **std::ranges::find_if(TheBattle().battleServer->players, isRival);
  }
  // The door is there, and nothing of the battle covers it.
  void ExpectToGetHome() {
    LeaveBattle();
    Play(R"(tap "Toggles/Battle"; await "RankMatch"; key Escape; gone "RankMatch")");
    EXPECT_FALSE(UIManager::I()->uiTransitionFade->IsOpen());
    EXPECT_FALSE(UIManager::I()->uiLoading->IsLoading());
    EXPECT_FALSE(UIManager::I()->Find("UI/Battle/UIBattleViewModeCount", nullptr));
  }
};

// One row of the table below. The name ends the name of the test, so it must be unique and made of
// letters, digits or underscores. After a knock-out the seconds count from the fall, since that
// wait comes last.
struct Moment {
  const char* name;
  ParticipantType type;
  Phase phase;
  float seconds;  // after the phase has begun
  bool isKnockedOut = false;
};

class LeavingTest : public MatchViewerTest, public ::testing::WithParamInterface<Moment> {};

TEST_P(LeavingTest, TheViewerGetsHome) {
  const Moment& moment = GetParam();
  StartMatch(moment.type);
  // Reach leaves the clock of the robbery alone. A Finish row therefore stops at the robbery
  // first, has that clock run out below, and only then waits for Finish.
  Reach(std::min(moment.phase, Phase::PlayingRobberyPhase));
  if (moment.isKnockedOut) ReachTheStreetAndFall();
  if (moment.phase == Phase::Finish) {
    SetClock(Rule().timeOfRobberyPhase, 0);
    Reach(Phase::Finish);
  }
  RunFor(moment.seconds, Rate);
  ExpectToGetHome();
}

constexpr ParticipantType Player = ParticipantType::Player;
constexpr ParticipantType Spectator = ParticipantType::Audience;
INSTANTIATE_TEST_SUITE_P(Match, LeavingTest,
                         ::testing::Values(Moment{"WaitingRoom", Player, Phase::Greeting, 0},
                                           Moment{"WhiteFade", Player, Phase::GreetingAfter, 0.2f},
                                           Moment{"WhileBotsLoad", Player, Phase::StartEvent, 0},
                                           Moment{"KillCamera", Player, Phase::PlayingRobberyPhase, 1, true},
                                           Moment{"ChangeOfCockpit", Player, Phase::PlayingRobberyPhase, 3.4f, true},
                                           Moment{"FinishOnTheBus", Player, Phase::Finish, 0.5f},
                                           Moment{"SpectatorsWaitingRoom", Spectator, Phase::Greeting, 0},
                                           Moment{"SpectatorsBus", Spectator, Phase::PlayingRobberyPhase, 0.5f},
                                           Moment{"SpectatorsVictoryScene", Spectator, Phase::Finish, 5},
                                           Moment{"Replay", ParticipantType::Replay, Phase::Finish, 5}),
                         [](const auto& info) { return info.param.name; });

TEST_F(MatchViewerTest, ASpectatorMovesOnFromAPlayerWhoFallsAndLeavesDuringASwitch) {
  StartMatch(Spectator);
  ReachTheStreet();
  // A switch is over only when the fade has ended and the target stands; either alone could hold
  // in the middle of it.
  const auto isSettled = [] { return !Viewer().isFadingOut && !Viewer().targetPlayer->IsKnockOut(); };
  ASSERT_TRUE(RunUntil(isSettled, 10, Rate));
  std::string modes;
  for (int i = 0; i < 3; ++i) {
    Play(R"(tap "LowerMenu/Camera")");
    modes += Viewer().uiBattleAudience->textCameraMode->GetText();
  }
  EXPECT_EQ(modes, "123");

  const int32_t fallen = WatchedId();
  // Anyone but the watched player will do as the killer. The cause is filled in before the state
  // changes, so that it is there when the cockpit looks for it.
  const Ref<PlayerServer> killer = *std::ranges::find_if(
      TheBattle().battleServer->players, [&](const auto& each) { return each->GetObjectId() != fallen; });
  TheBattle().battleServer->GetPlayer(fallen)->causeOfDying.emplace().ownerObjectId = killer->GetObjectId();
  TheBattle().battleServer->GetPlayer(fallen)->SetState(PlayerStateId::Dead);
  EXPECT_TRUE(RunUntil([] { return ShownText().find(" に倒された") != std::string::npos; }, 1, Rate));
  ASSERT_TRUE(RunUntil([&] { return WatchedId() != fallen && isSettled(); }, 10, Rate));

  // The player to whom the switch goes falls before it arrives.
  Viewer().NextPlayer(1);
  // No frame has run since the call, so this is still the old target. The others fall, whoever the
  // switch was meant for, and the viewer must come back to this one.
  const int32_t kept = WatchedId();
  for (const Ref<PlayerServer>& player : TheBattle().battleServer->players) {
    if (!player->IsEnemy() && player->GetObjectId() != kept) player->SetState(PlayerStateId::Dead);
  }
  // Without this second the condition below could be met before the switch had begun.
  RunFor(1, Rate);
  EXPECT_TRUE(RunUntil([&] { return WatchedId() == kept && isSettled(); }, 10, Rate));

  // With nobody left to watch, the way out is still open.
  TheBattle().battleServer->GetPlayer(kept)->SetState(PlayerStateId::Dead);
  Viewer().NextPlayer(-1);
  Play(R"(tap "Leave"; tap "OK")");
  AwaitDoor();
  EXPECT_FALSE(UIManager::I()->uiLoading->IsLoading());
}

TEST_F(MatchViewerTest, ASpectatorStaysWithAPlayerWhoLeavesAndSeesTheResult) {
  StartMatch(Spectator);
  Reach(Phase::PlayingRobberyPhase);
  const Ref<PlayerServer> leaver = TheBattle().battleServer->GetPlayer(WatchedId());
  // Marked as no bot first, so that the IsBot check below shows a change.
  leaver->SetBot(false);
  RunFor(1, Rate);

  // The link has no such connection, so the server takes it for lost.
  TheBattle().battleServer->Admit(ConnectionId{1}, leaver);
  EXPECT_TRUE(leaver->IsBot());
  EXPECT_TRUE(RunUntil([] { return Viewer().uiBattleAudience->buttonNext->object->IsActive(); }, 40, Rate));
  EXPECT_EQ(WatchedId(), leaver->GetObjectId());
  SetClock(Rule().timeOfRobberyPhase, 0);
  Play(R"(tap "Next")");
  AwaitDoor();
}

TEST_F(MatchViewerTest, TheFadesOfAKnockOutNeedNoKillCamera) {
  StartTrial();
  Cockpit& cockpit = *TheBattle().cockpit;
  // There is no cause of death yet, so the camera has nothing to follow and the fade falls back to
  // the text of an unexplained death.
  EXPECT_FALSE(cockpit.PlayCauseOfDeath());
  // The task is kept to see that the fade ends by itself, while isFadingOut stays set until
  // StartFadeIn.
  const Task<> fadingOut = cockpit.StartFadeOut(nullptr, 0, "");
  RunFor(0.3f);
  EXPECT_TRUE(fadingOut.IsDone() && cockpit.isFadingOut);
  EXPECT_EQ(UIManager::I()->uiTransitionFade->Alpha(), 1);
  EXPECT_THAT(ShownText(), ::testing::HasSubstr("謎の死をとげた"));
  cockpit.targetPlayer->causeOfDying =
      AttackParam{.ownerObjectId = TheBattle().battleClient->drones.at(0)->GetObjectId()};
  EXPECT_FALSE(cockpit.PlayCauseOfDeath()) << "the camera follows only players";
  RunFor(0.3f);
  EXPECT_THAT(ShownText(), ::testing::HasSubstr("謎の死をとげた"));
  const int32_t rival = AddDummy(Local().GetOwnerPosition() + Vec3(0, 0, 9))->GetObjectId();
  RunFor(0.3f);
  cockpit.targetPlayer->causeOfDying = AttackParam{.ownerObjectId = rival};
  EXPECT_TRUE(cockpit.PlayCauseOfDeath());
  RunFor(0.3f);
  EXPECT_THAT(ShownText(), ::testing::HasSubstr("Dummy に倒された")) << "it doesn't wait for the announcement before";
  cockpit.StartFadeIn(nullptr).Ignore();
  RunFor(0.3f);
  EXPECT_FALSE(cockpit.isFadingOut || UIManager::I()->uiTransitionFade->IsOpen());
}

TEST_F(MatchViewerTest, AKnockedOutSoloPlayerWatchesTheKillerAndSeesTheirStatisticsOnLeaving) {
  StartMatch(Player);
  ReachTheStreetAndFall();
  AwaitText(Rival().userData.name + " に倒された");
  // IsAudience comes first because WatchedId casts the cockpit to CockpitAudience, which it is not
  // before the change. After it the target may still be the viewer's own player, so that is ruled
  // out too.
  const auto isWatching = [] { return TheBattle().cockpit->IsAudience() && WatchedId() != Local().GetObjectId(); };
  ASSERT_TRUE(RunUntil(isWatching, 10, Rate));
  EXPECT_EQ(WatchedId(), Rival().GetObjectId());

  Play(R"(tap "Leave"; tap "OK")");
  AwaitText("生存時間");
  EXPECT_THAT(ShownText(), ::testing::HasSubstr("オフライン戦では"));
  Play(R"(tap "Next")");
  AwaitDoor();
}

}  // namespace
}  // namespace Qel
