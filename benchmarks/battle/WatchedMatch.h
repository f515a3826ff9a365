#pragma once

#include <deque>

#include "battle/cockpit/Cockpit.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/display/Display.h"
#include "engine/gpu/Gpu.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/BattleTest.h"

namespace Qel {

// An offline match of 36 players, drawn off-screen by the real driver. The local player walks in the tracks of the bot
// that has the most players around it, so the camera sees what a player in the thick of it sees.
class WatchedMatch : public BattleTest {
 public:
  static constexpr Vec2Int ScreenSize{540, 960};

  // Returns in the last seconds of the opening, shortly before the buses start.
  explicit WatchedMatch(Config::Quality::Level level) {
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
    StartBattle({.rule = Battle::Rule::TeamSurvival, .stageId = TwelveTeamsOfThree});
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

  using BattleTest::RunFrames;

 private:
  void TestBody() override {}

  static bool IsAboutToStart() {
    return Rule().TeamProgress() == TeamSurvivalProgress::StartEvent && Rule().timeOfStartCountDown.Value().value < 2;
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
