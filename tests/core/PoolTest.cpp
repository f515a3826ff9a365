/*
 * Checks the things that are lent out or cleaned up later: pooled lists, pooled scene objects, and
 * disposers bound to a helper or an object. The rule throughout is that nothing has two users at
 * once, nothing comes back dead, and one failing disposer doesn't hold up the others.
 */
#include "core/DisposableHelper.h"
#include "core/pools/InstancePool.h"
#include "core/pools/Rentable.h"
#include "engine/scene/Scene.h"
#include "engine/task/Awaiters.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;

TEST(RentableTest, AListComesBackEmptyWithItsMemoryUntilAllIsCleared) {
  auto list = ListPool<int>::Rent();
  list->resize(100);
  list.reset();
  // The second reset must not return the list again, or two later renters would share it.
  list.reset();

  auto again = ListPool<int>::Rent();
  EXPECT_TRUE(again->empty());
  EXPECT_GE(again->capacity(), 100);
  // The first list is still out, so this one has to be new and without memory. It returns to the
  // pool at the end of the statement.
  EXPECT_EQ(ListPool<int>::Rent()->capacity(), 0) << "one list has two users";

  again.reset();
  StaticReferenceUtility::ClearAll();
  EXPECT_EQ(ListPool<int>::Rent()->capacity(), 0);
}

class InstancePoolTest : public EngineTest {
 protected:
  Ref<SceneObject> Take(Ref<SceneObject> parent = nullptr) { return pool->Take(shot->Root(), parent); }
  static void Restore(Ref<SceneObject> instance) { instance->Get<PooledObject>()->RestoreToPool(); }

  // Instances go back to the pool by themselves after 2 seconds unless a test switches that off.
  const AssetRef<Template> shot = ParseTemplate(R"({"components": {"PooledObject": {"duration": 2}}})");
  Own<InstancePool> pool = MakeOwn<InstancePool>();
};

TEST_F(InstancePoolTest, AnInstanceComesBackAfterItsDurationEachTime) {
  const Ref<SceneObject> instance = Take();
  for (int use = 0; use < 2; ++use) {
    // Eight frames of 0.25 make exactly 2 seconds, at which the instance is still active. The next
    // frame returns it. The second round shows that the timer starts from zero with each use.
    RunFrames(4, 0.25);
    RunFrames(4, 0.25);
    EXPECT_TRUE(instance->IsActive());
    RunFrames();
    EXPECT_FALSE(instance->IsActive());
    EXPECT_EQ(Take(), instance);
  }
  instance->Get<PooledObject>()->autoRestore = false;
  RunFor(3);
  EXPECT_TRUE(instance->IsActive());
}

TEST_F(InstancePoolTest, ASpareIsPlacedLikeANewOne) {
  const Ref<SceneObject> parent = SceneObject::Create("Parent");
  parent->SetPosition({10, 0, 0});
  parent->SetLocalScale({2, 2, 2});
  // Under a parent at 10 with scale 2, the local place 1 is 10 + 2 * 1 = 12 in the world, while
  // the world place stays 1.
  for (const auto& [space, expected] : {std::pair(InstancePool::Space::Local, 12), {InstancePool::Space::World, 1}}) {
    pool = MakeOwn<InstancePool>();
    // The first use creates the instance and the later ones get the spare, so both ways of placing
    // are compared.
    for (int use = 0; use < 3; ++use) {
      const Ref<SceneObject> instance = pool->Take(shot->Root(), {1, 0, 0}, {}, parent, space);
      EXPECT_EQ(instance->Position(), Vec3(expected, 0, 0));
      EXPECT_EQ(instance->LocalScale(), Vec3(1, 1, 1));
      Restore(instance);
      EXPECT_FALSE(instance->Parent());
    }
  }
}

TEST_F(InstancePoolTest, NeverHandsOutOneInstanceTwiceOrADeadOne) {
  const Ref<SceneObject> instance = Take();
  Restore(instance);
  // Were the second return not ignored, the two calls of Take below would hand out the same
  // instance.
  Restore(instance);
  EXPECT_EQ(Take(), instance);
  const Ref<SceneObject> other = Take();
  EXPECT_NE(other, instance);

  Restore(instance);
  // No frame runs before the next Take, so the pool must pass over a spare that is only marked for
  // destruction.
  Destroy(instance);
  EXPECT_NE(Take(), instance);

  Restore(other);
  // Opening a scene in Single mode takes the old one's objects along, and the pool must still give
  // out a live one.
  Scenes::I()->CreateEmpty("Next", SceneMode::Single);
  EXPECT_TRUE(Take());
}

TEST_F(InstancePoolTest, InstancesDoNotOutliveTheirUse) {
  const Ref<SceneObject> flying = Take();
  const Ref<SceneObject> spare = Take();
  Restore(spare);
  // Spares go with the pool. An instance in use stays until its own 2 seconds are over: it is
  // there after 1 second and gone after 2.5.
  pool.Reset();
  RunFor(1);
  EXPECT_TRUE(flying);
  EXPECT_FALSE(spare);
  RunFor(1.5);
  EXPECT_FALSE(flying);
}

using DisposableTest = EngineTest;

TEST_F(DisposableTest, EachIsDisposedOnceThoughOneThrows) {
  std::string trace;
  const Task<> load = []() -> Task<> { co_await NextTime(1); }();
  DisposableHelper helper;
  helper += [&] { trace += 'a'; };
  helper += [] { throw std::runtime_error("stuck"); };
  helper += [&] { trace += 'b'; };
  helper += load;
  // The exception comes out only after the remaining disposers have run, as the trace holds both
  // letters. A second Dispose finds nothing left to do.
  EXPECT_THROW(helper.Dispose(), std::runtime_error);
  helper.Dispose();
  EXPECT_EQ(trace, "ab");
  // No time has passed, so the task can't have finished its wait of one second: Dispose has ended
  // it.
  EXPECT_TRUE(load.IsDone());
}

TEST_F(DisposableTest, WhatIsTiedToAnObjectGoesWithItEvenIfItNeverWoke) {
  std::string trace;
  const Ref<SceneObject> object = SceneObject::Create("Row");
  // An object that never becomes active never wakes, so the disposers can't depend on its having
  // woken.
  object->SetActive(false);
  DisposeLazyWith([&] { trace += 'a'; }, *object);
  DisposeLazyWith([] { throw std::runtime_error("stuck"); }, *object);
  DisposeLazyWith([&] { trace += 'b'; }, *object);
  Destroy(object);
  EXPECT_EQ(trace, "");
  RunFrames();
  EXPECT_EQ(trace, "ab");
  // Here the exception goes to the log and not to a caller. Taking it out also keeps the fixture
  // from failing on it.
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("stuck")));
}

}  // namespace
}  // namespace Qel
