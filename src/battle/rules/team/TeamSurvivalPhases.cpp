// How a team battle moves from one phase to the next.

#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/result/BattleResult.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/rules/team/MatchOpening.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Numbers.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "shell/GameManager.h"

namespace Qel {

namespace {

// Returns whether the clock has run out.
bool CountDown(ReactiveRangedFloat& clock, float deltaTime) {
  // SetClock holds the clock within its range, so once it has run out, further calls keep
  // returning true. StepStartEvent depends on that.
  SetClock(clock, clock.Value().value - deltaTime);
  return clock.Value().value <= 0;
}

void CutShort(ReactiveRangedFloat& clock, float seconds) {
  // Only ever shortens: cutting to 10 turns 40 into 10 but leaves 6 alone. It can thus be called
  // each frame without holding the clock still.
  if (clock.Value().value > seconds) SetClock(clock, seconds);
}

// The test is given a player by reference, so the list must not hold empty entries.
template <class Test>
int32_t CountOf(const BattleServer& server, Test counts) {
  return int32_t(
      std::ranges::count_if(server.players, [&](const Ref<PlayerServer>& player) { return counts(*player); }));
}

}  // namespace

void StateBattleTeamSurvival::FrameStep() {
  if (!isReady || battle->IsExiting()) return;
  const float deltaTime = Time::Delta();
  // Comes before the phase's step, because StepKingpin decides on these numbers.
  if (battle->battleServer) CountPlayers();

  // The two playing phases run on clients too, which keeps their clocks moving between snapshots.
  // The phases below are stepped only with the server's role; clients get them from the record.
  if (IsIn(Progress::PlayingRobberyPhase)) return StepRobbery(deltaTime);
  if (IsIn(Progress::PlayingEscapePhase)) return StepEscape(deltaTime);
  if (!battle->battleServer) return;
  if (IsIn(Progress::Greeting)) {
    StepGreeting(deltaTime);
  } else if (IsIn(Progress::GreetingAfter)) {
    // A plain float that isn't in the record: clients learn of the end of this wait by the change
    // of phase.
    timeOfGreetingAfter -= deltaTime;
    if (timeOfGreetingAfter <= 0) progress.SetValue(Progress::StartEvent);
  } else if (IsIn(Progress::StartEvent)) {
    StepStartEvent(deltaTime);
  }
}

void StateBattleTeamSurvival::OnProgressChanged(Progress next, Progress previous) {
  // Setting the same phase again must not start its work twice.
  if (next == previous) return;
  constexpr std::array Names{"none",   "greeting", "end of the greeting", "opening", "robbery", "escape",
                             "finish", "exit"};
  Log::Info("the team battle's phase: {}", size_t(next) < Names.size() ? Names[size_t(next)] : "unknown");
  progressChanged();
  if (opening && next == Progress::StartEvent) opening->PlayFlights();
  // Tests for any later phase, as a client can jump past the robbery. It is therefore called again
  // on each later change.
  if (opening && next > Progress::StartEvent) opening->EndFlights();

  // The task is kept because StepStartEvent waits for it before the robbery may begin.
  if (next == Progress::StartEvent && battle->battleServer) botFilling = FillWithBots().EndWith(this);
  if (next == Progress::PlayingRobberyPhase) BeginRobbery();
  if (next == Progress::Finish) {
    if (battle->battleClient) battle->battleClient->isIgnoreError = true;
    ConcludeMatch().EndWith(this).Ignore();
  }
}

// The teams change only when a player comes or is knocked out, so they are counted only then.
void StateBattleTeamSurvival::CountPlayers() {
  BattleServer& server = *battle->battleServer;
  const int32_t total = CountOf(server, [](const PlayerServer& player) { return !player.IsEnemy(); });
  const int32_t alive =
      CountOf(server, [](const PlayerServer& player) { return !player.IsEnemy() && !player.IsKnockOut(); });
  // A knock-out changes only the living, a newcomer the total; either is enough to count the teams
  // again.
  if (total == totalPlayerCount.Value().value && alive == alivePlayerCount.Value().value) return;
  server.UpdateTeamCounts();
  // Stored before the counters change, so their listeners run with the new number of teams already
  // in place.
  livingTeamNum = server.GetLivingTeamNum();
  SetCount(totalPlayerCount, total);
  SetCount(alivePlayerCount, alive);
}

// --- Before the match ---

void StateBattleTeamSurvival::StepGreeting(float deltaTime) {
  // Online, the greeting's clock stands still until a first player has asked to join. If the limit
  // runs out before that, the battle ends without a match.
  if (battle->regulation.isOnline && playerUserIds.empty()) {
    currentUserJoinTimeoutForGreetingState -= deltaTime;
    if (currentUserJoinTimeoutForGreetingState > 0) return;
    Log::Warning("Player Join Timeout.");
    return battle->Exit();
  }

  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  const int32_t readyPlayers = CountOf(*battle->battleServer, [](const PlayerServer& player) {
    return !player.IsBot() && player.receivedBattleProgress >= Progress::Greeting &&
           player.HasClientFlag(ClientFlag::Ready);
  });
  // Spectators count as ready on arrival: with a session of 4, 3 ready players and 1 spectator are
  // enough. Bots are left out, or they would cut the greeting short for users still loading.
  if (readyPlayers + std::ssize(audienceUserIdJoined) >= totalSessionPlayerNum) {
    CutShort(timeOfGreeting, rules.startCountdownTime);
  }
  // Returns before the bot timer, so no bot is begun here in the frame that ends the greeting.
  if (CountDown(timeOfGreeting, deltaTime)) return progress.SetValue(Progress::GreetingAfter);

  autoCreateBotPlayerTimeCount += deltaTime;
  if (autoCreateBotPlayerTimeCount < rules.autoCreateBotPlayerTimeSpan) return;
  autoCreateBotPlayerTimeCount = 0;
  // During the greeting one bot comes per time span, and places reserved for expected users stay
  // free. FillWithBots takes what is left afterwards.
  if (HasRoomForBot(GameManager::I()->reservedPlayerSessionsCount)) {
    botCreations.push_back(CreateNextBotPlayer().EndWith(this));
  }
}

void StateBattleTeamSurvival::StepStartEvent(float deltaTime) {
  // The clock stays at zero once the flights' time is over, so each later frame gets past this
  // line and waits below.
  if (!CountDown(timeOfStartCountDown, deltaTime)) return;
  // The buses wait for the players who are still loading, and for the clients that lag a phase behind.
  const int32_t laggards = CountOf(*battle->battleServer, [](const PlayerServer& player) {
    // Players without a connection have no client that could report a phase, so they aren't waited
    // for.
    return player.connectionId && player.receivedBattleProgress < Progress::StartEvent;
  });
  timeOfStartCountDown_TimeOut += deltaTime;
  const bool areAllThere = botFilling.IsDone() && laggards == 0;
  // The timeout starts only after the countdown, so the longest wait is the flights' time plus
  // playerWaitTimeout. When it strikes, the match begins even if bots are unfinished.
  if (areAllThere || timeOfStartCountDown_TimeOut >= BattleParams().teamBattle.playerWaitTimeout) {
    progress.SetValue(Progress::PlayingRobberyPhase);
  }
}

// --- The match ---

void StateBattleTeamSurvival::BeginRobbery() {
  if (busrunController) {
    // With buses, the players are hidden as the ride begins.
    battle->SetAllPlayersVisible(false);
    busrunController->StartRun();
  } else if (battle->battleServer) {
    // Without buses, the recording of positions is switched on here, and only where the server's
    // role runs.
    for (const Ref<PlayerServer>& player : battle->battleServer->players) player->InitRecordPosition(/*enable=*/true);
  }
  if (battle->battleClient) SoundManager::I()->PlayVoice("Sound/VOICE/Battle/vo_gc001_game_start_01");
}

void StateBattleTeamSurvival::StepRobbery(float deltaTime) {
  if (busrunController) busrunController->Step(deltaTime, GameTime());
  // The order matters: during the intro the && skips CountDown, and the clock doesn't move.
  const bool isTimeUp = !IsPlayingBusrunIntro() && CountDown(timeOfRobberyPhase, deltaTime);
  StepKingpin();
  // Undoes what StepKingpin changed, once, as the exchange also clears the flag. It stands after
  // StepKingpin, so a last stand that begins in the very frame the time ends is undone as well.
  if (isTimeUp && std::exchange(isStartedKingpinPlayerMode, false)) ChangeAttackable(true);
  if (!battle->battleServer) return;

  // A match that everybody has left finishes like any other, so that their scores are reported.
  const bool isDeserted = battle->regulation.isOnline && battle->battleServer->GetActivePlayerNum() == 0;
  // Only the server's role ends the match; a client whose own clock has reached zero waits for the
  // record.
  if (isTimeUp || isDeserted) progress.SetValue(Progress::Finish);
}

void StateBattleTeamSurvival::StepEscape(float deltaTime) {
  if (CountDown(timeOfEscapePhase, deltaTime) && battle->battleServer) progress.SetValue(Progress::Finish);
}

void StateBattleTeamSurvival::StepKingpin() {
  // Lets the last stand begin once per match; the flag is never set back here.
  if (!isCheckKingpin) return;
  if (battle->battleServer) {
    // At least two players must have taken part, or a player alone on the stage would trigger it
    // at once. Clients keep the value that OnEvent copied from the record.
    isStartedKingpinPlayerMode = totalPlayerCount.Value().value >= 2 && livingTeamNum <= 1;
  }
  if (!isStartedKingpinPlayerMode) return;
  isCheckKingpin = false;
  // With 95 seconds left and a lastPlayerTime of 10, the clock drops to 10, while 7 would stay 7.
  // GameTime is derived from this clock and jumps ahead by the same amount.
  CutShort(timeOfRobberyPhase, BattleParams().teamBattle.lastPlayerTime);
  ChangeAttackable(false);
  // Reads the clock after the cut and rounds up, so 6.4 seconds show as 7.
  if (battle->cockpit) battle->cockpit->OnStartTeamSurvivalKingpinPlayer(Ceil(timeOfRobberyPhase.Value().value));
}

void StateBattleTeamSurvival::ChangeAttackable(bool attackable) const {
  // Where both roles run, the server's side makes the change. Without a server there must be a
  // client, which is used untested.
  if (battle->battleServer) {
    battle->battleServer->ChangeAttackable(attackable);
  } else {
    battle->battleClient->ChangeAttackable(attackable);
  }
}

// Runs once, in every role, when the match is over.
Task<> StateBattleTeamSurvival::ConcludeMatch() {
  battle->battleResult->StartOverallResult();
  // Other processes stop here, with the result started. What follows closes down a dedicated
  // server's match.
  if (!GameManager::IsServer()) co_return;
  while (!battle->battleResult->IsServerRebootCountdownOk()) co_await NextFrame();
  // Holds the match open while it is still being watched; nextMatchWaitTime is handed over as the
  // time for this.
  co_await battle->battleServer->WaitWhileWatched(BattleParams().environment.nextMatchWaitTime);
  progress.SetValue(Progress::Exit);
  battle->Exit();
}

}  // namespace Qel
