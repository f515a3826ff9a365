// Takes every kit and every card through the server and the client, against a dummy.

#include "battle/cockpit/Cockpit.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/Card.h"
#include "battle/status/StatusKinds.h"
#include "battle/weapons/Weapon.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "tests/battle/kits/KitFixture.h"

namespace Qel {
namespace {

using testing::IsEmpty;

// --- Kits ---

class KitTest : public KitFixture, public testing::WithParamInterface<KitCase> {
 protected:
  // Those of the gang, such as "fx_gl_tackle" and "se_ch001gl_aim_fire00", without the aids that only their owner sees.
  static std::set<std::string> OwnOf(std::set<std::string> names) {
    // Gang 1 gives the sound prefix "se_ch001", as the number is padded to three digits. Effects
    // are matched by the code of the kit instead, so "gl" gives "fx_gl_".
    const std::string effect = fmt::format("fx_{}_", GetParam().code),
                      sound = fmt::format("se_ch{:03}", GetParam().gang);
    std::erase_if(names, [&](const std::string& name) {
      // This must come before the prefix test below: for a kit with the code "fh" the name
      // "fx_fh_ga_area" would otherwise pass as its own.
      if (name.starts_with("fx_fh_ga_area") || name.starts_with("fx_em_ga_level")) return true;
      return !name.starts_with(effect) && !name.starts_with(sound) && !name.starts_with("replica");
    });
    return names;
  }

  void OnMoveFrame(const Outcome&) override {
    // The flag latches, so stamina that refills before the move ends doesn't hide an earlier
    // drain.
    isDummyDrained |= dummy->status.stamina.Value() < float(dummy->status.maxStamina.Value());
  }

  // Cards act on the hits of these main weapons, which count as normal ones.
  Outcome PlayWeaponWithRiders(const KitMove& move) {
    // These add no effect of their own.
    const Battle::StatusEffect riders[] = {
        Battle::MakeStatusEffect(Server(), Game::Skill::Id::StaminaStealAttack, Battle::StatusEffect::Infinite,
                                 {0, 0.5f}),
        Battle::MakeStatusEffect(Server(), Game::Skill::Id::UpNormalAttackBullet, Battle::StatusEffect::Infinite, {1})};
    // The riders go on before the move and come off by their createId after it, so the later moves
    // and the remote replay run without them.
    for (const Battle::StatusEffect& rider : riders) Server().statusEffects.Add(rider);
    float normalHitBonus = 0;
    // Keeps the highest bonus of all hits, so one hit that counts as normal is enough. The rider's
    // value of 1 is then exactly what the check below expects.
    dummy->onDamage.Add(listener.Get(), [&normalHitBonus](PlayerShared&, const AttackParam& attack) {
      normalHitBonus = std::max(normalHitBonus, Server().AttackBonus(attack));
    });
    const Outcome own = PlayLocally(move);
    // The listener writes to a local variable by reference, so it has to go before this method
    // returns.
    dummy->onDamage.Remove(listener.Get());
    for (const Battle::StatusEffect& rider : riders) Server().statusEffects.Remove(rider.createId);
    EXPECT_TRUE(isDummyDrained) << "cards don't act on its hits";
    EXPECT_EQ(normalHitBonus, 1) << "its hits don't count as normal ones";
    return own;
  }

  void TryMove(const KitMove& move) {
    // Only a weapon that takes all enchantments gets the riders; the others are played plainly,
    // since the checks on drain and bonus would not hold for them.
    const bool carriesCards = Local().status.CurrentWeapon()->Data().enchantType == WeaponData::EnchantType::All;
    const Outcome own =
        move.kind == KitMove::Kind::Weapon && carriesCards ? PlayWeaponWithRiders(move) : PlayLocally(move);
    EXPECT_TRUE(own.isProven);
    EXPECT_TRUE(IsIdle()) << "the player stays in state " << int(Local().GetState());
    EXPECT_FALSE(OwnOf(own.effects).empty()) << "it is invisible";
    EXPECT_FALSE(OwnOf(own.sounds).empty()) << "it is silent";
    // Waits for the remains of the own play first, so that they don't mix with what the replay
    // shows.
    EXPECT_THAT(AwaitLeftovers(), IsEmpty());
    EXPECT_LT(glm::distance(Local().GetOwnerPosition(), Server().GetOwnerPosition()), 0.5f);

    SCOPED_TRACE("by a remote player");
    const Outcome watched = ReplayRemotely(move);
    EXPECT_TRUE(watched.isProven);
    // A watcher may see more than the owner did, but must not miss anything. Both sides pass
    // through OwnOf, so the aids for the owner alone are not demanded here.
    EXPECT_THAT(OwnOf(watched.effects), testing::IsSupersetOf(OwnOf(own.effects)));
    EXPECT_THAT(OwnOf(watched.sounds), testing::IsSupersetOf(OwnOf(own.sounds)));
    // A burst may gain or lose its last shot, since a snapshot tells of its end.
    if (move.kind != KitMove::Kind::Skill) {
      // Up to three attacks must match exactly. From four on, one more or less is fine: ten on the
      // server allow nine to eleven shown.
      EXPECT_NEAR(watched.shownAttacks, watched.serverAttacks, watched.serverAttacks > 3 ? 1 : 0);
    }
    EXPECT_THAT(AwaitLeftovers(), IsEmpty());
    // Asks the client's copy of the remote player, which has to come to rest as well.
    EXPECT_EQ(TheBattle().battleClient->GetPlayer(remote->GetObjectId())->GetState(), PlayerStateId::Idle);
  }

  // The aim is let go now and then, which is when some weapons fire.
  void BreakAChest() {
    SCOPED_TRACE("a chest");
    // One cycle takes 1.9 seconds, so the time limit leaves room for over fifteen of them.
    constexpr float HoldSeconds = 1.6f, PauseSeconds = 0.3f, LongestSeconds = 30;
    PlaceDummy(LongLane + Vec3(0, 0, 21));
    const auto& chests = TheBattle().battleServer->treasureChests;
    const Ref<TreasureChestServer> chest = *std::ranges::min_element(
        chests, {}, [](const auto& each) { return glm::distance(each->GetOwnerPosition(), Start); });
    // Stays well within the reach of the weapon, but never further off than 8: a range of 5 gives
    // 4, a range of 20 gives 8.
    const float distance = std::min(8.0f, Local().status.CurrentWeapon()->Range() * 0.8f);
    Place(chest->GetOwnerPosition() - Vec3(0, 0, distance));
    float time = 0;
    // The condition also drives the scene: each call moves the clock on by one frame, aims anew
    // and sets the trigger. At 1.7 seconds the fire is released, at 2.0 it is held again.
    const auto isBroken = [&] {
      time += 1.0f / FramesPerSecond;
      AimAt(*chest);
      Repeat(time, HoldSeconds + PauseSeconds) < HoldSeconds ? HoldFire() : ReleaseFire();
      return chest->IsUnlocked();
    };
    EXPECT_TRUE(RunUntil(isBroken, LongestSeconds, FramesPerSecond)) << chest->hp << " points are left";
    // The chest may break while the fire is held, and the player can't be expected to become idle
    // until it is let go.
    ReleaseFire();
    EXPECT_TRUE(RunUntil(IsIdle, 5, FramesPerSecond));
  }

  void FireAndInterrupt(float seconds, const std::function<void()>& interrupt) {
    PlaceDummy(Start + Vec3(0, 0, GetParam().moves.front().dummyDistance));
    Place(Start);
    HoldFire();
    // The condition is always false, so this runs for the whole time and merely keeps the aim on
    // the dummy. The interruption then comes with the fire still held, and it stays held for a
    // moment after.
    RunUntil([this] { return AimAtDummy(), false; }, seconds, FramesPerSecond);
    interrupt();
    RunFor(0.3f, FramesPerSecond);
    ReleaseFire();
  }

  void InterruptTheWeapon() {
    SCOPED_TRACE("the weapon is interrupted");
    AttackParam shock{.ownerObjectId = dummy->GetObjectId(), .power = 1};
    // The stun outlasts the 0.3 seconds for which FireAndInterrupt still holds the fire, so the
    // release falls into it.
    shock.statusEffects.push_back(Battle::MakeStatusEffect(*dummy, Game::Skill::Id::Stun, 0.6f));
    FireAndInterrupt(0.7f, [&] { Server().ApplyAttacked(shock); });
    EXPECT_TRUE(RunUntil(IsIdle, 5, FramesPerSecond));
    EXPECT_THAT(AwaitLeftovers(), IsEmpty());
    EXPECT_FALSE(Server().statusEffects.Has(Game::Skill::Id::BurnAttack));

    // Death comes last, because nothing here revives the player afterwards.
    FireAndInterrupt(0.7f, [] { Server().SetState(PlayerStateId::Dead); });
    EXPECT_TRUE(Local().IsKnockOut() && Server().IsKnockOut());
    EXPECT_THAT(AwaitLeftovers(), IsEmpty());
  }

  // The remote player's client holds fire on a target behind it, and beyond the reach of the weapons that follow a
  // target.
  void NameAFarTarget() {
    SCOPED_TRACE("a client names a target out of range");
    Place(Start);
    remote->SetStartPosition(LongLane);
    // Turned by 180 degrees, the remote player looks down the lane while the dummy stands 21 up
    // the lane, at its back. The keys below repeat that angle for the attack.
    remote->SetStartRotation(FromEuler({0, 180, 0}));
    PlaceDummy(LongLane + Vec3(0, 0, 21));
    remote->attackTarget = dummy;
    remote->localCurrentKey.attackRotationY = 180;
    remote->localCurrentKey.localHitObjectId = dummy->GetObjectId();
    bool isHurt = false;
    // Counts only harm done by the remote player, so damage from anyone else doesn't fail the
    // check.
    dummy->onHurt.Add(listener.Get(), [&](Ref<AimTarget> attacker, int32_t) { isHurt |= attacker == remote; });
    // Holds first and then lets go, so weapons that fire on release get their chance too.
    for (const bool isHeld : {true, false}) {
      remote->localCurrentKey.boolAiming = remote->localCurrentKey.bool3DTouch = isHeld;
      RunFor(isHeld ? 1.5f : 0.8f, 20);
    }
    dummy->onHurt.Remove(listener.Get());
    EXPECT_FALSE(isHurt);
  }

  // Never reset, but each kit starts with false, since the framework builds a new fixture for each
  // test.
  bool isDummyDrained = false;
};

TEST_P(KitTest, EachMoveWorksShowsToOthersAndLeavesNothingBehind) {
  StartKit(GetParam());
  // The kit must have a melee attack exactly when its list of moves has one, so neither can be
  // forgotten.
  EXPECT_EQ(bool(Local().status.meleeAttack),
            std::ranges::count(GetParam().moves, KitMove::Kind::Melee, &KitMove::kind) > 0);
  for (const KitMove& move : GetParam().moves) {
    SCOPED_TRACE(NameOf(move.kind));
    TryMove(move);
  }
  BreakAChest();
  NameAFarTarget();
  // Has to stay at the end, as it leaves the player dead.
  InterruptTheWeapon();
}

// The name of the kit becomes part of the test's name, so it must be unique and hold only letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(Gangs, KitTest, testing::ValuesIn(KitCases().begin(), KitCases().end()),
                         [](const auto& info) { return info.param.name; });

// --- Cards ---

// Each probe is a short scene that returns a number, which the client has seen. A card must raise it.
class KitCardTest : public KitFixture {
 public:
  using Id = Game::Skill::Id;

  float DamageDealt() {
    Shoot();
    return Lost(ShownDummy().status.hp.Value(), dummyBefore.hp);
  }
  float DamageThroughGuard() {
    // The plain run meets the same guard, so only a card that gets past it raises the damage.
    dummy->statusEffects.Add(Battle::MakeStatusEffect(*dummy, Id::Guard, 5, {0.5f}));
    return DamageDealt();
  }
  // Damage falls off towards the end of the range.
  float DamageFromAfar() {
    Place(LongLane);
    PlaceDummy(LongLane + Vec3(0, 0, 20));
    Keys().boolAiming = true;
    RunUntil([this] { return AimAtDummy(), false; }, 0.6f, Rate);
    return DamageDealt();
  }
  float DamageOfCopy() {
    dummy->cards[0] = MakeCard(*dummy, 37);
    // The dummy uses its card through its own keys, as a player would. Measure pressed the tested
    // card before this one was active, hence the second press below.
    dummy->localCurrentKey.trgUseCardBitField = 1;
    ShownDummy().cards[0] = MakeCard(ShownDummy(), 37);
    Wait(0.3f);
    dummy->localCurrentKey.trgUseCardBitField = 0;
    PressCard();
    const float damage = DamageDealt();
    // Ends the dummy's card only after the damage is read, so that it doesn't reach into the next
    // measurement.
    dummy->cards[0]->energy = 0;
    return damage;
  }
  // The comma makes the shot happen before the gold is read; the probes below rely on the same
  // order.
  float GoldKnockedOut() { return Shoot(), Lost(float(ShownDummy().status.gold.Value()), Purse); }
  // One plain shot is too weak to knock gold out, but it counts towards that.
  float RobberyOfShot() {
    float rate = 0;
    dummy->onDamage.Add(listener.Get(),
                        [&rate](PlayerShared&, const AttackParam& attack) { rate = attack.goldDropRate; });
    Shoot();
    dummy->onDamage.Remove(listener.Get());
    return rate;
  }
  float StaminaDrained() { return Shoot(), Lost(ShownDummy().status.stamina.Value(), dummyBefore.stamina); }
  float GaugeDrained() {
    return Shoot(), Blast(), Lost(ShownDummy().status.gangSkillPower.Value(), dummy->status.gangSkillPowerMax);
  }
  template <Id Kind>
  float GivenByShot() {
    // The truth value becomes 0 or 1, so a plain run without the status gives 0 and the card has
    // to give 1.
    return Shoot(), ShownDummy().statusEffects.Has(Kind);
  }
  template <Id Kind>
  float GivenByBlast() {
    return Blast(), ShownDummy().statusEffects.Has(Kind);
  }
  // Measured from Start, not from where the dummy stood: unmoved it gives 4.5, and a card must
  // bring it past 4.5225.
  float DummyPushed() { return Blast(), ShownDummy().GetOwnerPosition().z - Start.z; }
  float DummyMarked() {
    return Wait(0.5f), TheBattle().cockpit->GetOrAddOutlineDisplayInfo(dummy->GetObjectId()).isMarking;
  }

  float LifeAfterShot() { return Shoot(), Local().status.hp.Value(); }
  float LifeAfterRest() { return Wait(1.2f), Local().status.hp.Value(); }
  float LifeAfterRegeneration() {
    Server().status.autoHealStartTime.SetRate(1);
    return LifeAfterRest();
  }
  float LifeAfterBlow() {
    Keys().boolAiming = true;
    Wait(0.2f);
    TakeBlow({.power = 200});
    return Local().status.hp.Value();
  }
  float LifeAfterFall() {
    // Measure leaves the player with half its life; a full one gives the fall room to hurt.
    Server().Heal(float(Server().status.maxHp.Value()));
    Local().SetStartPosition(Start + Vec3(0, 14, 0));
    Server().motion.lastStandingGroundPosition = Start + Vec3(0, 14, 0);
    // Waits for the flight to begin before it waits for the landing. Otherwise the second wait
    // could end at once, with the player not yet in the air.
    RunUntil([] { return Server().motion.isFlying.Value(); }, 2, Rate);
    Server().motion.lastStandingGroundPosition = Start + Vec3(0, 14, 0);
    RunUntil([] { return !Server().motion.isFlying.Value(); }, 4, Rate);
    Wait(0.3f);
    return Local().status.hp.Value();
  }
  float PoisonCured() {
    // Lasts longer than the wait below, so without a cure it is still there and the result is 0.
    Server().statusEffects.Add(Battle::MakeStatusEffect(*dummy, Id::Poison, 1.8f, {1, 1, 1}));
    return Wait(1.3f), !Local().statusEffects.Has(Id::Poison);
  }
  float BadStatusesResisted() {
    constexpr int Tries = 30;
    AttackParam blow{.power = 1};
    // Thirty in one blow make partial resistance visible: if 12 stick, the result is 18. They last
    // 0.5 seconds and are counted after 0.2, so none has run out by then.
    for (int i = 0; i < Tries; ++i)
      blow.statusEffects.push_back(Battle::MakeStatusEffect(*dummy, Id::Poison, 0.5f, {1, 1, 1}));
    TakeBlow(blow);
    return Lost(float(std::ranges::count(Local().statusEffects, Id::Poison, &Battle::StatusEffect::type)), Tries);
  }
  float StaminaAfterRest() {
    Server().status.stamina.SetValue(0);
    return Wait(1.1f), Local().status.stamina.Value();
  }
  float GoldAfterBlow() { return TakeBlow({.power = 1, .goldDropRate = 0.3f}), float(Local().status.gold.Value()); }
  // Needs no action of its own, since Measure has already pressed the card and this only counts
  // what is gone.
  float GoldThrown() { return Lost(float(Local().status.gold.Value()), Purse); }
  float GoldFetched() {
    // Two units beyond the pick distance, so standing at Start isn't enough to get it. The 100
    // gold lift the purse from 10,000 to 10,100, past the 10,050 that the test demands.
    const Vec3 aside = Start - Vec3(BattleParams().common.goldPickDistance + 2, -0.5f, 0);
    TheBattle().battleServer->AddItem({.value = 100, .placement = {aside, {}}});
    return Wait(2), float(Local().status.gold.Value());
  }

  float WayWalked() {
    HoldWalk(-Axis::Forward);
    Wait(0.7f);
    return Start.z - Server().GetOwnerPosition().z;
  }
  float WayWarped() { return Blast(), glm::distance(Server().GetOwnerPosition(), Start); }
  float WayDashedAtVault() {
    const auto& chests = TheBattle().battleClient->treasureChests;
    // The result is used unchecked, so the battle must have a great chest.
    const auto vault = std::ranges::find_if(chests, [](const auto& chest) { return chest->IsGreatTreasureChest(); });
    const Vec3 from = (*vault)->GetOwnerPosition() - Vec3(0, 0, 20);
    Place(from);
    HoldWalk(Axis::Forward);
    Keys().isInputDash = true;
    Wait(1);
    return Server().GetOwnerPosition().z - from.z;
  }

 protected:
  using Probe = float (KitCardTest::*)();

  // A card id of 0 leaves the slot empty.
  float Measure(Probe probe, int32_t cardId) {
    // Plain and card runs are compared, so both must begin alike; whatever an earlier probe left
    // on either player is wiped here.
    for (PlayerServer* player : {&Server(), dummy.Get()}) {
      player->statusEffects.Clear();
      player->status.gold.SetValue(Purse);
      player->status.ResetAllAutoStartTimeRate();
    }
    PlaceDummy(Start + Vec3(0, 0, 4.5f));
    dummy->status.gangSkillPower.SetValue(dummy->status.gangSkillPowerMax);
    dummyBefore = {dummy->status.hp.Value(), dummy->status.stamina.Value()};
    // Half a life leaves room to see both healing and harm.
    Server().status.hp.SetValue(float(Server().status.maxHp.Value()) / 2);
    // The server, the local player and the client's copy of it each own a separate card, and all
    // three must have it before the press.
    for (PlayerShared* copy : std::initializer_list<PlayerShared*>{
             &Server(), &Local(), TheBattle().battleClient->GetPlayer(Local().GetObjectId()).Get()}) {
      copy->cards[0] = MakeCard(*copy, cardId);
    }
    Place(Start);
    PressCard();

    const float result = (this->*probe)();
    // Shows that the press took effect, so a card that never started can't pass unnoticed.
    if (cardId > 0) EXPECT_NE(Server().cards[0]->state.Value(), CardState::Standby);
    // Probes may leave the fire, the walk or the dash on; all of them end here, or the player
    // would not become idle below.
    ReleaseFire();
    HoldWalk({});
    Keys().isInputDash = false;
    // Safe for id 0 too, as MakeCard puts an object into the slot even then.
    Server().cards[0]->energy = 0;
    // The remote player takes all that lies about, so gold dropped in this run can't fill the
    // purse in the next.
    for (const auto& item : TheBattle().battleServer->items) item->Pickup(remote->GetObjectId(), remote->GetObjectId());
    Wait(0.2f);
    EXPECT_TRUE(RunUntil(IsIdle, 5, Rate));
    if (cardId > 0) EXPECT_EQ(Local().cards[0]->state.Value(), CardState::CoolTime);
    // Some statuses, such as the guard of 5 seconds, outlast their probe and would count as
    // leftovers.
    dummy->statusEffects.Clear();
    EXPECT_THAT(AwaitLeftovers(), IsEmpty());
    return result;
  }

 private:
  static constexpr int Rate = 20;
  static constexpr int32_t Purse = 10'000;

  static float Lost(float left, float whole) { return whole - left; }
  static Own<Battle::Card> MakeCard(PlayerShared& owner, int32_t cardId) {
    Own<Battle::Card> card = MakeOwn<Battle::Card>(owner, 0, BulletDataCatalog::I()->FindById(cardId), 1);
    card->Setup();
    return card;
  }

  PlayerShared& ShownDummy() const { return *TheBattle().battleClient->GetPlayer(dummy->GetObjectId()); }
  void Wait(float seconds) { RunFor(seconds, Rate); }
  void PressCard() {
    // The lowest bit stands for the first slot, the one that Measure fills.
    Keys().trgUseCardBitField = 1;
    Wait(0.2f);
  }

  // One shot.
  void Shoot() {
    // Read before the trigger is pulled, since a drop below it is the sign that a shot has left.
    // The short wait at the end lets the hit reach the client's copy.
    const int32_t ammo = Local().status.CurrentWeapon()->ammo;
    HoldFire();
    RunUntil([&] { return AimAtDummy(), Local().status.CurrentWeapon()->ammo < ammo; }, 2, Rate);
    ReleaseFire();
    Wait(0.3f);
  }
  // Ends the card's use.
  void Blast() {
    Server().cards[0]->energy = 0;
    Wait(0.5f);
  }
  void TakeBlow(AttackParam blow) {
    blow.ownerObjectId = dummy->GetObjectId();
    blow.hitSpot = HitSpot::DoNotCheck;
    Server().ApplyAttacked(blow);
    Wait(0.2f);
  }

  struct {
    float hp = 0;
    float stamina = 0;
  } dummyBefore;
};

TEST_F(KitCardTest, EachCardDoesWhatItsTextSaysAndLeavesNothingBehind) {
  using T = KitCardTest;
  const struct {
    Probe probe;
    std::vector<int32_t> cardIds;
  } rows[] = {
      {&T::DamageDealt, {1, 8, 17, 33, 37, 39}},
      {&T::DamageThroughGuard, {26}},
      {&T::DamageFromAfar, {6}},
      {&T::DamageOfCopy, {40}},
      {&T::StaminaDrained, {23}},
      {&T::GaugeDrained, {34, 45}},
      {&T::GivenByShot<Id::DownMoveSpeed>, {9}},
      {&T::GivenByShot<Id::Poison>, {13}},
      {&T::GivenByShot<Id::Stun>, {14}},
      {&T::GivenByShot<Id::Paint>, {15}},
      {&T::GivenByShot<Id::Burn>, {27}},
      {&T::GivenByShot<Id::Diarrhea>, {31}},
      {&T::GivenByBlast<Id::Poison>, {28}},
      {&T::GivenByBlast<Id::DownMoveSpeed>, {29}},
      {&T::GivenByBlast<Id::Stun>, {36}},
      {&T::GivenByBlast<Id::Paint>, {44}},
      {&T::DummyPushed, {20}},
      {&T::DummyMarked, {30}},
      {&T::LifeAfterShot, {25}},
      {&T::LifeAfterRest, {2, 42}},
      {&T::LifeAfterRegeneration, {24}},
      {&T::LifeAfterBlow, {4, 12, 21, 38}},
      {&T::LifeAfterFall, {10}},
      {&T::PoisonCured, {16, 42}},
      {&T::BadStatusesResisted, {16}},
      {&T::StaminaAfterRest, {7}},
      {&T::WayWalked, {3, 35, 37}},
      {&T::WayWarped, {32}},
      {&T::WayDashedAtVault, {22}},
      {&T::GoldFetched, {11, 41}},
      {&T::GoldKnockedOut, {19, 41}},
      {&T::RobberyOfShot, {5}},
      {&T::GoldAfterBlow, {18, 38}},
      {&T::GoldThrown, {43}},
  };

  StartKit(KitCases().front());

  std::set<int32_t> untried;
  // Starts with the whole catalog, and each measured card is struck off. A card added there
  // without a row above thus fails the test at the end.
  for (const auto* bullet : BulletDataCatalog::I()->List()) untried.insert(bullet->id());
  for (const auto& [probe, cardIds] : rows) {
    const float plain = Measure(probe, 0);
    for (const int32_t cardId : cardIds) {
      SCOPED_TRACE(fmt::format("card {}", cardId));
      // The margin of half a percent keeps noise from passing as an effect: a plain 200 demands
      // more than 201, a plain 0 just anything above it.
      EXPECT_GT(Measure(probe, cardId), plain + 0.005f * std::abs(plain));
      untried.erase(cardId);
    }
  }
  EXPECT_THAT(untried, IsEmpty());
}

}  // namespace
}  // namespace Qel
