// What may go wrong in the middle of a burst of fire, a gang action or a special skill. All thirteen gangs stand in a
// circle around the local player, and make their moves together.

#include <map>
#include <set>

#include "actor/Actor.h"
#include "audio/SeEmitter.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/result/BattleResult.h"
#include "battle/weapons/GangSkill.h"
#include "engine/app/Screen.h"
#include "engine/base/Random.h"
#include "render/effects/InOutEffect.h"
#include "tests/battle/kits/OpponentMoves.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

using namespace OpponentMoves;
using testing::IsEmpty;

// GatherGangs has to run before the other helpers, since they work on gangs, target and atRest;
// Strike calls it itself. The index ties the state together: gangs[i] plays AllGangs[i].
class KitMishapTest : public BattleTest {
 protected:
  static constexpr Vec3 Center{8, 0, -28};
  static constexpr int Rate = 20;  // frames a second
  static constexpr int32_t MuchLife = 1'000'000;
  static constexpr std::array Moves{PlayerStateId::Aim, PlayerStateId::GangAction, PlayerStateId::GangSkill};

  void GatherGangs(Game::CharacterId localGang = Game::CharacterId{1}) {
    StartTrial(localGang);
    Place(Center);
    target = TheBattle().battleServer->GetPlayer(Local().GetObjectId());
    // The target is hit by all gangs at once for a whole test, so nothing may hurt it.
    target->flag.isInvincible.SetValue(true);
    for (const int32_t gang : AllGangs) {
      // The vector's size before the push gives the place, so thirteen gangs stand from x = -6 to
      // 6 until the circle is formed.
      gangs.push_back(AddDummy(Center + Vec3(float(gangs.size()) - 6, 0, 5), Game::CharacterId{gang}));
    }
    FormCircle();
    Wait(1);
    // Taken after a second of rest, as the measure for ExpectNothingLeft.
    atRest = Traces();
  }

  void FormCircle() {
    // Forming the circle is also the reset between moves: fire is released, life refilled and the
    // state set to idle, even for those who are dead or stunned.
    HoldFire(false);
    for (size_t i = 0; i < gangs.size(); ++i) {
      const float yaw = 360 * float(i) / float(gangs.size());
      gangs[i]->status.maxHp.SetValue(MuchLife);
      gangs[i]->status.hp.SetValue(MuchLife);
      gangs[i]->SetState(PlayerStateId::Idle);
      // Each gang stands 6 m behind the centre as seen along its own yaw, so it faces the centre.
      // With thirteen gangs the step is about 27.7 degrees, and yaw 0 stands at z - 6.
      Stand(*gangs[i], Center - FromEuler({0, yaw, 0}) * Vec3(0, 0, 6), yaw);
    }
  }

  // At the player in the middle.
  void HoldFire(bool isHeld) {
    for (const auto& gang : gangs) {
      gang->attackTarget = target;
      EditKey(*gang, [this, isHeld](KeyInput& key) {
        key.boolAiming = key.bool3DTouch = isHeld;
        key.localHitObjectId = target->GetObjectId();
      });
    }
  }

  // Returns in the frame in which they have begun.
  void BeginMove(PlayerStateId move, float range = 0.5f) {
    FormCircle();
    if (move == PlayerStateId::Aim) {
      HoldFire(true);
      return Wait(2.0f / Rate);
    }
    if (move == PlayerStateId::GangAction) {
      // What is left of the last move must not interrupt the charge.
      for (const auto& gang : gangs) gang->flag.isInvincible.SetValue(true);
      for (const auto& gang : gangs) ChargeAction(*gang, range);
      // The wait grows with the load delay, so 0.7 s becomes 1.9 s when objects take 1.2 s to
      // load.
      Wait(0.7f + TheBattle().battleServer->bulletLoadDelay);
      // The protection ends before the release, so the mishap meets gangs that can be hurt.
      for (const auto& gang : gangs) gang->flag.isInvincible.SetValue(false);
    }
    for (const auto& gang : gangs) move == PlayerStateId::GangAction ? ReleaseAction(*gang) : UseSkill(*gang);
    Wait(1.0f / Rate);
  }

  void Wait(float seconds) { RunFor(seconds, Rate); }

  // The ids of the gangs for which the test holds.
  std::vector<int32_t> GangsWhere(const std::function<bool(PlayerServer&, PlayerClient& view)>& test) const {
    std::vector<int32_t> found;
    for (size_t i = 0; i < gangs.size(); ++i) {
      if (test(*gangs[i], *TheBattle().battleClient->GetPlayer(gangs[i]->GetObjectId()))) found.push_back(AllGangs[i]);
    }
    return found;
  }

  void ExpectAllOnTheirFeet() {
    const auto isBusy = [](PlayerServer& player, PlayerClient& view) {
      // A view that is culled from the sync is not asked for its state, since it need not follow
      // the server.
      return player.GetState() != PlayerStateId::Idle || !player.motion.isLand ||
             (!view.IsCullingSync() && view.GetState() != PlayerStateId::Idle);
    };
    // The result of the wait is ignored on purpose: the check below names the gangs that are still
    // busy.
    RunUntil([&] { return GangsWhere(isBusy).empty(); }, 20, Rate);
    EXPECT_THAT(GangsWhere(isBusy), IsEmpty());
  }

  // The spawned objects, attack volumes, lasting effects and looping sounds of this moment.
  static std::multiset<std::string> Traces() {
    std::multiset<std::string> traces;
    // Both sides are listed, so an object and its replica make two entries, and one that stays on
    // a single side is still seen.
    for (const auto* bullets : {&TheBattle().battleServer->bullets, &TheBattle().battleClient->bullets}) {
      for (const Ref<Bullet>& bullet : *bullets) {
        // Anti's marker stays from her first teleport on.
        if (bullet && bullet->type != BulletType::Teleport) traces.insert(fmt::format("object {}", int(bullet->type)));
      }
    }
    ForEachEnabled<AttackServer>([&](AttackServer&) { traces.insert("volume"); });
    ForEachEnabled<InOutEffect>([&](InOutEffect& effect) {
      // Gold lies around, a status belongs to its victim, and a loaded black hole waits for its shot.
      const std::string& name = effect.object->name;
      if (name.starts_with("fx_") && !name.starts_with("fx_gold") && !name.starts_with("fx_status") &&
          !name.starts_with("fx_an_gs_loaded"))
        traces.insert(name);
    });
    ForEachEnabled<SeEmitter>([&](SeEmitter& emitter) {
      if (emitter.FilePath().starts_with("Sound/SE/Actors/ch_")) traces.emplace(emitter.FilePath());
    });
    return traces;
  }

  void ExpectNothingLeft(int seconds = 40) {
    std::vector<std::string> left;
    do {
      Wait(1);
      left.clear();
      // Both sets are sorted and count duplicates: if two of a name were there at rest and three
      // are now, one is left over. It waits at least 1 s and stops early once nothing is left.
      std::ranges::set_difference(Traces(), atRest, std::back_inserter(left));
    } while (!left.empty() && --seconds > 0);
    EXPECT_THAT(left, IsEmpty());
  }

  // Lets the mishap strike at several moments of each move, the last time while the move's objects are loading.
  void Strike(const std::function<void()>& mishap) {
    // Each pair is the moment of the mishap and the load delay. In the last one it strikes after
    // 0.85 s, while an object asked for at the start still loads until 1.2 s.
    constexpr std::pair<float, float> MomentsAndLoadDelays[] = {{0, 0}, {0.5f, 0}, {1.3f, 0}, {0.85f, 1.2f}};
    GatherGangs();
    for (const PlayerStateId move : Moves) {
      for (const auto& [moment, loadDelay] : MomentsAndLoadDelays) {
        SCOPED_TRACE(fmt::format("state {} after {} s, loading for {} s", int(move), moment, loadDelay));
        TheBattle().battleServer->bulletLoadDelay = loadDelay;
        BeginMove(move);
        // Checked before the wait, so that the mishap cannot pass merely because the gangs never
        // began their move.
        if (move == PlayerStateId::GangSkill || moment == 0) {
          EXPECT_THAT(GangsWhere([&](auto& player, auto&) { return player.GetState() != move; }), IsEmpty());
        }
        Wait(moment);
        if (move == PlayerStateId::Aim && loadDelay > 0) {
          HoldFire(false);  // some weapons fire now
          Wait(2.0f / Rate);
        }
        mishap();
      }
      FormCircle();
      Wait(0.5f);
      // Remains are judged once for each move, after all four strikes, so what any of them left
      // behind shows here.
      ExpectNothingLeft();
      ExpectAllOnTheirFeet();
    }
  }

  std::vector<Ref<PlayerServer>> gangs;  // in the order of AllGangs
  Ref<PlayerServer> target;              // in the middle
  std::multiset<std::string> atRest;
};

TEST_F(KitMishapTest, AnOwnerWhoDiesStaysDead) {
  Strike([this] {
    for (const auto& gang : gangs) gang->SetState(PlayerStateId::Dead);
    Wait(0.2f);
    const auto isUp = [](PlayerServer& player, PlayerClient& view) {
      return !player.IsKnockOut() || !view.IsKnockOut();
    };
    // This wait hopes to run out: it ends early only when somebody gets up, and the check below
    // then names who it was. Either side counts, the server's player or the client's view.
    RunUntil([&] { return !GangsWhere(isUp).empty(); }, 2.5f, Rate);
    EXPECT_THAT(GangsWhere(isUp), IsEmpty());
  });
}

TEST_F(KitMishapTest, AnOwnerWhoIsStunnedComesDownAndRecovers) {
  Strike([this] {
    for (const auto& gang : gangs) {
      gang->statusEffects.Add(MakeStatusEffect(Server(), Game::Skill::Id::Stun, 0.5f));
      gang->SetState(PlayerStateId::Stun);
    }
    Wait(0.3f);
    // A fire key that is still held would take the gangs from idle straight back to aiming.
    HoldFire(false);
    ExpectAllOnTheirFeet();
  });
}

// A bot takes the place of a player who leaves.
TEST_F(KitMishapTest, TheMoveOfAnOwnerWhoLeavesComesToItsEnd) {
  Strike([this] {
    std::set<PlayerServer*> busy;
    for (const auto& gang : gangs) {
      gang->SetBot(true);
      busy.insert(gang.Get());
    }
    const auto isDone = [](PlayerServer* player) {
      return player->GetState() != PlayerStateId::GangAction && player->GetState() != PlayerStateId::GangSkill;
    };
    // The players who are done are struck off first, then the set is tested. One who has left its
    // move once is not counted again, even if the bot starts another. Aiming is no move to wait
    // for here, so those leave at once.
    EXPECT_TRUE(RunUntil([&] { return std::erase_if(busy, isDone), busy.empty(); }, 8, Rate));
    for (const auto& gang : gangs) {
      gang->SetBot(false);
      EditKey(*gang, [&gang](KeyInput& key) {
        // The key is emptied of what the bot pressed. The request ids are set to those already
        // carried out, so no old request remains open when the next move begins.
        key = {.gangActionRequestId = gang->States().gangAction.executionId,
               .gangSkillRequestId = gang->States().gangSkill.executionId};
      });
    }
  });
}

TEST_F(KitMishapTest, EachMoveShowsRemotelyThoughAThirdOfTheSnapshotsIsLost) {
  GatherGangs();
  // Only players in view show their attacks, so the local player steps back.
  Screen::I()->Reshape({960, 540}, Rect::MinMax({}, {960, 540}));
  target = AddDummy(Center);
  target->flag.isInvincible.SetValue(true);
  // At 16 m to the side with a yaw of 90, the player looks along +x at the whole circle.
  Place(Center - Vec3(16, 0, 0), 90);
  const auto isUnfinished = [](PlayerServer&, PlayerClient& view) { return !view.actor->isPartsCombined; };
  // The models must be complete before the first move, and the rest is recorded again afterwards
  // because a new dummy now stands in the middle.
  ASSERT_TRUE(RunUntil([&] { return GangsWhere(isUnfinished).empty(); }, 20, Rate));
  atRest = Traces();
  BattleClient& client = *TheBattle().battleClient;
  // A fixed seed makes the same frames go missing in each run, so a failure can be repeated.
  Random chance(7);
  for (const PlayerStateId move : Moves) {
    SCOPED_TRACE(int(move));
    BeginMove(move);
    std::set<int32_t> movers, attackers;
    // Declared after the set that its handlers fill, so it is destroyed first and no handler can
    // write to a set that is gone.
    const Own<Object> listener = MakeOwn<Object>();
    for (size_t i = 0; i < gangs.size(); ++i) {
      client.GetPlayer(gangs[i]->GetObjectId())->onAttack.Add(listener.Get(), [&attackers, i] {
        attackers.insert(AllGangs[i]);
      });
    }
    std::map<int32_t, int> framesAlive;  // by object id
    std::set<int32_t> seen;
    for (int frame = 0; frame < 12 * Rate; ++frame) {
      client.isFrozen = chance.Value() < 1.0f / 3;
      // Fire is held for 3 s, or 60 frames, and the other 9 s show the shots that come with the
      // release.
      if (move == PlayerStateId::Aim && frame == 3 * Rate) HoldFire(false);
      Wait(1.0f / Rate);
      for (const int32_t gang : GangsWhere([&](auto&, auto& view) { return view.GetState() == move; }))
        movers.insert(gang);
      for (const Ref<Bullet>& bullet : TheBattle().battleServer->bullets) {
        const Ref<ServerBulletBase> sent = bullet.As<ServerBulletBase>();
        // Counts the frames in which the server's object is alive and not yet ending, as only
        // these give the client a chance to hear of it.
        if (sent && !sent->IsEnding()) ++framesAlive[sent->GetObjectId()];
      }
      for (const Ref<Bullet>& bullet : client.bullets) seen.insert(bullet->GetObjectId());
    }
    client.isFrozen = false;
    EXPECT_THAT(movers, testing::ElementsAreArray(AllGangs));
    // Only firing must raise an attack for every gang, since an action or a skill may work without
    // one.
    if (move == PlayerStateId::Aim) EXPECT_THAT(attackers, testing::ElementsAreArray(AllGangs));
    // One that ends at once has too few records to be sure of.
    std::erase_if(framesAlive, [&](const auto& each) { return seen.contains(each.first) || each.second < Rate / 3; });
    // What remains has lived for at least 6 frames, 20 / 3 rounded down, without once appearing on
    // the client.
    EXPECT_THAT(framesAlive, IsEmpty()) << "these had no replica";
    ExpectNothingLeft();
    ExpectAllOnTheirFeet();
  }
}

// Takes the move as its parameter, so each one is broken off in a battle of its own.
class BattleEndMishapTest : public KitMishapTest, public testing::WithParamInterface<PlayerStateId> {};

TEST_P(BattleEndMishapTest, NothingGoesOnWhenTheBattleEndsInMidMove) {
  GatherGangs(Game::CharacterId{9});
  Keys().boolAiming = Keys().bool3DTouch = GetParam() == PlayerStateId::Aim;  // the local player's flame burns too
  BeginMove(GetParam());
  Wait(1.3f);
  TheBattle().battleResult->StartOverallResult(BattleResult::Occasion::Match);
  ExpectNothingLeft(4);
  // Stricter than the traces, which pass over the marker of type Teleport: at the battle's end
  // this must go too.
  EXPECT_THAT(TheBattle().battleClient->bullets, IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Moves, BattleEndMishapTest,
                         testing::Values(PlayerStateId::Aim, PlayerStateId::GangAction, PlayerStateId::GangSkill));

TEST_F(KitMishapTest, ABattleThatIsLeftInMidMoveLeavesNoGhosts) {
  GatherGangs();
  BeginMove(PlayerStateId::GangSkill);
  Wait(0.5f);
  // Objects spawned in the next half second need 1 s to load, so they are still loading when the
  // battle is left.
  TheBattle().battleServer->bulletLoadDelay = 1;  // for what is spawned from now on
  Wait(0.5f);
  LeaveBattle();

  // Longer than the load delay, so an object that survived the leaving would have appeared by now.
  Wait(1.5f);
  std::vector<std::string> ghosts;
  // The whole scene is searched, because Traces reads the lists of a battle that is no longer
  // there.
  ForEachEnabled<Bullet>([&](Bullet& bullet) { ghosts.push_back(bullet.object->name); });
  ForEachEnabled<AttackServer>([&](AttackServer& volume) { ghosts.push_back(volume.object->name); });
  ForEachEnabled<SeEmitter>([&](SeEmitter& emitter) { ghosts.emplace_back(emitter.FilePath()); });
  ForEachEnabled<InOutEffect>([&](InOutEffect& effect) { ghosts.push_back(effect.object->name); });
  EXPECT_THAT(ghosts, IsEmpty());
}

TEST_F(KitMishapTest, ARangeOrATargetBeyondTheLimitsReachesNoFurther) {
  constexpr float Allowance = 7;  // the size of a blow or a blast
  GatherGangs();
  // About 46 m from the centre. Its great life keeps it standing, so every hit on it is reported
  // by the handler below.
  const Ref<PlayerServer> farTarget = AddDummy(Center + Vec3(-8, 0, 45));
  farTarget->status.maxHp.SetValue(MuchLife);
  farTarget->status.hp.SetValue(MuchLife);
  farTarget->onHurt.Add(farTarget.Get(), [this](Ref<AimTarget> attacker, int32_t) {
    EXPECT_EQ(std::ranges::count(gangs, attacker.As<PlayerServer>()), 0) << "the far target is hit";
  });

  for (const float range : {60'000.0f, -60'000.0f}) {
    SCOPED_TRACE(range);
    BeginMove(PlayerStateId::GangAction, range);
    std::map<int32_t, Vec3> starts;
    // The starting points are taken after the release, one frame into the action.
    for (const auto& gang : gangs) starts[gang->GetObjectId()] = gang->GetOwnerPosition();
    const auto expectInReach = [&](int32_t ownerId, const Vec3& position) {
      // Owners outside the circle, such as the trial's drones, are not measured.
      if (!starts.contains(ownerId)) return;
      const Weapon& action = *TheBattle().battleServer->GetPlayer(ownerId)->status.gangAction;
      // Short ranges are raised to 10 m, since the action may move its player: a range of 4 allows
      // 17 m, a range of 25 allows 32 m.
      EXPECT_LT(glm::distance(position, starts[ownerId]), std::max(action.Range(), 10.0f) + Allowance)
          << "weapon type " << int(action.GetType());
    };
    // Stops at the first failure, so that one runaway object does not fill the log for 40 frames.
    for (int frame = 0; frame < 2 * Rate && !HasFailure(); ++frame) {
      // Set again in each frame, so that the far target stays chosen for the whole action.
      for (const auto& gang : gangs) gang->attackTarget = farTarget;
      Wait(1.0f / Rate);
      for (const auto& gang : gangs) expectInReach(gang->GetObjectId(), gang->GetOwnerPosition());
      ForEachEnabled<AttackServer>(
          [&](AttackServer& volume) { expectInReach(volume.attackParam.ownerObjectId, volume.object->Position()); });
    }
    ExpectAllOnTheirFeet();
  }

  BeginMove(PlayerStateId::GangSkill);
  // The handler on the far target is still in place, so a hit by a skill would be reported as
  // well.
  Wait(5);
  EXPECT_FALSE(farTarget->IsKnockOut());
}

// The gangs whose own movement waits for the word of a spawned object.
class OwnMoveMishapTest : public BattleTest, public testing::WithParamInterface<int32_t> {};

TEST_P(OwnMoveMishapTest, ThePlayerLandsThoughNoRecordComes) {
  constexpr int Rate = 20;
  StartTrial(Game::CharacterId{GetParam()});
  const auto expectLandingWithoutRecords = [this](PlayerStateId move) {
    ASSERT_TRUE(RunUntil([move] { return Local().GetState() == move; }, 1));
    // Keys that are still pressed could start the move again after the landing and hide it.
    Keys().isInputGangAction = false;
    Keys().reserveGangSkillTimeCount = 0;
    // Frozen only once the move has begun, so the player is already waiting for a word that does
    // not come. It must land by itself within 12 s.
    TheBattle().battleClient->isFrozen = true;
    EXPECT_TRUE(RunUntil([] { return Local().GetState() == PlayerStateId::Idle && Local().motion.isLand; }, 12, Rate));
    // The next move needs records again, as the full gauge has to reach the client.
    TheBattle().battleClient->isFrozen = false;
  };

  Place({8, 0, -30});
  AddDummy({8, 0, -24});
  Keys().isInputGangAction = true;
  // Holds the key for 1 s, so that the action is charged before it is released.
  RunFor(1, Rate);
  Keys().GangAction(Local());
  expectLandingWithoutRecords(PlayerStateId::GangAction);

  Place({8, 0, -30});
  Server().status.gangSkillPower.SetValue(Server().status.gangSkillPowerMax);
  RunFor(0.5f, Rate);
  Keys().GangSkill(Local());
  expectLandingWithoutRecords(PlayerStateId::GangSkill);
}

INSTANTIATE_TEST_SUITE_P(Gangs, OwnMoveMishapTest, testing::Values(1, 3, 5, 9));

}  // namespace
}  // namespace Qel
