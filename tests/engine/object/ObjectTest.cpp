/*
 * Checks references, events and services of the engine's objects. A Ref reads as null once its
 * object is destroyed, Reach follows such references link by link, and an Event ties each listener
 * to an owner, whose end silences it. Crate serves as target, as owner of listeners and as link of
 * a chain.
 */
#include "engine/object/Event.h"
#include "engine/object/Service.h"
#include "engine/task/Awaiters.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using ObjectTest = EngineTest;

struct ITarget {
  virtual ~ITarget() = default;
  virtual int Health() const = 0;
};

// The interface comes first, so that the Object doesn't start where the Crate does.
struct Crate : ITarget, Object {
  int Health() const override { return health; }
  void Hit(int damage) { health -= damage; }

  int health = 7;
  Ref<Crate> next;
};

TEST_F(ObjectTest, ReferencesReadEmptyFromTheDestructionOn) {
  Own<Crate> crate = MakeOwn<Crate>();
  const Ref<Crate> direct = crate.Get();
  const Ref<ITarget> byInterface = static_cast<ITarget*>(crate.Get());
  EXPECT_EQ(byInterface, direct);
  EXPECT_EQ(byInterface.As<Crate>()->Health(), 7);

  crate.Reset();
  crate = MakeOwn<Crate>();  // takes the same slot
  // The new crate in the slot must not bring the old references back to life.
  EXPECT_TRUE(direct == nullptr);
  EXPECT_TRUE(direct != crate.Get());
  EXPECT_THAT([&] { byInterface->Health(); }, testing::ThrowsMessage<MissingObject>(testing::HasSubstr("ITarget")));
}

TEST_F(ObjectTest, ReachStopsAtTheFirstMissingLink) {
  const Own<Crate> first = MakeOwn<Crate>();
  const Own<Crate> second = MakeOwn<Crate>();
  first->next = second.Get();
  EXPECT_EQ(Reach(first, &Crate::next), second.Get());
  // The second crate has no next, so the walk ends there with null instead of following the third
  // link.
  EXPECT_EQ(Reach(first, &Crate::next, &Crate::next, &Crate::next), nullptr);
}

TEST_F(ObjectTest, ARaiseIsNotDisturbedByWhatItsListenersDo) {
  Event<int> event;
  std::string trace;
  Own<Crate> crate = MakeOwn<Crate>();
  event.Add(listener.Get(), [&] {
    trace += "a";
    event.Remove(listener.Get());
    event.Add(listener.Get(), [&](int value) { trace += std::to_string(value); });
    crate.Reset();
    throw std::runtime_error("broke");
  });
  event.Add(listener.Get(), [&] { trace += "b"; });
  event.Add(crate.Get(), [&] { trace += "never"; });
  event(1);
  event(2);
  // The first raise still calls b, although its owner's listeners were removed meanwhile, but
  // neither the listener just added nor the one whose crate is gone. The exception is logged and
  // doesn't stop the raise. The second raise finds only the new listener, which adds 2.
  EXPECT_EQ(trace, "ab2");
  EXPECT_EQ(event.ListenerCount(), 1u);
  EXPECT_THAT(TakeErrors(), testing::ElementsAre("listener of Object: broke"));
}

TEST_F(ObjectTest, ListenersMayBeMemberFunctionsAndMayWait) {
  Event<int> event;
  const Own<Crate> crate = MakeOwn<Crate>();
  const ListenerId direct = event.Add(crate.Get(), &Crate::Hit);
  event.Add(crate.Get(), [](Crate& self, int damage) -> Task<> {
    co_await NextFrame();
    self.Hit(2 * damage);
  });
  event(1);
  event.Remove(direct);
  event(1);
  // Only the direct listener has acted, 7 - 1 = 6. The two waiting calls take 2 each after the
  // next frame, which leaves 2.
  EXPECT_EQ(crate->health, 6);
  RunFrames();
  EXPECT_EQ(crate->health, 2);
}

struct Counter : Service<Counter> {
  int count = 0;
};

TEST_F(ObjectTest, AServiceStartsAfreshWithTheEngine) {
  ++Counter::I()->count;
  EXPECT_EQ(Counter::I()->count, 1);
  Restart();
  EXPECT_FALSE(Counter::IfCreated());
  EXPECT_EQ(Counter::I()->count, 0);
}

}  // namespace
}  // namespace Qel
