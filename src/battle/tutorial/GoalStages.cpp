// The stages that wait for a deed of the player's, and report the way there to the gauge.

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
#include "engine/scene/NameSearch.h"
#include "engine/task/Awaiters.h"

namespace Qel {

// The base of the goals. The player has the pad, with the template's actions, until the goal is met.
class BattleTutorialGoal : public BattleTutorialSequence {
 public:
  void Fields(FieldVisitor& f) override { f("actions", actions); }

 protected:
  virtual Task<> Reach() = 0;

  // Call it once a frame. Reports how much of the longest distance so far is covered.
  bool HasApproached(float distance, float goal) {
    maxDistance = std::max(maxDistance, distance);
    Report(maxDistance - distance, maxDistance - goal);
    return distance <= goal;
  }
  // True without a locked chest.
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
    ShowPad(false);
  }

  std::vector<TutorialAction> actions;
  float maxDistance = 0;
};

// Walk towards the chest.
class BattleTutorialStage_Move final : public BattleTutorialGoal {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialGoal::Fields(f);
    f("targetObjectDistance", targetObjectDistance);
  }

 private:
  Task<> Reach() override {
    while (!HasApproachedChest(targetObjectDistance)) co_await NextFrame();
  }

  float targetObjectDistance = 30;
};

// Aim, and let go or keep it up for a second.
class BattleTutorialStage_Aim final : public BattleTutorialGoal {
  static constexpr float MaxAimingTime = 1;

  Task<> Reach() override {
    while (Player().GetState() != PlayerStateId::Aim) co_await NextFrame();
    for (float time = 0; time <= MaxAimingTime && Player().GetState() == PlayerStateId::Aim; time += Time::Delta()) {
      Report(time, MaxAimingTime);
      co_await NextFrame();
    }
    Report(1, 1);
  }
};

// Come within the weapon's range of the chest.
class BattleTutorialStage_AttackRange final : public BattleTutorialGoal {
  Task<> Reach() override {
    while (!HasApproachedChest(WeaponRange())) co_await NextFrame();
  }
};

// Break the chest.
class BattleTutorialStage_Attack final : public BattleTutorialGoal {
  Task<> Reach() override {
    const Ref<TreasureChestServer> chest = LockedChest();
    while (chest && chest->hp > 0) {
      Report(float(chest->maxHp - chest->hp), float(chest->maxHp));
      co_await NextFrame();
    }
    Report(1, 1);
  }
};

// Pick up all the gold.
class BattleTutorialStage_GatherMoney final : public BattleTutorialGoal {
  Task<> Reach() override {
    for (int total = 0;;) {
      const int left = CountGold();
      total = std::max(total, left);
      Report(float(total - left), float(total));
      if (left == 0 && !IsChestOpening()) break;
      co_await NextFrame();
    }
  }
};

// Dash up to the row of obstacles across the street.
class BattleTutorialStage_Dash final : public BattleTutorialGoal {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialGoal::Fields(f);
    f("targetDistance", targetDistance);
  }

 private:
  Task<> Reach() override {
    const Ref<SceneObject> row = FindObjectNamed("TutorialObstacles");
    while (row && !HasApproached(std::abs(row->Position().z - Player().GetOwnerPosition().z), targetDistance)) {
      co_await NextFrame();
    }
  }

  float targetDistance = 3;
};

// Vault, slide or climb.
class BattleTutorialStage_Obstacles final : public BattleTutorialGoal {
  bool IsCrossing() const {
    using enum PlayerStateId;
    const PlayerStateId state = Player().GetState();
    return state == DashGetOver || state == DashSliding || state == DashClimb;
  }

  Task<> Reach() override {
    while (!IsCrossing()) co_await NextFrame();
    Report(1, 1);
    while (IsCrossing()) co_await NextFrame();
  }
};

// The base of the goals in which shots fall: neither the player nor the elite can be knocked out.
class BattleTutorialDuel : public BattleTutorialGoal {
 public:
  void FrameStep() override {
    if (!battle) return;
    KeepLifeAbove(&PlayerOnServer(), PlayerHpLowLimit);
    KeepLifeAbove(Elite(), EliteHpLowLimit);
  }

 private:
  static constexpr float PlayerHpLowLimit = 0.2f;
  static constexpr float EliteHpLowLimit = 0.5f;
};

// Walk towards the van. The elite then steps in, and shoots at the player, who can't move.
class BattleTutorialStage_DamageWait final : public BattleTutorialDuel {
 public:
  void Fields(FieldVisitor& f) override {
    BattleTutorialDuel::Fields(f);
    f("targetHPRate", targetHPRate);
    f("enemySpawnList", enemySpawnList);
  }

 private:
  // If its shots haven't done their work by then, something is in their way, and it comes this close.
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
        elite->SetStartPosition(player + Normalized(elite->GetOwnerPosition() - player) * CloseDistance);
      }
      co_await NextFrame();
    }
    SetEliteAwake(false);
  }

  float targetHPRate = 0.8f;
  std::vector<Vec3> enemySpawnList;  // the elite comes to the nearest
};

// Use a card, under fire.
class BattleTutorialStage_Bullet final : public BattleTutorialDuel {
  Task<> Reach() override {
    if (const Ref<PlayerServer> elite = Elite()) elite->available.isAvailableAim = true;
    battle->cockpit->uiBattleDeck->onUseCard.Add(this, [this](int32_t) { Report(1, 1); });
    while (GetProgress().rate < 1) co_await NextFrame();
    SetEliteAwake(false);
  }
};

namespace {
const Registered<BattleTutorialStage_Move, BattleTutorialStage_Aim, BattleTutorialStage_AttackRange,
                 BattleTutorialStage_Attack, BattleTutorialStage_GatherMoney, BattleTutorialStage_Dash,
                 BattleTutorialStage_Obstacles, BattleTutorialStage_DamageWait, BattleTutorialStage_Bullet>
    goals;
}

}  // namespace Qel
