#pragma once

#include <deque>

#include "battle/cockpit/Cockpit.h"
#include "battle/rules/team/BotRoster.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/display/Display.h"
#include "engine/gpu/Gpu.h"
#include "engine/input/InputScript.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/BattleTest.h"
#include "tests/game/ScriptedUser.h"

namespace Qel {

// An offline match of 36 players, drawn off-screen by the real driver. The local player walks in the tracks of the bot
// that has the most players around it, so the camera sees what a player in the thick of it sees.
class WatchedMatch : public BattleTest {
 public:
  static constexpr Vec2Int ScreenSize{540, 960};

  // Returns in the last seconds of the opening, shortly before the buses start. With a gang, the local player is of
  // that one, and the bots are of all.
  explicit WatchedMatch(Config::Quality::Level level, std::optional<Game::CharacterId> gang = {}) {
    constexpr int32_t TwelveTeamsOfThree = 101;
    Launch();
    RegisterAs("Tester");
    Application& application = *Application::I();
    application.presentation = Presentation::Offscreen;
    Screen::I()->Reshape(ScreenSize, Rect::MinMax({}, ScreenSize));
    Display::I()->Open();
    AccountManager::I()->config.quality.level = level;
    AccountManager::I()->CallConfigChangedAll();
    application.drawsOnRequest = true;  // a picture a second will do until the start
    StartBattle({.rule = Battle::Rule::TeamSurvival, .stageId = TwelveTeamsOfThree},
                gang.value_or(Game::CharacterId{1}), gang ? Battle::DrawBotRoster() : nullptr);
    for (int second = 0; second < 60 && !IsAboutToStart(); ++second) {
      Gpu::I()->RequestFrame();
      RunUntil(&IsAboutToStart, 1, 10);
    }
    application.drawsOnRequest = false;
    RunFrames(2);  // they make the targets that a game has all the time
  }

  static bool IsPlaying() { return Rule().IsPlaying(); }

  // Moves the local player for the next frame, and keeps it alive.
  void FollowTheFight() {
    constexpr float StepLength = 0.1f;
    constexpr size_t StepsBehind = 40;
    if (!IsPlaying() || Local().GetState() == PlayerStateId::Invisible || Local().IsKnockOut()) return;
    Server().Heal(float(Server().status.maxHp.Value()));
    if (!leader || leader->IsKnockOut()) ChooseLeader();
    if (!leader) return;
    const Vec3 ahead = leader->GetOwnerPosition();
    if (tracks.empty() || glm::distance(tracks.back(), ahead) > StepLength) tracks.push_back(ahead);
    if (tracks.size() > StepsBehind) tracks.pop_front();
    const Quat heading = LookRotation(ProjectOnPlane(ahead - tracks.front(), Axis::Up));
    Local().SetStartPosition(tracks.front());
    Local().SetStartRotation(heading);
    TheBattle().cockpit->Warp(tracks.front(), heading);
  }

  // The match as a user meets it: the local player fights, is knocked out, watches the others, and leaves the ranking.
  // `runFrame` runs each frame.
  void PlayToTheEnd(const std::function<void()>& runFrame) {
    constexpr float SecondsToLive = 110;
    while (!IsPlaying()) runFrame();
    Local().intelligencePadControl = MakeOwn<ScriptedUser>(Local(), TheBattle(), UserSkill::Able);
    while (!Rule().IsGameFinish()) {
      if (!Server().IsKnockOut()) Rule().GameTime() < SecondsToLive ? Strengthen() : KnockOut();
      runFrame();
    }
    const Task<> leaving = InputScript::Play(R"(patience 100; tap "Next")");
    while (!leaving.IsDone()) runFrame();
    leaving.Result();
  }

  using BattleTest::RunFrames;

 private:
  void TestBody() override {}

  static bool IsAboutToStart() {
    return Rule().TeamProgress() == TeamSurvivalProgress::StartEvent && Rule().timeOfStartCountDown.Value().value < 2;
  }

  static void Strengthen() {
    constexpr float SkillSeconds = 15;
    PlayerStatus& status = Server().status;
    Server().Heal(float(status.maxHp.Value()));
    status.AddGangSkillPower(status.gangSkillPowerMax / SkillSeconds * Time::Delta());
  }

  static void KnockOut() {
    const Ref<PlayerServer> killer = TheBattle().battleServer->GetRichestPlayer();
    Server().causeOfDying.emplace().ownerObjectId = killer->GetObjectId();
    Server().SetState(PlayerStateId::Dead);
  }

  void ChooseLeader() {
    constexpr float Near = 25;
    const std::vector<Ref<PlayerServer>>& players = TheBattle().battleServer->players;
    ptrdiff_t most = 0;
    for (const Ref<PlayerServer>& bot : players) {
      if (!bot->IsBot() || bot->TeamId() < 0 || !bot->IsAttackHitEnable()) continue;
      const ptrdiff_t around = std::ranges::count_if(players, [&](const Ref<PlayerServer>& other) {
        return !other->IsKnockOut() && glm::distance(other->GetOwnerPosition(), bot->GetOwnerPosition()) < Near;
      });
      if (around > most) leader = bot;
      most = std::max(most, around);
    }
    tracks.clear();
  }

  Ref<PlayerServer> leader;
  std::deque<Vec3> tracks;
};

}  // namespace Qel
