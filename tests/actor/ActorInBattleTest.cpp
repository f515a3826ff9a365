/*
 * Checks in a running trial how a remote player's head, hair and cloth behave as quality, distance
 * and view change. A single remote player is placed once, and the local player moves around it, so
 * the steps build on each other and can't be reordered.
 */
#include "actor/ActorPlayer.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerClient.h"
#include "character/cloth_bone/ClothBoneProxies.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/rig/LookAtIK.h"
#include "engine/rig/SpringBone.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/BattleTest.h"

namespace Qel {

// A trial with one remote player of the local player's own gang.
class ActorInBattleTest : public BattleTest {
 protected:
  static Ref<ActorPlayer> ActorOf(const PlayerShared& player) { return player.actor.As<ActorPlayer>(); }

  static void SetQuality(Config::Quality::Level level) {
    AccountManager::I()->config.quality.level = level;
    AccountManager::I()->CallConfigChangedAll();
  }

  // One enabled spring manager or one cloth group that isn't suspended is enough, so a false
  // result means that both kinds are at rest.
  static bool Swings(const Actor& actor) {
    return std::ranges::any_of(actor.object->GetAllInChildren<SpringManager>(),
                               [](const auto& manager) { return manager->IsEnabled(); }) ||
           std::ranges::any_of(actor.object->GetAllInChildren<ClothBoneGroupProxy>(),
                               [](const auto& group) { return !group->IsSuspended(); });
  }

  static size_t IndexCount(const Actor& actor) { return actor.MergedSkinnedMeshRenderer->mesh->Packed()->IndexCount(); }
};

TEST_F(ActorInBattleTest, ARemotePlayerLooksAtItsEnemyAndLosesDetailWithDistance) {
  StartTrial();
  SetQuality(Config::Quality::Level::Lv2);
  const Vec3 start = Local().GetOwnerPosition();
  Place(start);
  // It faces backwards along z, so the local player will stand 45 degrees to its side.
  const Ref<PlayerServer> dummy = AddDummy(start + Vec3(2, 0, 8));
  const Ref<ActorPlayer> remote = ActorOf(*TheBattle().battleClient->GetPlayer(dummy->GetObjectId()));
  PlayUntil([&] { return remote->isPartsCombined; });
  // At Lv2 the remote mesh must be reduced: if the local one has 12000 indices, the remote one
  // needs fewer than 9000.
  EXPECT_LT(IndexCount(*remote), IndexCount(*ActorOf(Local())) * 3 / 4);

  // From the remote player at (2, 0, 8) this is an offset of (-3, 0, -3), about 4.2 away.
  Place(start + Vec3(-1, 0, 5));
  RunFor(1.5f);
  EXPECT_EQ(remote->lookAtReason, Actor::LookAtReason::NearestEnemy);
  const SceneObject& head = *remote->lookAtIK->head;
  const Vec3 toLocal = Local().HeadPosition() - head.Position();
  // The body still points about 45 degrees away while the head is within 15, so only the head has
  // turned.
  EXPECT_GT(Angle(remote->object->Forward(), toLocal), 40);
  EXPECT_LT(Angle(head.Forward(), toLocal), 15);
  EXPECT_TRUE(Swings(*remote));

  // Lv1 stops the swinging of the remote player but not of the local one.
  SetQuality(Config::Quality::Level::Lv1);
  EXPECT_FALSE(Swings(*remote));
  EXPECT_TRUE(Swings(*ActorOf(Local())));
  SetQuality(Config::Quality::Level::Lv2);
  EXPECT_TRUE(Swings(*remote));

  const auto view = [&](const Vec3& position, float yaw) {
    Place(position, yaw);
    TheBattle().cockpit->Warp(position, FromEuler({0, yaw, 0}));
    RunFor(0.5f);
  };
  // 22 away and facing it: the swinging and the look at the enemy end, but the IK stays enabled.
  view(start + Vec3(2, 0, 30), 180);
  EXPECT_NE(remote->lookAtReason, Actor::LookAtReason::NearestEnemy);
  EXPECT_FALSE(Swings(*remote));
  EXPECT_TRUE(remote->lookAtIK->IsEnabled());

  // Only 10 away, but facing away from it, so being out of view must switch off the IK as well.
  view(start + Vec3(2, 0, 18), 0);
  EXPECT_FALSE(Swings(*remote));
  EXPECT_FALSE(remote->lookAtIK->IsEnabled());
}

}  // namespace Qel
