// The stages that wait for an action of the player, and report the progress to the gauge.

#include "battle/cockpit/Cockpit.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/session/StateBattle.h"
#include "battle/tutorial/BattleTutorialSequence.h"
#include "battle/weapons/Weapon.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/navigation/Navigation.h"
#include "engine/scene/NameSearch.h"
#include "engine/task/Awaiters.h"

namespace Qel {

// The base of the goals. The player has the pad, with the template's actions, until the goal is met.
class BattleTutorialProgress : public BattleTutorialSequence {
 public:
  void Fields(FieldVisitor& f) override { f("actions", actions); }

 protected:
  virtual Task<> Reach() = 0;
  virtual bool LeavesPadShown() const { return false; }

  // Call it once a frame. Reports how much of the longest distance so far is covered.
  bool HasApproached(float distance, float goal) {
    maxDistance = std::max(maxDistance, distance);
    Report(maxDistance - distance, maxDistance - goal);
    return distance <= goal;
  }
  // Returns true if no chest is locked.
  bool HasApproachedChest(float goal) {
    const Ref<TreasureChestServer> chest = LockedChest();
    return !chest || HasApproached(glm::distance(chest->GetOwnerPosition(), Player().GetOwnerPosition()), goal);
  }
  float WeaponRange() const { return Player().status.CurrentWeapon()->Range(); }

 private:
  Task<> Run() final {
    Player().available = AllowOnly(actions);
    ShowPad(true);
    co_await Reach();
    if (!LeavesPadShown()) ShowPad(false);
  }

  std::vector<TutorialAction> actions;
  float maxDistance = 0;
};

// Walk towards an object. If the object is missing, the goal is met at once.
class BattleTutorialStage01_01_Move final : public BattleTutorialProgress {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialProgress::Fields(f);
    f("targetObjectPath", targetObjectPath);
    f("targetObjectDistance", targetObjectDistance);
  }

 private:
  Task<> Reach() override {
    const Ref<SceneObject> target = FindObjectNamed(targetObjectPath);
    while (target &&
           !HasApproached(glm::distance(target->Position(), Player().GetOwnerPosition()), targetObjectDistance)) {
      co_await NextFrame();
    }
  }

  std::string targetObjectPath;
  float targetObjectDistance = 30;
};

// Aim, and let go or keep it up for a second.
class BattleTutorialStage01_02_Aim final : public BattleTutorialProgress {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialProgress::Fields(f);
    f("maxAimingTime", maxAimingTime);
  }

 private:
  bool IsAiming() const { return Player().GetState() == PlayerStateId::Aim; }

  Task<> Reach() override {
    while (!IsAiming()) co_await NextFrame();
    Report(1, 1);
    for (float aimingTimer = 0; aimingTimer <= maxAimingTime && IsAiming(); aimingTimer += Time::Delta()) {
      co_await NextFrame();
    }
  }

  float maxAimingTime = 1;
};

// Come within the weapon's range of the chest.
class BattleTutorialStage01_03_AttackRange final : public BattleTutorialProgress {
  Task<> Reach() override {
    while (!HasApproachedChest(WeaponRange())) co_await NextFrame();
  }
};

// Break the chest.
class BattleTutorialStage_Attack final : public BattleTutorialProgress {
  Task<> Reach() override {
    const Ref<TreasureChestServer> chest = LockedChest();
    while (chest && chest->hp > 0) {
      Report(LifeTaken(chest->hp, chest->maxHp));
      co_await NextFrame();
    }
    Report({0, GetProgress().total, 1});
  }
};

// Pick up all the gold.
class BattleTutorialStage_GatherMoney final : public BattleTutorialProgress {
  Task<> Reach() override {
    for (;;) {
      const Progress gold = GoldTaken();
      Report(gold);
      if (gold.progress == gold.total && !IsChestOpening()) break;
      co_await NextFrame();
    }
  }
};

// Dash up to the obstacles across the street. Without any, dash for a while.
class BattleTutorialStage02_01_Dash final : public BattleTutorialProgress {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialProgress::Fields(f);
    f("targetDashTime", targetDashTime);
    f("targetObstaclesRootPath", targetObstaclesRootPath);
    f("targetDistance", targetDistance);
  }

 private:
  // Along the street, to the nearest one.
  float DistanceTo(SceneObject& obstacles) const {
    float nearest = std::numeric_limits<float>::max();
    for (SceneObject& obstacle : obstacles.Children()) {
      nearest = std::min(nearest, std::abs(obstacle.Position().z - Player().GetOwnerPosition().z));
    }
    return nearest;
  }

  Task<> Reach() override {
    const Ref<SceneObject> obstacles = FindObjectNamed(targetObstaclesRootPath);
    if (obstacles && obstacles->ChildCount() > 0) {
      while (obstacles && !HasApproached(DistanceTo(*obstacles), targetDistance)) co_await NextFrame();
      co_return;
    }
    for (float totalDashTime = 0; totalDashTime < targetDashTime;) {
      co_await NextFrame();
      if (Player().GetState() == PlayerStateId::Dash) totalDashTime += Time::Delta();
      Report(totalDashTime, targetDashTime);
    }
  }

  float targetDashTime = 1;
  std::string targetObstaclesRootPath = ObstacleObjectName;
  float targetDistance = 3;
};

// Vault, slide or climb. The player keeps the pad, and so runs on.
class BattleTutorialStage02_02_Obstacles final : public BattleTutorialProgress {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialProgress::Fields(f);
    f("waitTimeAfterSprint", waitTimeAfterSprint);
  }

 private:
  bool LeavesPadShown() const override { return true; }
  bool IsCrossing() const {
    using enum PlayerStateId;
    const PlayerStateId state = Player().GetState();
    return state == DashGetOver || state == DashSliding || state == DashClimb;
  }

  Task<> Reach() override {
    const Ref<SceneObject> obstacles = FindObjectNamed(ObstacleObjectName);
    // A fast runner may be over them before this lesson has appeared.
    const auto isBeyond = [&] { return obstacles && Player().GetOwnerPosition().z > obstacles->Position().z + 1; };
    while (!IsCrossing() && !isBeyond()) co_await NextFrame();
    Report(1, 1);
    co_await NextTime(waitTimeAfterSprint);
  }

  float waitTimeAfterSprint = 2;
};

// The base of the goals in which the elite shoots. Neither he nor the player can be knocked out meanwhile.
class BattleTutorialDuel : public BattleTutorialProgress {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialProgress::Fields(f);
    f("playerHpLowLimit", playerHpLowLimit);
    f("eliteHpLowLimit", eliteHpLowLimit);
  }
  void FrameStep() override {
    if (!battle) return;
    KeepLifeAbove(&PlayerOnServer(), playerHpLowLimit);
    KeepLifeAbove(Elite(), eliteHpLowLimit);
  }

 private:
  float playerHpLowLimit = 0.2f;
  float eliteHpLowLimit = 0.5f;
};

// Walk towards the van. The elite then steps in, and shoots at the player, who can't move.
class BattleTutorialStage03_00_DamageWait final : public BattleTutorialDuel {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialDuel::Fields(f);
    f("targetHPRate", targetHPRate);
    f("enemySpawnList", enemySpawnList);
  }

 private:
  // If the player has not lost enough life after this time, something blocks the shots, and the elite is moved closer.
  static constexpr float PatienceSeconds = 8;
  static constexpr float CloseDistance = 3;

  Task<> Reach() override {
    while (!HasApproachedChest(WeaponRange())) co_await NextFrame();
    ShowPad(false);
    const Ref<PlayerServer> elite = Elite();
    if (!elite) co_return;
    const auto distance = [this](const Vec3& place) { return glm::distance(place, Player().GetOwnerPosition()); };
    if (!enemySpawnList.empty()) elite->SetStartPosition(std::ranges::min(enemySpawnList, {}, distance));
    SetEliteAwake(true);

    float waited = 0;
    while (elite && !elite->IsKnockOut() && Player().GetOwnerHPRate() > targetHPRate) {
      if ((waited += Time::Delta()) > PatienceSeconds) {
        waited = 0;
        const Vec3 player = Player().GetOwnerPosition();
        const Vec3 place = player + Normalized(elite->GetOwnerPosition() - player) * CloseDistance;
        elite->SetStartPosition(Navigation::NearestPoint(place, CloseDistance).value_or(place));
      }
      co_await NextFrame();
    }
    SetEliteAwake(false);
  }

  float targetHPRate = 0.8f;
  std::vector<Vec3> enemySpawnList;  // the elite comes to the nearest
};

// Use a card, under fire.
class BattleTutorialStage03_01_Bullet final : public BattleTutorialDuel {
  Task<> Reach() override {
    if (const Ref<PlayerServer> elite = Elite()) elite->available.isAvailableAim = true;
    battle->cockpit->uiBattleDeck->onUseCard.Add(this, [this](int32_t) { Report(1, 1); });
    while (GetProgress().rate < 1) co_await NextFrame();
    SetEliteAwake(false);
  }
};

namespace {
const Registered<BattleTutorialStage01_01_Move, BattleTutorialStage01_02_Aim, BattleTutorialStage01_03_AttackRange,
                 BattleTutorialStage_Attack, BattleTutorialStage_GatherMoney, BattleTutorialStage02_01_Dash,
                 BattleTutorialStage02_02_Obstacles, BattleTutorialStage03_00_DamageWait,
                 BattleTutorialStage03_01_Bullet>
    goals;
}

}  // namespace Qel
