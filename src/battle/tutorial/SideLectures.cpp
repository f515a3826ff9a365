// The stages that watch the free fight at the tutorial's end, and start a lesson when its moment has come. No step may
// wait for one of them, since they wait until no lesson plays.

#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/result/screens/UIBattleResultGetItem.h"
#include "battle/rules/StateBattleTutorial.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "battle/tutorial/BattleTutorialSequence.h"
#include "engine/fields/Fields.h"
#include "engine/scene/NameSearch.h"
#include "engine/task/Awaiters.h"
#include "tutorial/TutorialManager.h"

namespace Qel {

// The base of the watchers. The fight pauses during the lesson. If the lesson is cleared, the watcher ends at once.
class BattleTutorialWatcher : public BattleTutorialSequence {
 public:
  void Fields(FieldVisitor& f) override {
    f("tutorialId", tutorialId);
    f("tutorialTrigger", tutorialTrigger);
  }

 protected:
  virtual Task<> WaitForMoment() = 0;
  virtual void OnCleared() {}
  void SetFightGoing(bool going) const {
    ShowPad(going);
    SetEliteAwake(going);
  }

 private:
  Task<> Run() final {
    const Ref<TutorialManager> tutorial = TutorialManager::I();
    if (tutorial->IsClearedTutorial(tutorialId)) co_return OnCleared();
    co_await WaitForMoment();
    while (tutorial->IsInTutorial()) co_await NextFrame();
    if (!OutlastsFight()) SetFightGoing(false);
    co_await tutorial->PlayTutorial(tutorialTrigger);
    if (!OutlastsFight()) SetFightGoing(true);
  }

  int32_t tutorialId = 0;
  TutorialTrigger tutorialTrigger = TutorialTrigger::Test;
};

// The first use of a card.
class BattleTutorialStage03_Etc_BulletLock final : public BattleTutorialWatcher {
  Task<> WaitForMoment() override {
    while (Rule().usedBulletSlotIndex < 0) co_await NextFrame();
  }
};

// That card has cooled down.
class BattleTutorialStage03_Etc_Cooldown final : public BattleTutorialWatcher {
  bool IsCardIn(CardState state) const {
    const Battle::Card* card = Player().GetCard(Rule().usedBulletSlotIndex);
    return card && card->state.Value() == state;
  }

  Task<> WaitForMoment() override {
    while (!IsCardIn(CardState::InUse)) co_await NextFrame();
    while (!IsCardIn(CardState::Standby)) co_await NextFrame();
  }
};

// The player's level has risen.
class BattleTutorialStage03_Etc_Lv final : public BattleTutorialWatcher {
  Task<> WaitForMoment() override {
    const int32_t level = Player().status.level.Value();
    while (Player().status.level.Value() == level) co_await NextFrame();
  }
};

// The player is rich, or has beaten the elite and emptied the van.
class BattleTutorialStage03_Etc_Pocket final : public BattleTutorialWatcher {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialWatcher::Fields(f);
    f("needDollar", needDollar);
  }

 private:
  bool IsAllRobbed() const {
    const Ref<PlayerServer> elite = Elite();
    return (!elite || !elite->IsValidAimTarget()) && !LockedChest() && !IsChestOpening() && GoldLeft().empty();
  }

  Task<> WaitForMoment() override {
    while (Player().status.gold.Value() < needDollar && !IsAllRobbed()) co_await NextFrame();
  }

  int32_t needDollar = 500000;
};

// Starts the free fight, keeps the player alive in it, and closes it when the watchers that it names are gone.
class BattleTutorialStage03_Etc_End final : public BattleTutorialWatcher {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialWatcher::Fields(f);
    f("actions", actions);
    f("waitObjects", waitObjects);
    f("playerHpLowLimit", playerHpLowLimit);
  }
  void FrameStep() override {
    if (battle) KeepLifeAbove(&PlayerOnServer(), playerHpLowLimit);
  }

 private:
  void OnCleared() override { Rule().battleTutorialFinish = true; }

  Task<> WaitForMoment() override {
    Player().available = AllowOnly(actions);
    SetFightGoing(true);
    for (const std::string& name : waitObjects) {
      const Ref<SceneObject> watcher = FindObjectNamed(name);
      while (watcher) co_await NextFrame();
    }
  }

  std::vector<TutorialAction> actions;
  std::vector<std::string> waitObjects;
  float playerHpLowLimit = 0.2f;
};

// The result screen has shown the whole reward.
class BattleTutorialStage03_Etc_Result final : public BattleTutorialWatcher {
 public:
  bool OutlastsFight() const override { return true; }

 private:
  Task<> WaitForMoment() override {
    for (Ref<UIBattleResultGetItem> screen; !screen || !screen->IsEnableNext();) {
      co_await NextFrame();
      screen = FindObjectOfType<UIBattleResultGetItem>();
    }
  }
};

namespace {
const Registered<BattleTutorialStage03_Etc_BulletLock, BattleTutorialStage03_Etc_Cooldown, BattleTutorialStage03_Etc_Lv,
                 BattleTutorialStage03_Etc_Pocket, BattleTutorialStage03_Etc_End, BattleTutorialStage03_Etc_Result>
    watchers;
}

}  // namespace Qel
