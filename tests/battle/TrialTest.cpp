#include <map>

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "battle/attack/AttackParam.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/protocol/Messages.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/weapons/Weapon.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "render/effects/InOutEffect.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

using State = PlayerStateId;

class TrialTest : public BattleTest {
 protected:
  static Ref<TreasureChestServer> NearestChest() {
    return *std::ranges::min_element(TheBattle().battleServer->treasureChests, {}, [](const auto& chest) {
      return glm::distance(chest->GetOwnerPosition(), Local().GetOwnerPosition());
    });
  }
  static void HoldFire(bool isHeld) { Keys().boolAiming = Keys().bool3DTouch = isHeld; }
};

TEST_F(TrialTest, ThePlayerShootsAChestOpenAndTakesItsGold) {
  StartTrial();
  const Ref<TreasureChestServer> chest = NearestChest();
  Place(chest->GetOwnerPosition() - Vec3(0.3f, 0, 6));
  const int32_t goldBefore = Server().status.gold.Value();

  HoldFire(true);
  ASSERT_TRUE(RunUntil([&] { return chest->IsUnlocked(); })) << "life left: " << chest->hp;
  HoldFire(false);
  RunFor(2);
  EXPECT_TRUE(TheBattle().battleClient->GetObject<TreasureChestClient>(chest->GetObjectId())->IsUnlocked());
  EXPECT_EQ(Server().result.atmDestroyedCount, 1);

  for (const Ref<ItemServer>& pile : std::vector(TheBattle().battleServer->items)) {
    const bool isFromChest = glm::distance(pile->object->Position(), chest->GetOwnerPosition()) < 6;
    if (pile->IsActive() && isFromChest) Place(pile->object->Position());
  }
  RunFor(1);
  EXPECT_GE(Server().status.gold.Value(), goldBefore + chest->goldValue);
  EXPECT_EQ(Local().status.gold.Value(), Server().status.gold.Value());
}

TEST_F(TrialTest, EachShotHitsAChestThatThePlayerTouches) {
  StartTrial();
  Server().flag.isInvincible.SetValue(true);
  int shots = 0;
  const Own<Object> listener = MakeOwn<Object>();
  Server().onAttack.Add(listener.Get(), [&] { ++shots; });

  std::map<TreasureChestType, Ref<TreasureChestServer>> chests;
  for (const Ref<TreasureChestServer>& chest : TheBattle().battleServer->treasureChests) {
    chest->hp = chest->maxHp = 100'000;
    chests.emplace(chest->TypeId(), chest);
  }
  for (const auto& [type, chest] : chests) {
    int hits = 0;
    TheBattle()
        .battleClient->GetObject<TreasureChestClient>(chest->GetObjectId())
        ->onDamage.Add(listener.Get(), [&](const AttackParam&) { ++hits; });
    for (const float side : {0, 90}) {
      const Quat rotation = chest->object->Rotation() * FromEuler({0, side, 0});
      const Vec3 ahead = rotation * Axis::Forward;
      Place(chest->object->Get<Collider>()->ClosestPoint(chest->GetOwnerPosition() - ahead * 10.0f) - ahead * 0.5f,
            ToEuler(rotation).y);
      HoldWalk(ahead);
      RunFor(0.3f);
      HoldWalk({});

      shots = hits = 0;
      HoldFire(true);
      RunFor(1);
      HoldFire(false);
      RunFor(0.5f);
      EXPECT_GT(shots, 0);
      EXPECT_EQ(hits, shots) << "chest " << int(type) << ", side " << side;
      chest->hp = chest->maxHp;
    }
  }
}

TEST_F(TrialTest, AnAttackKnocksThePlayerDownAndThePlayerGetsUp) {
  StartTrial();
  const float life = Local().status.hp.Value();
  Server().ApplyAttacked(
      {.power = 100, .damageReaction = AttackReaction::Down, .force = {0, 0, 5}, .hitSpot = HitSpot::DoNotCheck});

  ASSERT_TRUE(RunUntil([] { return Local().GetState() == State::Knockdown; }, 0.2f));
  RunFor(0.6f);
  EXPECT_EQ(Local().GetState(), State::Knockdown);
  EXPECT_EQ(Local().status.hp.Value(), life - 100);
  EXPECT_TRUE(RunUntil([] { return Local().GetState() == State::Idle && Server().GetState() == State::Idle; }, 4));
}

TEST_F(TrialTest, AKnockedOutUserGoesOnAsASpectatorAndGetsHome) {
  StartTrial();
  Server().status.hp.SetValue(1);
  Server().ApplyAttacked({.power = 10, .hitSpot = HitSpot::DoNotCheck});
  ASSERT_TRUE(RunUntil([] { return TheBattle().cockpit->IsAudience(); }, 20));
  RunFor(2);
  Play(R"(tap "Leave"; tap "OK")");
  AwaitDoor();
}

TEST_F(TrialTest, AKnockedOutPlayerDropsAllItsGoldAndCountsForTheShooter) {
  StartTrial();
  const Vec3 start = Local().GetOwnerPosition();
  const Ref<PlayerServer> victim = AddDummy(start + Vec3(0.3f, 0, 4));
  victim->status.AddGold(12345);
  Place(start);

  HoldFire(true);
  ASSERT_TRUE(RunUntil([&] { return victim->IsKnockOut(); }, 20)) << "life left: " << victim->status.hp.Value();
  RunFor(0.3f);
  EXPECT_EQ(victim->status.gold.Value(), 0);
  EXPECT_EQ(Server().result.killNum, 1);
  EXPECT_GE(Server().result.enemyDroppedGold, 12345);  // more, if it has picked some up again
  EXPECT_TRUE(TheBattle().battleClient->GetPlayer(victim->GetObjectId())->IsKnockOut());
}

TEST_F(TrialTest, EachHitTakesItsShareOfTheGoldAndTheVictimCantTakeItBackAtOnce) {
  StartTrial();
  const Ref<PlayerServer> victim = AddDummy({3, 0, -30});
  victim->status.gold.SetValue(100'000);
  for (int hits = 0; hits < 4; ++hits) {
    victim->ApplyAttacked({.ownerObjectId = Server().GetObjectId(), .power = 1, .goldDropRate = 0.1f});
    RunFor(0.1f);
  }
  RunFor(1.5f);
  EXPECT_NEAR(victim->status.gold.Value(), 65'610, 10);
}

TEST_F(TrialTest, APileOfGoldIsShownUntilItIsTakenAndItsEffectIsUsedAgain) {
  StartTrial();
  const Vec3 start = Local().GetOwnerPosition();
  const Vec3 aside = start + Vec3(BattleParams().common.goldPickDistance + 2, 0.5f, 0);
  int32_t pile = 0;
  const auto shownEffect = [&pile] {
    return TheBattle().battleClient->GetObject<ItemClient>(pile)->object->GetInChildren<InOutEffect>();
  };
  const auto dropPile = [&] {
    pile = TheBattle().battleServer->AddItem({.value = 100, .placement = {aside, {}}})->GetObjectId();
    RunFor(0.5f);
    return shownEffect();
  };

  const Ref<InOutEffect> first = dropPile();
  ASSERT_TRUE(first);
  Local().SetStartPosition(aside);
  float lastSize = 1;
  const auto isTaken = [&] {
    const Ref<InOutEffect> effect = shownEffect();
    if (effect) lastSize = effect->object->LocalScale().x;
    return !effect;
  };
  EXPECT_TRUE(RunUntil(isTaken, 5));
  EXPECT_LT(lastSize, 0.5f) << "it would hide who takes it";
  Place(start);
  EXPECT_EQ(dropPile(), first);
}

TEST_F(TrialTest, BothRolesListThePlayers) {
  StartTrial();
  const Ref<PlayerServer> dummy = AddDummy(Local().GetOwnerPosition() + Vec3(0, 0, 4));
  const BattleServer& battleServer = *TheBattle().battleServer;
  const BattleClient& client = *TheBattle().battleClient;
  EXPECT_THAT(battleServer.GetPlayersByTeamId(dummy->teamId), testing::ElementsAre(dummy));
  EXPECT_EQ(battleServer.GetPlayersWithoutEnemy().size(), 2u);
  EXPECT_EQ(battleServer.GetActivePlayerNum(), 1);
  EXPECT_EQ(client.GetPlayersByTeamId(dummy->teamId).size(), 1u);
  EXPECT_EQ(client.GetPlayersWithoutEnemy().size() + client.GetEnemyPlayers().size(), client.players.size());
  EXPECT_EQ(client.GetLivingPlayerNum(), 2);
}

TEST_F(TrialTest, ABadRecordCostsOnlyItsOwnObject) {
  enum ObjectId { UnknownChest = 9001, GoodItem, FirstBullet };
  // In states in which they need their owner's weapon.
  constexpr std::array Bullets{std::pair(BulletType::WarpSlash, 1), std::pair(BulletType::KillerDrone, 1),
                               std::pair(BulletType::TeslaCoil, 2)};
  StartTrial();
  const Vec3 nearby = Local().GetOwnerPosition() + Vec3(0, 0, 5);
  BattleClient& client = *TheBattle().battleClient;
  const Ref<PlayerClient> unarmed = client.GetPlayer(AddDummy(nearby)->GetObjectId());
  unarmed->status.weapons.clear();
  // The client makes a replica only once its template is loaded.
  for (const auto& [type, state] : Bullets)
    Await(ResourceManager::I()->GetOrLoadAsset<Template>(std::string(Bullet::GetResourceName(type)), "prefab"));

  Packet::Shared<Packet::WorldSnapshot> shared = client.Link().NewestSnapshot();
  Packet::WorldSnapshot& snapshot = shared.Edit();
  snapshot.frame += 5;
  snapshot.treasureChestSyncs.push_back(Packet::TreasureChestSync{
      .objectId = UnknownChest, .tier = TreasureChestType{99}, .position = Packet::Pack(nearby)});
  for (size_t i = 0; i < Bullets.size(); ++i) {
    snapshot.bulletSyncs.push_back(Packet::BulletSync{.type = Bullets[i].first,
                                                      .objectId = FirstBullet + int32_t(i),
                                                      .ownerId = unarmed->GetObjectId(),
                                                      .state = Bullets[i].second,
                                                      .position = Packet::Pack(nearby)});
  }
  for (Packet::Shared<Packet::PlayerSync>& player : snapshot.playerSyncs) {
    if (player->objectId != unarmed->GetObjectId()) continue;
    Packet::PlayerSync& record = player.Edit();
    record.localTimeCount += 5;
    record.stateCount += 5;
    record.state = State::Aim;
  }
  snapshot.itemSyncs.push_back(
      Packet::ItemSync{.objectId = GoodItem, .position = Packet::Pack(nearby), .goldValue = 1});
  TheBattle().battleServer->Link().SendSnapshot(Packet::LocalConnection, shared);
  RunFrames();

  EXPECT_THAT(TakeErrors(), testing::UnorderedElementsAre(
                                testing::HasSubstr("the record of object 9001"), testing::HasSubstr("of object 9003"),
                                testing::HasSubstr("of object 9004"), testing::HasSubstr("of object 9005")));
  for (const int32_t id : {int32_t(UnknownChest), FirstBullet + 0, FirstBullet + 1, FirstBullet + 2})
    EXPECT_FALSE(client.GetObject<NetworkShared>(id));
  EXPECT_EQ(unarmed->GetState(), State::Idle);
  EXPECT_TRUE(client.GetObject<ItemClient>(GoodItem));
}

TEST_F(TrialTest, ARecordWithNoIdOrWithThatOfAnotherKindMakesNoObject) {
  StartTrial();
  const BattleClient& client = *TheBattle().battleClient;
  const auto counts = [&] {
    return std::array{client.players.size(), client.treasureChests.size(), client.items.size()};
  };
  const auto before = counts();

  Packet::Shared<Packet::WorldSnapshot> shared = client.Link().NewestSnapshot();
  Packet::WorldSnapshot& snapshot = shared.Edit();
  snapshot.frame += 5;
  Packet::Shared<Packet::PlayerSync> player = snapshot.playerSyncs.front();
  for (const int32_t id : {0, client.treasureChests.front()->GetObjectId()}) {
    player.Edit().objectId = id;
    snapshot.playerSyncs.push_back(player);
  }
  for (const int32_t id : {0, Local().GetObjectId()}) {
    snapshot.treasureChestSyncs.push_back(Packet::TreasureChestSync{.objectId = id, .position = player->position});
    snapshot.itemSyncs.push_back(Packet::ItemSync{.objectId = id, .position = player->position, .goldValue = 1});
  }
  TheBattle().battleServer->Link().SendSnapshot(Packet::LocalConnection, shared);
  RunFrames(5);
  EXPECT_EQ(counts(), before);
}

TEST_F(TrialTest, TenTrialsLeaveNoMoreBehindThanFour) {
  const auto countAfterATrial = [this] {
    StartTrial();
    HoldFire(true);
    RunFor(1, 15);
    LeaveBattle();
    RunFor(3, 10);
    return std::map<std::string, size_t>{{"objects", Lifetime::ObjectCount()},
                                         {"listeners", EventBase::TotalListenerCount()},
                                         {"tasks", Flow::UnfinishedCount()},
                                         {"holds on built-in assets", BuiltinAssets::I()->HoldCount()},
                                         {"holds on served assets", Assets::HoldCount()}};
  };
  // On the first visits the lobby still loads what it keeps.
  for (int trial = 1; trial < 4; ++trial) countAfterATrial();
  const auto early = countAfterATrial();
  for (int trial = 5; trial < 10; ++trial) countAfterATrial();
  for (const auto& [what, count] : countAfterATrial()) EXPECT_LE(count, early.at(what)) << what;
}

}  // namespace
}  // namespace Qel
