#pragma once

#include <vector>

#include "battle/player/PlayerRecords.h"
#include "engine/scene/SceneObject.h"
#include "engine/task/Task.h"
#include "tutorial/ITutorialProgress.h"

namespace Qel {

class ItemServer;
class LocalPlayer;
class PlayerServer;
class StateBattle;
class StateBattleTutorial;
class TreasureChestServer;

enum class TutorialAction { Walk, Dash, Sprint, Dodge, Aim, GangAction, GangSkill, Bullet };

ActionAvailable AllowOnly(const std::vector<TutorialAction>& actions);

// The base of the stages of the tutorial battle. A lesson's step makes one from its template in Tutorial/Stages. It
// prepares the world or watches the player, and then removes its object, which ends a step that waits for it.
class BattleTutorialSequence : public Component, public ITutorialProgress {
 public:
  Progress GetProgress() const final { return progress; }
  // The rule removes the others when the result begins.
  virtual bool OutlastsFight() const { return false; }

 protected:
  static constexpr const char* ObstacleObjectName = "TutorialObstacles";

  // The stage is over when this ends, in whatever way.
  virtual Task<> Run() = 0;
  void Report(float done, float total);
  void Report(const Progress& now) { progress = now; }

  StateBattleTutorial& Rule() const;
  LocalPlayer& Player() const;
  // The server's copy of the player.
  PlayerServer& PlayerOnServer() const;
  void ShowPad(bool shown) const;

  // Both may be empty.
  Ref<PlayerServer> Elite() const;
  Ref<TreasureChestServer> LockedChest() const;
  void SetEliteAwake(bool awake) const;
  // Raises the life to this share, if it is below.
  static void KeepLifeAbove(Ref<PlayerServer> player, float share);
  // The piles that lie within reach or are still in the air.
  std::vector<Ref<ItemServer>> GoldLeft() const;
  // Whether a broken chest has yet to scatter its gold.
  bool IsChestOpening() const;

  // How far a chest or an enemy is beaten: the gauge fills while the numbers count the life down.
  static Progress LifeTaken(float hp, float maxHp) { return {hp, maxHp, 1 - Clamp01(hp / maxHp)}; }
  // How many piles of those seen so far are taken. Call it once a frame.
  Progress GoldTaken();

  Ref<StateBattle> battle;

 private:
  void OnStart() final;
  Task<> RunAndLeave();

  Progress progress;
  size_t pilesSeen = 0;
};

}  // namespace Qel
