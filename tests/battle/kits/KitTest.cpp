// Plays each gang's main weapon, gang action and special skill against a dummy, through the server and the client.

#include "battle/attack/AttackServer.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/weapons/GangSkill.h"
#include "battle/weapons/Weapon.h"
#include "engine/render/Camera.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

// What shows that a move has worked.
enum class Proof {
  HurtsDummy,
  MovesPlayer,
  HurtsWithNextShot,  // again and again
  HurtsAfterShot,     // with what the main weapon has left
  MarksDummy,
  SpawnsObject,
};

struct Move {
  float dummyDistance;
  Proof proof = Proof::HurtsDummy;
};

struct KitCase {
  std::string name;
  int32_t gang;
  Move weapon;
  Move action;
  Move skill;
  size_t companions = 0;  // spawned objects that last for the whole battle
};

const KitCase KitCases[] = {
    {"Electra", 1, {8}, {6}, {12}},
    {"Diesel", 2, {8}, {12}, {5}},
    {"Anti", 3, {14}, {20, Proof::MovesPlayer}, {10, Proof::HurtsWithNextShot}, 1},
    {"Mikado", 4, {8}, {30, Proof::HurtsAfterShot}, {8, Proof::SpawnsObject}},
    {"Arisa", 5, {3.5f}, {10}, {6}},
    {"Radivi", 6, {8}, {8, Proof::MarksDummy}, {7}, 1},
    {"MajesticRose", 7, {8}, {15}, {16}},
    {"Voriv", 501, {8}, {7}, {5}},
    {"Judgement", 8, {8}, {9}, {2.5f}},
    {"MarvelousHot", 9, {7}, {2.5f}, {14}},
    {"Nemo", 10, {8}, {9}, {9}, 1},
    {"Emma", 11, {12}, {8, Proof::SpawnsObject}, {3}},
    {"Rozaz", 12, {5}, {6}, {5}},
};

class KitTest : public BattleTest, public testing::WithParamInterface<KitCase> {
 protected:
  // Open ground in the trial.
  static constexpr Vec3 Start{8, 0, -30};

  // Turns the camera a little towards it, as a finger would.
  void AimAtDummy() {
    Cockpit& cockpit = *TheBattle().cockpit;
    const SceneObject& camera = *cockpit.camera->object;
    const Vec3 wanted = ToEuler(LookRotation(dummy->GetAimTargetPosition() - camera.Position()));
    const Vec3 present = ToEuler(camera.Rotation());
    cockpit.lookPointEulerAngles += 0.2f * Vec2(DeltaAngle(present.x, wanted.x), DeltaAngle(present.y, wanted.y));
  }

  void Shoot() {
    Keys().boolAiming = Keys().bool3DTouch = true;
    RunUntil([this] { return AimAtDummy(), false; }, 1.6f);
    Keys().boolAiming = Keys().bool3DTouch = false;
  }

  void PutDummyBesideMissedShot() {
    Keys().boolAiming = true;
    RunUntil([] { return TheBattle().cockpit->lookPointEulerAngles = {20, 90}, false; }, 1.2f);
    Keys().boolAiming = false;
    RunFor(2);
    ASSERT_EQ(TheBattle().battleServer->bullets.size(), 1u);
    dummy->SetStartPosition(TheBattle().battleServer->bullets[0]->object->Position() + Vec3(0, 0, 2));
    TheBattle().cockpit->lookPointEulerAngles = {};
  }

  void UseGangAction() {
    Keys().isInputGangAction = true;
    Keys().GangActionInput();
    EXPECT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::GangActionCharging; }, 1));
    EXPECT_TRUE(RunUntil([] { return Local().status.gangAction->chargeLevel.value > 0; }, 3));
    RunFor(0.2f);
    Keys().GangAction(Local());
    EXPECT_TRUE(RunUntil([] { return Server().GetState() == PlayerStateId::GangAction; }, 1));
    Keys().isInputGangAction = false;
  }

  void UseSkill() {
    Server().status.gangSkillPower.SetValue(Server().status.gangSkillPowerMax);
    RunFor(0.3f);
    Keys().GangSkill(Local());
    EXPECT_TRUE(RunUntil([] { return Server().GetState() == PlayerStateId::GangSkill; }, 2));
    Keys().reserveGangSkillTimeCount = 0;
  }

  void Try(const Move& move, void (KitTest::*use)()) {
    Place(Start);
    dummy = AddDummy(Start + Vec3(0, 0, move.dummyDistance));
    int32_t hitsTaken = 0;
    dummy->onHurt.Add(dummy.Get(), [&hitsTaken](Ref<AimTarget>, int32_t) { ++hitsTaken; });
    const size_t objectsBefore = TheBattle().battleClient->bullets.size();

    if (move.proof == Proof::HurtsAfterShot) PutDummyBesideMissedShot();
    (this->*use)();
    if (move.proof == Proof::HurtsWithNextShot) {
      EXPECT_TRUE(RunUntil(IsIdle));
      Shoot();
    }
    EXPECT_TRUE(RunUntil([&] {
      switch (move.proof) {
        case Proof::HurtsDummy:
        case Proof::HurtsAfterShot: return hitsTaken > 0;
        case Proof::MarksDummy: return dummy->statusEffects.HasDiscoveredBy(Server().GetObjectId());
        case Proof::HurtsWithNextShot: return hitsTaken > 2;
        case Proof::SpawnsObject: return TheBattle().battleClient->bullets.size() > objectsBefore;
        case Proof::MovesPlayer: break;
      }
      return std::min(Local().GetOwnerPosition().z, Server().GetOwnerPosition().z) > Start.z + 5;
    }));

    EXPECT_TRUE(RunUntil(IsIdle, 20)) << "the player stays in state " << int(Local().GetState());
    EXPECT_TRUE(RunUntil(IsTidy, 30)) << "an object or an attack volume is left over";
    EXPECT_LT(glm::distance(Local().GetOwnerPosition(), Server().GetOwnerPosition()), 0.5f);
    dummy->onHurt.Remove(dummy.Get());
    dummy->SetStartPosition(Start + Vec3(-30, 0, float(++dummiesUsed)));
  }

  static bool IsIdle() {
    return Local().GetState() == PlayerStateId::Idle && Server().GetState() == PlayerStateId::Idle;
  }

  static bool IsTidy() {
    bool hasVolume = false;
    ForEachEnabled<AttackServer>(
        [&](AttackServer& volume) { hasVolume |= volume.attackParam.ownerObjectId == Server().GetObjectId(); });
    return !hasVolume && TheBattle().battleServer->bullets.size() <= GetParam().companions &&
           TheBattle().battleClient->bullets.size() <= GetParam().companions;
  }

  void TryAllMoves() {
    const KitCase& kit = GetParam();
    for (const auto& [what, move, use] : {std::tuple("main weapon", kit.weapon, &KitTest::Shoot),
                                          std::tuple("gang action", kit.action, &KitTest::UseGangAction),
                                          std::tuple("special skill", kit.skill, &KitTest::UseSkill)}) {
      SCOPED_TRACE(what);
      Try(move, use);
    }
  }

  void InterruptEachMove() {
    SCOPED_TRACE("interrupted");
    Place(Start);
    Server().status.AddStamina(float(Server().status.maxStamina.Value()));
    RunFor(0.2f);
    if (GetParam().action.proof == Proof::HurtsAfterShot) PutDummyBesideMissedShot();
    UseGangAction();
    RunFor(0.3f);
    Server().ApplyAttacked({.ownerObjectId = dummy->GetObjectId(), .power = 1, .damageReaction = AttackReaction::Down});
    RunFor(1);
    EXPECT_TRUE(RunUntil(IsIdle, 20)) << "the player stays in state " << int(Local().GetState());
    EXPECT_TRUE(RunUntil([] { return Local().motion.isLand && IsTidy(); }, 30));

    UseSkill();
    RunFor(0.8f);
    Server().SetState(PlayerStateId::Dead);
    RunFor(2);
    EXPECT_TRUE(Local().IsKnockOut() && Server().IsKnockOut()) << "the skill has raised the dead";
    EXPECT_TRUE(RunUntil(IsTidy, 30));
  }

  Ref<PlayerServer> dummy;
  int dummiesUsed = 0;
};

TEST_P(KitTest, EachMoveHasItsEffectAndLeavesNothingBehind) {
  StartTrial(Game::CharacterId{GetParam().gang});
  ASSERT_TRUE(Local().status.CurrentWeapon() && Local().status.gangAction && Local().status.gangSkill);
  TryAllMoves();
  InterruptEachMove();
}

INSTANTIATE_TEST_SUITE_P(Gangs, KitTest, testing::ValuesIn(KitCases), [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace Qel
