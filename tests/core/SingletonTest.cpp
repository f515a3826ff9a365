/*
 * Exercises components of which only one may live at a time, and the broadcast of a call to
 * components through an interface. The singleton tests create, load and destroy Keepers and then
 * ask for the current one through IsValid() and I(). The broadcast test records what each Listener
 * heard, in order to see who was reached before a handler threw.
 */
#include "core/MainThreadDispatcher.h"
#include "core/Singleton.h"
#include "core/game/Broadcast.h"
#include "engine/scene/Scene.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;

class Keeper : public Singleton<Keeper> {};

// Asks for the Keeper while the scene is still being created.
struct EarlyAsker : Component {
  void OnCreate() override {
    wasValid = Keeper::IsValid();
    found = Keeper::I();
  }

  // Starts as true, so that a false in the test proves that OnCreate ran and asked.
  bool wasValid = true;
  Ref<Keeper> found;
};

const Registered<Keeper, EarlyAsker> registered;

using SingletonTest = EngineTest;

TEST_F(SingletonTest, TheFirstStaysAndASecondDestroysItsObject) {
  const Ref<Keeper> first = SceneObject::Create("First")->Add<Keeper>();
  const Ref<SceneObject> second = SceneObject::Create("Second");
  second->Add<Keeper>();
  // The losing object is gone after the frames have run, and a Ref to a destroyed object then
  // counts as false.
  RunFrames();
  EXPECT_FALSE(second);
  EXPECT_TRUE(Keeper::IsValid());
  EXPECT_EQ(Keeper::I(), first);
}

TEST_F(SingletonTest, IsFoundBeforeItsOwnCreationAndStays) {
  // The Asker stands before the Keeper, so its OnCreate runs while the Keeper isn't created yet.
  // IsValid() says no at that point, but I() already finds it.
  Scenes::I()->Load(*ParseTemplate(R"({"children": [
    {"name": "Asker", "components": {"EarlyAsker": {}}}, {"name": "Keeper", "components": {"Keeper": {}}}]})"));
  RunFrames();
  const Ref<EarlyAsker> asker = FindObjectOfType<EarlyAsker>();
  EXPECT_FALSE(asker->wasValid);
  EXPECT_TRUE(asker->found);
  EXPECT_EQ(asker->found, Keeper::I());
}

TEST_F(SingletonTest, OneThatIsDestroyedMakesRoomAtOnce) {
  // No frame runs between this and the checks: a Keeper marked for destruction must stop counting
  // immediately, or the next one would be taken for a surplus one.
  Destroy(SceneObject::Create("Old")->Add<Keeper>());
  EXPECT_FALSE(Keeper::IsValid());
  EXPECT_FALSE(Keeper::I());
  const Ref<Keeper> next = SceneObject::Create("New")->Add<Keeper>();
  RunFrames();
  EXPECT_TRUE(next && Keeper::IsValid());
}

TEST_F(SingletonTest, ACreatableOneIsMadeOnce) {
  const Ref<MainThreadDispatcher> made = MainThreadDispatcher::I();
  EXPECT_EQ(made->object->name, "MainThreadDispatcher");
  EXPECT_EQ(MainThreadDispatcher::I(), made);
}

struct IListener {
  virtual void Hear(int number) = 0;
};

struct Listener : Component, IListener {
  void Hear(int number) override {
    heard.push_back(number);
    if (number < 0) throw std::runtime_error("refused");
  }

  std::vector<int> heard;
};

using BroadcastTest = EngineTest;

TEST_F(BroadcastTest, ReachesActiveObjectsUntilAHandlerThrows) {
  const Ref<SceneObject> object = SceneObject::Create("Both");
  const Ref<Listener> first = object->Add<Listener>();
  const Ref<Listener> second = object->Add<Listener>();
  const Ref<Listener> asleep = SceneObject::Create("Asleep")->Add<Listener>();
  asleep->object->SetActive(false);

  Game::Event::Broadcast<IListener>(1, &IListener::Hear);
  EXPECT_THROW(Game::Event::Broadcast<IListener>(-1, &IListener::Hear), std::runtime_error);
  // Hear notes the number before it throws, so the first listener has the -1, while the exception
  // keeps it from the second.
  EXPECT_THAT(first->heard, ElementsAre(1, -1));
  EXPECT_THAT(second->heard, ElementsAre(1));
  EXPECT_THAT(asleep->heard, IsEmpty());
}

}  // namespace
}  // namespace Qel
