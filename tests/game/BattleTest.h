#pragma once

#include "battle/client/BattleClient.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "tests/game/GameTest.h"

namespace Qel {

// The whole game, in an offline battle. The test holds the keys in place of the pad.
class BattleTest : public GameTest {
 protected:
  static constexpr int32_t TrialStageId = 1;
  // Four teams of three.
  static inline const Battle::Regulation SmallMatch{.rule = Battle::Rule::TeamSurvival, .stageId = 102};

  using GameTest::GameTest;
  // The game plays on without an effect or a sound that its content lacks. A test fails.
  void TearDown() override;

  // Each registers a player first, if there is none, and returns when the battle takes input.
  void StartTrial(Game::CharacterId gang = Game::CharacterId{1});
  void StartBattle(Battle::Regulation regulation, Game::CharacterId gang = Game::CharacterId{1},
                   std::shared_ptr<const ::common::BattleInitInfo> participants = nullptr);
  // Back to the lobby's door.
  void LeaveBattle();

  static StateBattle& TheBattle();
  // In a match only.
  static StateBattleTeamSurvival& Rule() { return *TheBattle().RuleAs<StateBattleTeamSurvival>(); }
  static LocalPlayer& Local() { return *TheBattle().battleClient->localPlayer; }
  // The server's copy of the local player.
  static PlayerServer& Server() { return *TheBattle().battleServer->GetPlayer(Local().GetObjectId()); }
  // What the player holds from now on. The first call takes the pad away.
  static KeyInput& Keys();
  static void HoldWalk(const Vec3& direction);
  // Puts the local player there, and lets the server follow.
  void Place(const Vec3& position, float yaw = 0);
  // A player of another team who does nothing.
  Ref<PlayerServer> AddDummy(const Vec3& position, Game::CharacterId gang = Game::CharacterId{1});

  void RunFor(float seconds, int framesPerSecond = 60);
  // False if it hasn't come true within that much of the game's time.
  bool RunUntil(const std::function<bool()>& condition, float seconds = 10, int framesPerSecond = 60);
};

}  // namespace Qel
