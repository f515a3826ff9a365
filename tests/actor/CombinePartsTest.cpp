/*
 * Checks that combining a character's parts into one mesh ends in a clear state, whether it
 * succeeds, fails or is interrupted. Each test spawns actors under players of their own, starts
 * the combine through Setup or CombineParts, and plays frames until it reports its end. The
 * outcome is then read from isPartsCombined, isPartsCombineFailed and the merged mesh.
 */
#include "assets/ResourceManager.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "tests/actor/TestPlayer.h"
#include "tests/game/GameTest.h"

namespace Qel {

// Behind the door, where the tables and the served content are there.
class CombinePartsTest : public GameTest {
 protected:
  CombinePartsTest() { LaunchAs("テスト"); }

  // Plays frames until the template is loaded, then hangs the actor under a new player's object.
  // Destroying the actor's parent therefore removes the whole player.
  Ref<Actor> Spawn(const Game::CharacterRecord& gang, ActorType role) {
    auto loading = ResourceManager::I()->GetOrLoadAsset<Template>(gang.BattleActorPrefabPath(), "prefab");
    PlayUntil([&] { return loading.IsDone(); });
    return Instantiate(loading.Result(), TestPlayer::Create(role)->object)->Get<Actor>();
  }
};

TEST_F(CombinePartsTest, AllGangsAreCombinedInTurnWhateverBecomesOfThoseBefore) {
  const Game::CharacterRecord& first = Game::CharacterRoster::Records().front();
  const Ref<Actor> broken = Spawn(first, ActorType::Local);
  const Ref<Actor> leaving = Spawn(first, ActorType::Local);
  std::vector<Ref<Actor>> actors;
  for (const Game::CharacterRecord& gang : Game::CharacterRoster::Records()) {
    // Alternates the roles, starting with Local, so both ways of combining are covered.
    actors.push_back(Spawn(gang, actors.size() % 2 ? ActorType::Client : ActorType::Local));
  }

  int failures = 0;
  broken->onCombinePartsFailure.Add(listener.Get(), [&] { ++failures; });
  // No parts exist for this variant, so this combine has to fail; the errors expected below name
  // it as gl99.
  broken->character.characterVariant = 99;
  broken->Setup(true);
  leaving->Setup(true);
  for (const Ref<Actor>& actor : actors) actor->Setup(true);
  // Destroyed after all the others are set up, so they are already waiting when it disappears.
  Destroy(leaving->object);
  // Waiting for the last actor is enough only because the combines run in turn; the loop below
  // then requires every one to be done.
  PlayUntil([&] { return actors.back()->isPartsCombined || actors.back()->isPartsCombineFailed; });

  EXPECT_EQ(failures, 1);
  EXPECT_THAT(TakeErrors(), testing::Each(testing::HasSubstr("gl99")));
  for (const Ref<Actor>& actor : actors) {
    SCOPED_TRACE(actor->Describe());
    ASSERT_TRUE(actor->isPartsCombined);
    EXPECT_TRUE(actor->MergedSkinnedMeshRenderer->mesh);
    EXPECT_EQ(actor->weaponObjects.size(), actor->weaponInfos.size());
  }

  // As for the result screen.
  const Ref<Actor> winner = actors.front();
  winner->DestroyCombinedMesh();
  const Task<> again = winner->CombineParts(Actor::CombineQuality::Full());
  PlayUntil([&] { return again.IsDone(); });
  EXPECT_TRUE(winner->isPartsCombined);
  // Combining again must not hang a second weapon on the bone.
  EXPECT_EQ(winner->GetBoneByName("weapon_0")->ChildCount(), 1u);
}

TEST_F(CombinePartsTest, TheGangsFirstPartsTakeThePlaceOfUnknownOnes) {
  const Game::CharacterRecord& gang = Game::CharacterRoster::Records().front();
  const Ref<Actor> actor = Spawn(gang, ActorType::Local);
  actor->character.partsIds = {2, 99, 0, 99, 99, 99, 99, 99};
  actor->Setup(true);
  PlayUntil([&] { return actor->isPartsCombined || actor->isPartsCombineFailed; });
  EXPECT_TRUE(actor->isPartsCombined);
  // The known 2 stays, and 99 as well as 0 turn into 1, except in the last place, which ends as 0.
  EXPECT_THAT(actor->character.partsIds, testing::ElementsAre(2, 1, 1, 1, 1, 1, 1, 0));
}

// A player may die or leave in any frame of its combine.
TEST_F(CombinePartsTest, AnInterruptedCombineEndsWholeOrLeavesNothing) {
  const Game::CharacterRecord& gang = Game::CharacterRoster::Records().front();
  bool hasEndedFirst = false;
  // Each pass interrupts one frame later than the one before, starting at none. It ends once the
  // first combine finishes by itself, or with the pass of 8 frames at the latest.
  for (int frames = 0; !hasEndedFirst; ++frames) {
    SCOPED_TRACE(frames);
    // A new quality each time, so that the decimated mesh is not in the cache.
    const Actor::CombineQuality quality{.meshQuality = 0.5f + 0.0001f * float(frames), .blendWeightCount = 2};
    const Ref<Actor> leaving = Spawn(gang, ActorType::Client);
    const Task<> abandoned = leaving->CombineParts(quality);
    RunFrames(frames);
    // Read before the player is destroyed, since afterwards the task would be done in any case.
    hasEndedFirst = abandoned.IsDone() || frames == 8;
    Destroy(leaving->object->Parent());
    PlayUntil([&] { return abandoned.IsDone(); });

    const Ref<Actor> dying = Spawn(gang, ActorType::Client);
    // Shifted by 0.1 so that this combine doesn't find the first one's mesh: in pass 3 the
    // qualities are 0.5003 and 0.6003.
    const Task<> combine = dying->CombineParts({.meshQuality = quality.meshQuality + 0.1f, .blendWeightCount = 2});
    RunFrames(frames);
    dying->DestroyCombinedMesh();
    PlayUntil([&] { return combine.IsDone(); });
    // Either outcome is allowed, but the flag and the mesh must agree.
    EXPECT_EQ(dying->isPartsCombined, bool(dying->MergedSkinnedMeshRenderer->mesh));
    dying->DestroyCombinedMesh();
    EXPECT_FALSE(dying->MergedSkinnedMeshRenderer->mesh);
    Destroy(dying->object->Parent());
  }
}

}  // namespace Qel
