#pragma once

#include "battle/protocol/records/BattleSync.h"
#include "battle/protocol/records/Join.h"
#include "battle/protocol/values/TeamSurvivalProgress.h"
#include "battle/session/Regulation.h"
#include "core/StepOrder.h"
#include "engine/datagram/ConnectionId.h"
#include "engine/object/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/task/Task.h"

namespace Qel {

class Cockpit;
class PlayerServer;
class StateBattle;

// The rule of one battle: it fills the stage, admits players, moves through its phases, and says what is allowed in
// each. It is a component beside the battle state, which adds it. This base allows everything.
class StateBattleRule : public Component {
 public:
  static constexpr int StepOrder = StepPlace::Rule;

  // Prepares the battle. If it fails, the battle ends with an error.
  virtual Task<> Start() = 0;
  // Before the battle state cleans up.
  virtual Task<> Exit();
  bool IsReady() const { return isReady; }

  virtual bool CanJoin() const { return true; }
  virtual bool CanPlayerControl() const { return true; }
  bool CanSearchEnemy() const { return CanPlayerControl(); }
  virtual bool IsShowBadge() const { return true; }
  virtual bool IsGameFinish() const { return false; }
  virtual bool CanAttack() const { return true; }
  virtual bool CanGiveDamage() const { return true; }
  virtual bool CanAutoHeal() const { return true; }
  virtual bool CanChargeGangSkillPower() const { return true; }
  virtual bool CanAutoChargeGangSkillPower() const { return false; }
  virtual bool CanGetGold() const { return true; }
  virtual bool CanUseCard() const { return true; }
  virtual bool CanUseSkill() const { return true; }
  virtual bool CanPostInitBot() const { return true; }
  virtual bool IsSyncLocalPlayerPositionToPlayerServer() const { return true; }
  virtual bool IsSyncPlayerServerPositionToPlayerClient() const { return true; }
  virtual bool CanViewNetworkCondition() const { return true; }

  // What the players need to know of a team battle. The other rules have none of it.
  virtual TeamSurvivalProgress TeamProgress() const { return TeamSurvivalProgress::Invalid; }
  virtual bool IsKingpinMode() const { return false; }
  // Whether a bot on the bus may decide to jump off.
  virtual bool CanLeaveBus() const { return true; }
  // The clock that the results count by.
  virtual float GameTime() const;

  // The server's side.
  virtual Task<> OnEventJoinRequest(ConnectionId connection, Packet::JoinRequest request) = 0;
  virtual void OnPlayerGoldChanged(int32_t /*difference*/) {}
  virtual void OnPlayerDied(PlayerServer&) {}
  // The user of a player who is knocked out has stopped watching.
  virtual void OnPlayerLeft(PlayerServer&) {}
  // The rule's record in each snapshot; the server adds the top player and the head counts. May be absent.
  virtual Packet::Shared<Packet::BattleSync> CreateBattleSync() { return {}; }

  // The client's side.
  virtual void OnEvent(const Packet::BattleSync&) {}

  Ref<StateBattle> battle;
  // The rule raises it whenever its progress is set. What is allowed may have changed.
  Event<> progressChanged;

 protected:
  bool isReady = false;
};

// Joins a rule to the game, with one line in its own file:
//   const RuleKind<StateBattleTrial> trial(Battle::Rule::Trial);
class RuleKindEntry {
 public:
  using Attach = Ref<StateBattleRule> (*)(SceneObject&);

  // Throws std::out_of_range for a rule that nothing runs.
  static Ref<StateBattleRule> Add(SceneObject& object, Battle::Rule rule);

  RuleKindEntry(Battle::Rule rule, Attach attach);
};

template <class T>
struct RuleKind : RuleKindEntry {
  explicit RuleKind(Battle::Rule rule)
      : RuleKindEntry(rule, [](SceneObject& object) -> Ref<StateBattleRule> { return object.Add<T>(); }) {}
};

}  // namespace Qel
