// The moves that do more than hurt: they stun, pull and shield.

#include "battle/kits/electra/BulletElectricTackle.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

class ControlMovesTest : public BattleTest {
 protected:
  static constexpr Vec3 Start{8, 0, -30};

  // It faces the local player.
  Ref<PlayerServer> Meet(int32_t gang, float distance) {
    // Starts the trial itself, so a test may call it only once.
    StartTrial();
    Place(Start);
    const Ref<PlayerServer> opponent = AddDummy(Start + Vec3(0, 0, distance), Game::CharacterId{gang});
    // The opponent stands on the +z side, so a yaw of 180 turns it back towards the player. Both
    // copies of the key get the angle.
    opponent->localCurrentKey.attackRotationY = opponent->localTempKey.attackRotationY = 180;
    RunFor(1);
    return opponent;
  }

  static AttackParam BlowByLocalPlayer(float power) {
    return {.ownerObjectId = Server().GetObjectId(), .senderObjectId = Server().GetObjectId(), .power = power};
  }
};

TEST_F(ControlMovesTest, DieselsPunchStunsForItsTime) {
  Meet(2, 5)->SetState(PlayerStateId::GangSkill);
  EXPECT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::Stun; }, 2));
  // Together with the wait below, this bounds the stun: it must last over 1.5 s and end within the
  // next 3 s.
  RunFor(1.5f);
  EXPECT_EQ(Local().GetState(), PlayerStateId::Stun);
  EXPECT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::Idle; }, 3));
}

TEST_F(ControlMovesTest, JudgementsCuffDrawsTheCaughtPlayerToHim) {
  const Ref<PlayerServer> judgement = Meet(8, 10);
  judgement->SetState(PlayerStateId::GangAction);
  RunFor(2.5f);
  // The two began 10 m apart, so the player must have been drawn more than 6 m.
  EXPECT_LT(glm::distance(Local().GetOwnerPosition(), judgement->GetOwnerPosition()), 4);
  EXPECT_LT(Server().status.hp.Value(), float(Server().status.maxHp.Value()));
}

TEST_F(ControlMovesTest, JudgementsDomeTakesHisHitsUntilItBreaks) {
  const Ref<PlayerServer> judgement = Meet(8, 10);
  judgement->SetState(PlayerStateId::GangSkill);
  ASSERT_TRUE(RunUntil([&] { return judgement->statusEffects.HasBarrier(); }, 2));
  judgement->SetState(PlayerStateId::Idle);  // the skill's own state makes him invincible
  const float life = judgement->status.hp.Value();

  judgement->ApplyAttacked(BlowByLocalPlayer(300));
  RunFor(0.2f);
  EXPECT_TRUE(judgement->statusEffects.HasBarrier());
  judgement->ApplyAttacked(BlowByLocalPlayer(5000));
  RunFor(0.2f);
  EXPECT_FALSE(judgement->statusEffects.HasBarrier());
  // The blow of 5000 breaks the barrier, and what exceeds the barrier's strength must not spill
  // over to his life.
  EXPECT_EQ(judgement->status.hp.Value(), life);

  judgement->ApplyAttacked(BlowByLocalPlayer(300));
  RunFor(0.2f);
  EXPECT_LT(judgement->status.hp.Value(), life);
}

TEST_F(ControlMovesTest, TheTacklesBoxCarriesItsCatchAndEndsOnBothSides) {
  const Ref<PlayerServer> victim = Meet(1, 0.8f);
  Ref<BulletElectricTackleServer> box;
  SpawnBullet<BulletElectricTackleServer>(Server(), PlainBulletServer, BulletType::ElectricTackle, {},
                                          [&box](BulletElectricTackleServer& spawned) { box = &spawned; });
  // The replica has to exist first. Otherwise the check for an empty list at the end could pass
  // before the client had heard of the box.
  ASSERT_TRUE(RunUntil([] { return !TheBattle().battleClient->bullets.empty(); }, 1));

  // The box's steps are called by hand in their order: the victim must be added before it can be
  // pulled. It started 0.8 m from the player and should end about 2 m ahead.
  box->Move();
  box->AddTarget(*victim);
  box->PullTargets();
  box->StopTargets();
  RunFor(0.1f);
  EXPECT_EQ(victim->GetState(), PlayerStateId::KnockBack);
  EXPECT_NEAR(victim->GetOwnerPosition().z, Server().GetOwnerPosition().z + 2, 0.3f);

  box->SetState(TackleBoxState::Attack);
  // The reference turns empty once the server's box is destroyed, so this covers the server as
  // well as the client.
  EXPECT_TRUE(RunUntil([&] { return !box && TheBattle().battleClient->bullets.empty(); }, 5));
}

}  // namespace
}  // namespace Qel
