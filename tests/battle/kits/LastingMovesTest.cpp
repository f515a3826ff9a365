// The moves that go on after their clip: Emma's coils and barrier, Radivi's drone, the hovering, and the stungun.

#include <map>

#include "battle/ai/EnemySettings.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/emma/TeslaCoil.h"
#include "battle/loot/Item.h"
#include "battle/weapons/GangSkill.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

// Input goes in through the local player's keys, while most results are read from Server(), so the
// tests let time run between a key and its check.
class LastingMovesTest : public BattleTest {
 protected:
  void StartAs(int32_t gang) {
    StartTrial(Game::CharacterId{gang});
    Place({8, 0, -30});
  }

  // Aiming for 0.3 s and then letting go throws one coil. The 0.6 s that follow leave room before
  // the next throw, but do not promise a landing, which callers await through `landedCoils`.
  void ThrowCoil() {
    Keys().boolAiming = true;
    RunFor(0.3f);
    Keys().boolAiming = false;
    RunFor(0.6f);
  }

  // Holds the gang action for `seconds`, then releases it and waits up to 1 s for the server to
  // enter that state. The held key is cleared after that, so the server has taken up the release
  // by then.
  void ReleaseGangActionAfter(float seconds) {
    Keys().isInputGangAction = true;
    Keys().GangActionInput();
    RunFor(seconds);
    Keys().GangAction(Local());
    ASSERT_TRUE(RunUntil([] { return Server().GetState() == PlayerStateId::GangAction; }, 1));
    Keys().isInputGangAction = false;
  }

  // The player's attack volumes.
  static size_t CountVolumes(AttackShape shape) {
    size_t count = 0;
    ForEachEnabled<AttackServer>([&](AttackServer& volume) {
      // The comparison adds 1 just when owner and shape both match, so volumes of dummies and bots
      // do not count.
      count += volume.attackParam.ownerObjectId == Server().GetObjectId() && volume.Shape() == shape;
    });
    return count;
  }
  static bool HasBeam() { return CountVolumes(AttackShape::Capsule_Z) > 0; }
};

TEST_F(LastingMovesTest, TwoCoilsJoinAndAnEmptyMagazineCoolsDown) {
  StartAs(11);
  // The cast to a reference throws if gang 11 carries another weapon. The reference stays live, so
  // later reads see the server's current coils and ammo.
  const auto& coils = dynamic_cast<WeaponTeslaCoilShared&>(*Server().status.CurrentWeapon());
  ThrowCoil();
  ASSERT_TRUE(RunUntil([&] { return coils.landedCoils.size() == 1; }, 3));
  // A lone coil has no partner, so no capsule may exist yet; the second throw brings it.
  EXPECT_FALSE(HasBeam());
  ThrowCoil();
  EXPECT_TRUE(RunUntil(HasBeam, 3));
  // The wait stands in the loop's step, so the fields are counted before each 0.2 s and the loop
  // ends as soon as the last coil is gone.
  for (; !coils.landedCoils.empty(); RunFor(0.2f)) {
    EXPECT_EQ(CountVolumes(AttackShape::Sphere), coils.landedCoils.size()) << "a coil's field ends before the coil";
  }

  // Two coils are already thrown, hence the start at 2: with an AmmoMax() of 5, three more throws
  // would empty the magazine.
  for (int32_t i = 2; i < coils.AmmoMax(); ++i) ThrowCoil();
  EXPECT_EQ(coils.ammo, 0);
  EXPECT_TRUE(RunUntil([&] { return coils.ammo == coils.AmmoMax(); }, coils.CoilData().coolTime));
}

TEST_F(LastingMovesTest, TheDroneStrikesUntilTheServersMagazineIsEmpty) {
  constexpr int32_t MuchLife = 1'000'000;
  StartAs(6);
  const Ref<PlayerServer> rival = AddDummy({8, 0, -23});
  // The rival needs enough life to outlast a whole magazine, or the strikes would end before the
  // count is complete.
  rival->status.maxHp.SetValue(MuchLife);
  rival->status.hp.SetValue(MuchLife);
  // This is the client's weapon, while the strikes are counted on the server. The test thus also
  // shows that the overheating reaches the client.
  const Weapon& weapon = *Local().status.CurrentWeapon();
  int32_t strikes = 0;
  Server().onAttack.Add(rival.Get(), [&strikes] { ++strikes; });
  Keys().boolAiming = Keys().bool3DTouch = true;
  EXPECT_TRUE(RunUntil([&] { return weapon.isOverheat; }, 15));
  EXPECT_EQ(strikes, weapon.AmmoMax());
  EXPECT_TRUE(RunUntil([&] { return !weapon.isOverheat && weapon.ammo == weapon.AmmoMax(); }, 3));
}

TEST_F(LastingMovesTest, TheDroneFetchesAllGoldWithinItsReach) {
  StartAs(6);
  const Ref<PlayerServer> rival = AddDummy({8, 0, -23});
  rival->status.hp.SetValue(1'000'000);
  for (int i = 0; i < 3; ++i) {
    TheBattle().battleServer->AddItem(
        {.value = 100, .placement = {{8, 0.5f, -23}}, .droppedObjectId = rival->GetObjectId()});
  }
  Keys().boolAiming = Keys().bool3DTouch = true;
  // Read before any time runs with the keys held, so none of the three items of 100 can be in it
  // yet.
  const int32_t before = Server().status.gold.Value();
  EXPECT_TRUE(RunUntil([&] { return Server().status.gold.Value() == before + 300; }, 2.4f));
}

TEST_F(LastingMovesTest, ABarrierTakesHitsUntilItBreaks) {
  StartAs(11);
  ReleaseGangActionAfter(0.5f);
  ASSERT_TRUE(RunUntil([] { return Server().statusEffects.HasBarrier(); }, 1));
  const float life = Server().status.hp.Value();
  // The first hit leaves the barrier standing and the second breaks it. Life stays the same after
  // both, so the breaking hit does not spill over to the player.
  for (const bool holds : {true, false}) {
    Server().ApplyAttacked({.ownerObjectId = -1, .power = 100});
    RunFor(0.1f);
    EXPECT_EQ(Server().statusEffects.HasBarrier(), holds);
    EXPECT_EQ(Server().status.hp.Value(), life);
  }
}

TEST_F(LastingMovesTest, AHoveringPlayerWhoIsKnockedDownFallsAndStopsBurning) {
  StartAs(9);
  ReleaseGangActionAfter(0.5f);
  RunFor(1);
  EXPECT_GT(Server().GetOwnerPosition().y, 2);
  EXPECT_TRUE(Server().statusEffects.Has(Game::Skill::Id::BurnAttack));

  Server().ApplyAttacked({.ownerObjectId = -1, .power = 10, .damageReaction = AttackReaction::Down});
  // The fall is watched on the local player, so the server's knockdown must have reached the
  // client too.
  EXPECT_TRUE(RunUntil([] { return Local().GetOwnerPosition().y < 0.2f; }, 1.5f));
  EXPECT_FALSE(Server().statusEffects.Has(Game::Skill::Id::BurnAttack));
  EXPECT_TRUE(RunUntil([] { return TheBattle().battleClient->bullets.empty(); }, 2));
}

TEST_F(LastingMovesTest, AStungunArmsItsOwnerForItsTime) {
  StartAs(1);
  const Own<GangSkill> stungun = GangSkill::CreateServer(Server(), GangSkillType::Stungun);
  // The skill is driven by hand, without the player's states: the event starts it, one second
  // leaves it running, and 60 more outlast it.
  stungun->OnTimelineEventSpecialSkill(0, 1, 0);
  stungun->Update(1);
  EXPECT_TRUE(Server().statusEffects.Has(Game::Skill::Id::StunAttack));
  stungun->Update(60);
  EXPECT_FALSE(Server().statusEffects.Has(Game::Skill::Id::StunAttack));
}

TEST_F(LastingMovesTest, BotsOfTheseGangsHitThePlayer) {
  static std::map<int32_t, BotSettings> settings;  // the bots go on after the test's last line
  StartAs(2);
  for (const int32_t gang : {9, 10, 11, 12}) {
    // `sharp` refers to the copy inside the map, so the edit below leaves the current settings
    // alone. Map entries keep their address as later gangs are added, which keeps the pointer
    // given to each bot valid.
    BotSettings& sharp = settings[gang] = EnemySettings::Current().GetBotOfGang(Game::CharacterId{gang});
    sharp.targetPositionRandomOffset_Player = {};
    Place({8, 0, -30});
    const Ref<PlayerServer> bot = AddDummy({8, 0, -22}, Game::CharacterId{gang});
    bot->SetBot(true, {.botData = &sharp});
    bot->ApplyAttacked({.ownerObjectId = Server().GetObjectId(), .power = 1});
    bool hasHit = false;
    Server().onDamage.Add(bot.Get(), [&](PlayerShared&, const AttackParam& attack) {
      hasHit |= attack.ownerObjectId == bot->GetObjectId();
    });
    EXPECT_TRUE(RunUntil([&] { return hasHit; }, 15)) << "gang " << gang;
    // The handler refers to this round's `hasHit` and `bot`, so it must go before the round ends.
    Server().onDamage.Remove(bot.Get());
    bot->ApplyAttacked({.ownerObjectId = Server().GetObjectId(), .power = 1e5f});
    RunFor(0.5f);
    // With the old bot struck down and life refilled, the next gang's bot meets the player under
    // the same conditions.
    Server().status.hp.SetValue(float(Server().status.maxHp.Value()));
  }
}

}  // namespace
}  // namespace Qel
