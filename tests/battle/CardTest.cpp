/*
 * Puts cards into a player's first slot and checks what they do to their user, to others and to
 * their own state. A card that has been used is InUse while its energy lasts and then goes to
 * CoolTime. Some cards add status effects to their user, and riders among them act through the
 * next blows the user deals. UseCard works on the server's player directly, while the first and
 * last tests press the card's key on the client.
 */
#include "battle/player/roles/PlayerClient.h"
#include "battle/status/Card.h"
#include "battle/status/Riders.h"
#include "battle/status/StatusKinds.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

using Id = Game::Skill::Id;

class CardTest : public BattleTest {
 protected:
  // Puts that bullet into the player's first slot, and uses it.
  static Battle::Card& UseCard(PlayerServer& player, int32_t bulletId) {
    // Effects of an earlier card would mix with the new one's, so they go first. Setup has to come
    // before Emit, which uses the card.
    player.statusEffects.Clear();
    player.cards[0] = MakeOwn<Battle::Card>(player, 0, &BulletDataCatalog::I()->GetById(bulletId), 1);
    player.cards[0]->Setup();
    player.cards[0]->Emit();
    return *player.cards[0];
  }
  // Mark puts the attacker's riders on the attack, so it must run before the victim takes the
  // blow. The two frames afterwards let the battle act on the result.
  void Hit(PlayerServer& victim) {
    AttackParam attack{.ownerObjectId = Server().GetObjectId(), .power = 100, .hitSpot = HitSpot::DoNotCheck};
    Battle::Riders::Mark(attack, Server());
    victim.ApplyAttacked(attack);
    RunFrames(2, 1.0 / 60);
  }
  // Far enough from the gold at the start to take none.
  Ref<PlayerServer> AddNeighbour() { return AddDummy(Local().GetOwnerPosition() + Vec3(3, 0, 0)); }
};

TEST_F(CardTest, ACardActsWhileItsEnergyLastsAndThenCoolsDown) {
  StartTrial();
  const Battle::Card& card = *Local().cards[0];
  // The lowest bit stands for the first slot, which is the card looked at above.
  Keys().trgUseCardBitField = 1;
  ASSERT_TRUE(RunUntil([] { return Local().statusEffects.Has(Id::UpAttack); }, 0.3f));
  EXPECT_EQ(Server().result.bulletUsedCount, 1);

  // The half second on top leaves room for the card to end. The charge is waited for separately,
  // so the cooling down is seen in between.
  RunFor(float(card.data->durationtime()) + 0.5f, 10);
  EXPECT_FALSE(Local().statusEffects.Has(Id::UpAttack));
  EXPECT_EQ(card.state.Value(), CardState::CoolTime);
  RunFor(float(card.data->chargetime()), 10);
  // Client and server each have a card of their own for the slot, and both must be ready again.
  EXPECT_TRUE(card.IsAvailable() && Server().cards[0]->IsAvailable());
}

TEST_F(CardTest, ABulletRiderActsOnceAndAnAttackRiderEveryTime) {
  StartTrial();
  const Ref<PlayerServer> victim = AddNeighbour();
  const struct {
    int32_t bulletId;
    Id victimEffect;
    // One effect after two hits means that the second hit found the rider spent. Card 27 stays in
    // use and so leaves two burns.
    size_t effectsAfterTwoHits;
    CardState cardState;
  } cases[] = {{13, Id::Poison, 1, CardState::CoolTime},
               {9, Id::DownMoveSpeed, 1, CardState::CoolTime},
               {27, Id::Burn, 2, CardState::InUse},
               {14, Id::Stun, 1, CardState::CoolTime}};
  for (const auto& [bulletId, victimEffect, effects, cardState] : cases) {
    // The victim is shared by all cases, so what the case before did to it is undone here.
    victim->statusEffects.Clear();
    victim->Heal(1000);
    const Battle::Card& card = UseCard(Server(), bulletId);
    Hit(*victim);
    Hit(*victim);
    EXPECT_TRUE(victim->statusEffects.Has(victimEffect)) << bulletId;
    EXPECT_EQ(victim->statusEffects.size(), effects) << bulletId;
    EXPECT_EQ(card.state.Value(), cardState) << bulletId;
  }
  // The card that stuns has to stay last in the list, because this looks at the state the loop
  // leaves behind.
  EXPECT_EQ(victim->GetState(), PlayerStateId::Stun);
  EXPECT_TRUE(RunUntil([&] { return victim->GetState() == PlayerStateId::Idle; }, 2));
}

TEST_F(CardTest, AHitUsesABulletRiderUpEvenIfThereIsNothingToTake) {
  StartTrial();
  const Ref<PlayerServer> victim = AddNeighbour();
  victim->status.gold.SetValue(0);
  victim->status.stamina.SetValue(0);
  victim->status.gangSkillPower.SetValue(0);
  // They take cash and gauges. A share of no gold would be a leak without any strength.
  constexpr int32_t LeakByShare = 31;
  for (const int32_t bulletId : {19, 23, LeakByShare, 34}) {
    const Battle::Card& card = UseCard(Server(), bulletId);
    Hit(*victim);
    EXPECT_EQ(card.state.Value(), bulletId == LeakByShare ? CardState::InUse : CardState::CoolTime) << bulletId;
  }
}

TEST_F(CardTest, AGuardHoldsAKnockBackOffUnlessTheAttackerIgnoresIt) {
  StartTrial();
  const Ref<PlayerServer> attacker = AddNeighbour();
  // The guard is endless, so it still stands in the second round, and the knock-back there is due
  // to the attacker's card alone.
  Server().statusEffects.Add(Battle::MakeStatusEffect(Server(), Id::Guard, Battle::StatusEffect::Infinite, {0.5f}));
  RunFor(0.1f);
  for (const bool isIgnored : {false, true}) {
    if (isIgnored) UseCard(*attacker, 26);
    Server().ApplyAttacked({.ownerObjectId = attacker->GetObjectId(),
                            .power = 10,
                            .damageReaction = AttackReaction::KnockBack,
                            .hitSpot = HitSpot::DoNotCheck});
    RunFor(0.1f);
    const PlayerStateId expected = isIgnored ? PlayerStateId::KnockBack : PlayerStateId::Idle;
    EXPECT_EQ(Server().GetState(), expected);
    EXPECT_EQ(Local().GetState(), expected);
  }
}

TEST_F(CardTest, OnlyTheStrongestPoisonTicksAndItsDosesAreNoBlows) {
  StartTrial();
  const Ref<PlayerServer> victim = AddNeighbour();
  int blows = 0;
  const Own<Object> listener = MakeOwn<Object>();
  Server().onHitDealt.Add(listener.Get(), [&](AimTarget&) { ++blows; });
  // Both poisons run at the same time. Three doses of the stronger make 150, whereas adding the
  // weaker would make 3 * 80 = 240.
  for (const float power : {30.0f, 50.0f}) {
    Battle::StatusEffect poison;
    poison.type = Id::Poison;
    poison.createId = TheBattle().battleServer->NextStatusEffectId();
    poison.ownerId = Server().GetObjectId();
    poison.duration = 2.5f;
    poison.enable = true;
    poison.SetParams(std::array{1.0f, power, 1.0f});
    victim->statusEffects.Add(poison);
  }
  const float life = victim->status.hp.Value();
  RunFor(4);
  // Three doses fit into the 2.5 seconds, and the run of 4 seconds leaves time for one too many to
  // show.
  EXPECT_EQ(life - victim->status.hp.Value(), 3 * 50);
  EXPECT_EQ(blows, 0);
}

TEST_F(CardTest, ACollectorTakesGoldFromTeamMatesInRange) {
  StartTrial();
  const Ref<PlayerServer> mate = AddNeighbour();
  const Ref<PlayerServer> stranger = AddNeighbour();
  mate->teamId = Server().teamId;
  // Both start with the same gold at the same spot, so only the team tells them apart. The mate's
  // 150 must arrive in full and the stranger's must stay.
  for (const Ref<PlayerServer>& other : {mate, stranger}) other->status.gold.SetValue(150);
  const int32_t gold = Server().status.gold.Value();
  Server().statusEffects.Add(Battle::MakeStatusEffect(Server(), Id::MoneyCollection, 1, {1, 100, 0.3f, 10}));
  RunFor(1.2f, 20);
  EXPECT_EQ(Local().status.gold.Value(), gold + 150);
  EXPECT_EQ(mate->status.gold.Value(), 0);
  EXPECT_EQ(stranger->status.gold.Value(), 150);
}

TEST_F(CardTest, EveryBulletCanBeUsedToItsEndAndACircleBlastsThen) {
  StartTrial();
  const Ref<PlayerServer> neighbour = AddNeighbour();
  const Vec3 start = Local().GetOwnerPosition();
  for (const auto* bullet : BulletDataCatalog::I()->List()) {
    Place(start);
    neighbour->SetStartPosition(start + Vec3(3, 0, 0));
    neighbour->Heal(1000);
    Battle::Card& card = UseCard(Server(), bullet->id());
    // Read while the card is in use, since its effects may be gone once it has ended.
    const bool isCircle = std::ranges::any_of(Server().statusEffects,
                                              [](const auto& skill) { return Battle::IsCircleSkill(skill.type); });
    Hit(*neighbour);
    RunFor(0.2f, 20);

    bool isBlasted = false;
    // Added after the hit, so that only what happens at the card's end is heard. An attack with a
    // range is taken for the blast.
    neighbour->onDamage.Add(&card, [&](PlayerShared&, const AttackParam& attack) { isBlasted |= attack.range > 0; });
    // An empty energy store ends the card at once, without waiting for its own duration.
    card.energy = 0;
    RunFor(0.6f, 20);
    // The listener writes to a variable of this round and is known by the card's address, and the
    // next UseCard replaces that card. It therefore has to go now.
    neighbour->onDamage.Remove(&card);
    neighbour->statusEffects.Clear();
    EXPECT_EQ(card.state.Value(), CardState::CoolTime) << bullet->id();
    EXPECT_EQ(isBlasted, isCircle) << bullet->id();
  }
}

// A runner gets a little way into a wall before it stops them, and the card may be used just then.
TEST_F(CardTest, AWarpLeadsThroughNoWallIntoWhichThePlayerRuns) {
  constexpr int32_t WarpCard = 32;
  constexpr float Quay = -120;
  StartBattle({.rule = Battle::Rule::Trial, .stageId = 101});
  // The run lasts 15 to 24 frames, or 0.25 to 0.4 seconds, so that the card is used at various
  // moments around the meeting with the wall.
  for (int frames = 15; frames < 25; ++frames) {
    Place({-15, 0, Quay + 3}, 180);
    // The client acts on its own card and the server on its own, so both need the warp in the
    // slot.
    for (PlayerShared* player : {static_cast<PlayerShared*>(&Local()), static_cast<PlayerShared*>(&Server())}) {
      player->cards[0] = MakeOwn<Battle::Card>(*player, 0, &BulletDataCatalog::I()->GetById(WarpCard), 1);
      player->cards[0]->Setup();
    }
    HoldWalk(-Axis::Forward);
    Keys().isInputDash = true;
    RunFrames(frames, 1.0 / 60);
    Keys().useCardTimeCounts[0] = 0.2f;
    RunFor(1.5f);
    // The player starts 3 metres in front of the quay and runs towards lower z, so a smaller z
    // than the quay's would mean they got through.
    EXPECT_GT(Local().GetOwnerPosition().z, Quay);
  }
}

}  // namespace
}  // namespace Qel
