/*
 * Runs the served actor prefabs as a server would and checks what a battle needs from them: hit
 * boxes, attack events, state tags, root movement, aiming and hit stops. Spawn puts an actor under
 * a TestPlayer and records each skill event it raises. The tests then change the player's answers
 * or set the actor's triggers, let frames pass and read the result. Spawn must come first in each
 * test, and Aim before anything is fired.
 */
#include "actor/ActorEnemy.h"
#include "actor/events/SideHandlers.h"
#include "engine/animation/Animator.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/physics/Colliders.h"
#include "engine/rig/Ragdoll.h"
#include "tests/actor/TestPlayer.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// The served actors as a server has them: never combined, and with nothing to see.
class ServerBodyTest : public EngineTest {
 protected:
  using AttackType = HeroAttackEvent::AttackType;
  using State = ActorMotion::State;

  // The prefabs are loaded from this mount, so it has to be there before the first Spawn.
  ServerBodyTest() { BuiltinAssets::I()->Mount(ContentFolder() / "served/default"); }

  // Can be called again within a test: the former player is destroyed first. The handler joins the
  // actor after Setup, and three frames must be enough for the parts to count as combined.
  void Spawn(const std::string& path = "Actors/ch_001_gl/ch_001_gl01") {
    if (player) Destroy(player->object);
    player = TestPlayer::Create(ActorType::Server);
    actor = Instantiate(BuiltinAssets::I()->LoadNow<Template>(path + ".prefab"), player->object)->Get<Actor>();
    actor->Setup(true);
    handler = actor->object->Add<TimelineEventHandlerPlayerServer>();
    handler->onSkill.Add(listener.Get(), [this](const HeroAttackEvent& event) {
      attacks.push_back(event.attack_type);
      // The position is taken while the event is being handled, since the pose moves on
      // afterwards.
      muzzle = handler->GetEventWorldPosition(event).position;
    });
    RunFrames(3);
    ASSERT_TRUE(actor->isPartsCombined);
  }
  // The player's motion and the actor's trigger are set together, so that both sides agree on the
  // state. The 0.3 seconds let the actor arrive in the pose.
  void Aim() {
    player->motion.state = State::Aim;
    actor->SetTrigger(Actor::hash_trg_state_aim);
    RunFor(0.3);
  }
  // Runs 60 frames of 0.05, which is 3 seconds, and hands over the attacks heard in that time. The
  // exchange leaves the list empty for the next call.
  std::vector<AttackType> AttacksAfter(int32_t trigger) {
    actor->SetTrigger(trigger);
    RunFrames(60, 0.05);
    return std::exchange(attacks, {});
  }

  Ref<TestPlayer> player;
  Ref<Actor> actor;
  Ref<TimelineEventHandler> handler;
  std::vector<AttackType> attacks;
  Vec3 muzzle;
};

TEST_F(ServerBodyTest, EveryGangHasHitBoxesAndStrikesWithWeaponAndMelee) {
  for (const Game::CharacterRecord& gang : Game::CharacterRoster::Records()) {
    SCOPED_TRACE(gang.CharacterName());
    Spawn(gang.BattleActorPrefabPath());
    EXPECT_TRUE(actor->headHitCollider && actor->bodyHitCollider);
    Aim();
    // These three strike by a combo, or by an object that flies on its own.
    using enum Game::CharacterId;
    if (std::ranges::count(std::array{Arisa, RadiviVazur, Nemo}, gang.characterId) == 0) {
      // Exactly one event for one trigger; a second shot would fail here just as a missing one
      // would.
      EXPECT_THAT(AttacksAfter(Actor::hash_trg_fire), testing::ElementsAre(AttackType::Weapon));
      EXPECT_GT(muzzle.z, 0.2f);
    }
    EXPECT_TRUE(actor->IsTagAiming());
    // The player has to leave the aim as well, because the actor is expected to end up idle after
    // the blow.
    player->motion.state = State::Other;
    // Contains, unlike ElementsAre above, lets a melee attack raise more than one event.
    EXPECT_THAT(AttacksAfter(Actor::hash_trg_state_melee_attack), testing::Contains(AttackType::Melee));
    EXPECT_TRUE(actor->IsTagIdle());
  }
}

TEST_F(ServerBodyTest, RapidFireLosesNoShot) {
  Spawn();
  Aim();
  for (const int rate : {15, 60, 144}) {
    attacks.clear();
    for (int shot = 0; shot < 20; ++shot) {
      actor->Fire();
      // About 15 shots a second at each frame rate: 1 frame a shot at 15, 4 at 60, and 9 at 144,
      // where the integer division drops the rest of 9.6.
      RunFrames(rate / 15, 1.0 / rate);
    }
    // Gives the last shots time to raise their events before the count.
    RunFor(0.5);
    EXPECT_EQ(attacks.size(), 20u) << rate;
  }
}

TEST_F(ServerBodyTest, AReloadPlaysOnceHoweverLongTheWeaponTakes) {
  Spawn();
  Aim();
  // The flag stays set to the end of the test. The actor must still return to aiming, so one
  // reload cannot start the next.
  player->motion.isReloading = true;
  RunFrames(2);
  EXPECT_TRUE(actor->IsTagReload());
  RunFor(1.4);
  EXPECT_TRUE(actor->IsTagAiming());
}

TEST_F(ServerBodyTest, EveryStateThatWaitsForItsTagSeesItComeAndGo) {
  Spawn();
  // Pairs the ending of a trigger's name with the tag its state carries. The two often differ, as
  // with get_over and "dash get over".
  const std::pair<const char*, const char*> cases[] = {{"jump", "jump"},
                                                       {"landing", "landing"},
                                                       {"get_over", "dash get over"},
                                                       {"sliding", "dash sliding"},
                                                       {"climb", "dash climb"},
                                                       {"dash_landing", "dash landing"},
                                                       {"reload", "reload"},
                                                       {"gang_action", "gang action"},
                                                       {"special_skill", "special skill"},
                                                       {"knockback", "knockback"},
                                                       {"knockdown", "knockdown"},
                                                       {"upper", "upper"},
                                                       {"respawn", "respawn"},
                                                       {"emotion", "emotion"},
                                                       {"game_event", "game event"}};
  for (const auto& [state, tag] : cases) {
    actor->SetTrigger(Actor::hash_trg_state_dead);  // a state that was left in the same frame must not show
    actor->SetTrigger(NameHash(fmt::format("trg_state_{}", state)));
    // The tag has to show within three frames and be gone after 4 more seconds, or code that waits
    // for either would hang.
    RunFrames(3);
    EXPECT_TRUE(actor->IsTag(NameHash(tag))) << state;
    RunFrames(40, 0.1);
    EXPECT_FALSE(actor->IsTag(NameHash(tag))) << state;
  }
}

TEST_F(ServerBodyTest, AClimbCarriesTheModelOverAWallOfThreeMetres) {
  Spawn();
  actor->SetTrigger(Actor::hash_trg_state_climb);
  RunFor(1.5);
  // Measured from the player's object, the actor's parent: it is the model that climbs, by 3.0 to
  // 3.1, while moving forward.
  EXPECT_NEAR(actor->object->LocalPosition().y, 3.05f, 0.05f);
  EXPECT_GT(actor->object->LocalPosition().z, 0.8f);
}

TEST_F(ServerBodyTest, ItBendsTowardsWhereThePlayerAims) {
  Spawn();
  // The aim is set before the pose is taken. The extra second lets the weapon bone settle to
  // within 4 degrees of the attack rotation.
  player->aim = {.useAimIK = true, .centerPosition = {0, 1, 0}, .attackRotation = FromEuler({-30, 0, 0})};
  Aim();
  RunFor(1);
  EXPECT_LT(Angle(actor->GetBoneByName("weapon_Right")->Forward(), player->aim.attackRotation * Axis::Forward), 4);
}

TEST_F(ServerBodyTest, CrouchingShrinksTheHitBoxAndParametersOutlastTheBus) {
  Spawn();
  const float standing = actor->bodyHitCollider->Height();
  player->motion.isCrouch = true;
  actor->SetWeaponType(1);
  RunFor(0.5);
  // Crouching leaves 0.6 of the height measured while standing.
  EXPECT_FLOAT_EQ(actor->bodyHitCollider->Height(), standing * 0.6f);
  // Switching the object off and on must not reset the weapon type that was set before.
  actor->object->SetActive(false);
  actor->object->SetActive(true);
  EXPECT_EQ(actor->animator->GetInteger("blend_weapon_type"), 1);
}

TEST_F(ServerBodyTest, OverlappingHitStopsGiveBackTheFirstVelocities) {
  Spawn();
  player->velocities.move = {0, 0, 5};
  actor->SetHitStop(0.1f, 0);
  RunFrames(2);
  // The second stop begins while the velocities are already zero. If it saved those as the ones to
  // give back, the player would stand still for good instead of regaining the 5.
  actor->SetHitStop(0.1f, 0);
  EXPECT_EQ(player->velocities.move, Vec3());
  RunFor(0.2);
  EXPECT_EQ(player->velocities.move, Vec3(0, 0, 5));
  EXPECT_EQ(actor->animator->speed, 1);
}

TEST_F(ServerBodyTest, TheEnemyShootsAndFallsLimp) {
  Spawn("Actors/Enemies/Guard");
  Aim();
  EXPECT_THAT(AttacksAfter(Actor::hash_trg_fire), testing::ElementsAre(AttackType::Weapon));
  actor.As<ActorEnemy>()->SetRagdoll(true);
  RunFor(1);
  EXPECT_TRUE(actor->object->Get<Ragdoll>()->IsLimp());
  // Going limp is checked after a second of simulation, getting up at once, without a frame
  // between.
  actor.As<ActorEnemy>()->SetRagdoll(false);
  EXPECT_FALSE(actor->object->Get<Ragdoll>()->IsLimp());
}

}  // namespace Qel
