/*
 * Checks how components live in a scene: the order of callbacks, destruction, searches, switching,
 * routines, scene loads and poses. Small components write letters into the shared string trace,
 * and Step runs a frame and hands over what has gathered since the last call, so callbacks fired
 * directly by a creation or a switch count with the frame that follows. Destroy takes effect in
 * the course of the next frame, DestroyNow before it returns, and several tests turn on that
 * difference.
 */
#include "engine/assets/BuiltinAssets.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Search.h"
#include "engine/task/Awaiters.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;

std::string trace;

class ComponentTest : public EngineTest {
 protected:
  ComponentTest() { trace.clear(); }

  // One frame with exactly one fixed step; gives what happened since the last call.
  std::string Step() {
    RunFrames(1, Time::FixedDelta());
    return std::exchange(trace, {});
  }
  template <class T>
  static Ref<T> Make(std::string name = "Object", Ref<SceneObject> parent = nullptr) {
    return SceneObject::Create(std::move(name), parent)->Add<T>();
  }
};

// F is the fixed step and f the frame step. The hooks run after their letter is written, so one
// that throws or destroys still leaves its trace.
struct Tracer : Component {
  void OnCreate() override { trace += "c"; }
  void OnEnable() override { trace += "e"; }
  void OnStart() override { trace += "s"; }
  void FixedStep() override { trace += "F"; }
  void FrameStep() override {
    trace += "f";
    if (inStep) inStep();
  }
  void OnDisable() override { trace += "d"; }
  void OnDestroy() override {
    trace += "x";
    if (inOnDestroy) inOnDestroy();
  }

  std::function<void()> inStep;
  std::function<void()> inOnDestroy;

 private:
  void LateStep() override { trace += "l"; }
};

TEST_F(ComponentTest, StepsComeInOrderAndOnlyWhileActiveAndEnabled) {
  const Ref<SceneObject> parent = SceneObject::Create("Parent");
  parent->SetActive(false);
  const Ref<Tracer> tracer = Make<Tracer>("Child", parent);
  // Under an inactive parent even OnCreate waits; c and e come with the activation, s with the
  // next step.
  EXPECT_EQ(Step(), "");
  parent->SetActive(true);
  EXPECT_EQ(Step(), "cesFfl");
  tracer->SetEnabled(false);
  parent->SetActive(false);
  parent->SetActive(true);
  EXPECT_EQ(Step(), "d");
  tracer->SetEnabled(true);
  Destroy(parent);
  EXPECT_TRUE(tracer);
  // Destroy leaves the object one more frame: F, f and l still run before d and x. Enabling again
  // brings neither a second c nor a second s.
  EXPECT_EQ(Step(), "eFfldx");
  EXPECT_FALSE(tracer);
}

TEST_F(ComponentTest, AFailingStepIsLoggedWithItsPathAndCostsNobodyElse) {
  Make<Tracer>("Bad", SceneObject::Create("Root"))->inStep = [] { throw std::runtime_error("broke"); };
  Make<Tracer>("Good");
  // Bad writes its f before it throws, and its late step still runs, so both objects show the full
  // set.
  EXPECT_EQ(Step(), "cecessFFffll");
  EXPECT_THAT(TakeErrors(), ElementsAre("Root/Bad:Tracer: broke"));
}

struct Early : Component {
  static constexpr int StepOrder = -1;
  void FrameStep() override { trace += "<"; }
};

TEST_F(ComponentTest, AClassCanSayItsPlace) {
  Make<Tracer>();
  Make<Early>();
  EXPECT_EQ(Step(), "cesF<fl");
}

TEST_F(ComponentTest, StepsAndDestroyCallbacksMayDestroyAnything) {
  const Ref<Tracer> first = Make<Tracer>("First");
  const Ref<Tracer> child = Make<Tracer>("Child", first->object);
  const Ref<Tracer> sibling = Make<Tracer>("Sibling", first->object);
  first->inStep = [&] { DestroyNow(child->object); };
  child->inOnDestroy = [&] { DestroyNow(first->object); };  // the parent of what is being destroyed
  sibling->inOnDestroy = [&] { EXPECT_TRUE(first && sibling->object->Parent()); };
  // After the creations, sss and FFF, first writes f and destroys child (dx). The callback of
  // child then destroys first with the rest of its tree: both remaining objects are disabled (dd)
  // before either is destroyed (xx). Child and sibling get no f, and no l follows.
  EXPECT_EQ(Step(), "cececesssFFFfdxddxx");
  EXPECT_FALSE(first || child || sibling);
}

struct ITarget {
  virtual ~ITarget() = default;
  virtual void Hit() = 0;
};

struct Drone : ITarget, Component {
  void Hit() override {
    trace += object->name;
    if (onHit) onHit();
  }
  std::function<void()> onHit;
};

TEST_F(ComponentTest, SearchesSkipTheInactiveAndTheDoomed) {
  const Ref<SceneObject> root = SceneObject::Create("Root");
  const Ref<Drone> doomed = Make<Drone>("Doomed", root);
  const Ref<Drone> hidden = Make<Drone>("Hidden", root);
  const Ref<Drone> disabled = Make<Drone>("Disabled", root);
  Destroy(doomed->object);
  hidden->object->SetActive(false);
  disabled->SetEnabled(false);

  // Being disabled does not hide a component, but an inactive object or a pending Destroy does.
  // Inactive::Include brings back the hidden one, not the doomed one.
  EXPECT_THAT(FindObjectsOfType<ITarget>(), ElementsAre(disabled));
  EXPECT_EQ(root->GetInChildren<ITarget>(), disabled);
  EXPECT_THAT(root->GetAllInChildren<Drone>(Inactive::Include), ElementsAre(hidden, disabled));
  EXPECT_EQ(root->ChildCount(), 2u);
  EXPECT_FALSE(root->FindChild("Doomed"));
  const Ref<SceneObject> below = SceneObject::Create("Below", hidden->object);
  EXPECT_FALSE(below->GetInParents<ITarget>());
  EXPECT_EQ(below->GetInParents<ITarget>(Inactive::Include), hidden);
}

struct Relay : Component {
  void OnEnable() override { Pass(true); }
  void OnDisable() override { Pass(false); }
  void Pass(bool on) {
    ++switches;
    if (next) next->SetActive(on);
  }

  Ref<SceneObject> next;
  int switches = 0;
};

TEST_F(ComponentTest, ASwitchMaySwitchOtherTrees) {
  const Ref<SceneObject> first = SceneObject::Create("First");
  const Ref<SceneObject> second = SceneObject::Create("Second");
  for (const Ref<SceneObject>& object : {first, first, second, second}) object->Add<Relay>();
  first->Get<Relay>()->next = second;
  const std::vector<Ref<Relay>> relays = FindObjectsOfType<Relay>();
  first->SetActive(false);
  first->SetActive(true);
  // One switch comes from Add, one from off and one from on. The first Relay switches the second
  // tree in the middle of its own tree's switch; a relay skipped or reached twice would not stand
  // at 3.
  for (const Ref<Relay>& relay : relays) EXPECT_EQ(relay->switches, 3);
}

TEST_F(ComponentTest, AChildTakenOutOfADoomedTreeLives) {
  const Ref<SceneObject> root = SceneObject::Create("Root");
  const Ref<Drone> drone = Make<Drone>("Drone", root);
  Destroy(root);
  EXPECT_FALSE(FindObjectOfType<Drone>());
  // The destruction is still pending, so moving the drone out before the frame runs saves it.
  drone->object->SetParent(nullptr);
  RunFrames();
  EXPECT_EQ(FindObjectOfType<Drone>(), drone);
}

TEST_F(ComponentTest, APassBearsDestructionAndLeavesNewcomersForTheNext) {
  const Ref<Drone> a = Make<Drone>("a");
  const Ref<Drone> b = Make<Drone>("b");
  Make<Drone>("c");
  a->onHit = [&] {
    DestroyNow(b->object);
    DestroyNow(a->object);
    Make<Drone>("n");
  };
  ForEachEnabled<ITarget>(&ITarget::Hit);
  ForEachEnabled<ITarget>(&ITarget::Hit);
  // In the first pass a is hit, destroys b and itself and makes n, then c follows; n has to wait
  // for the second pass, which hits c and n.
  EXPECT_EQ(Step(), "accn");

  Make<Drone>("late");
  // With Joining::NextFrame a drone made since the last frame sits out, so late is hit after the
  // next Step.
  ForEachEnabled<Drone>(&Drone::Hit, Joining::NextFrame);
  EXPECT_EQ(Step(), "cn");
  ForEachEnabled<Drone>(&Drone::Hit, Joining::NextFrame);
  EXPECT_EQ(Step(), "cnlate");
}

struct Fader : Component {
  Routine Nested() {
    trace += "(";
    co_yield Yield::Frame();
    trace += ")";
  }
  Routine Fade() {
    trace += "a";
    co_yield Yield::Seconds{2 * Time::FixedDelta()};
    co_yield Nested();
    co_yield []() -> Task<> { co_await NextFrame(2); }();
    trace += "z";
  }
  Routine Tick() {
    const Finally stopped([] { trace += "~"; });
    for (;;) {
      trace += ".";
      co_yield Yield::Frame();
    }
  }
};

TEST_F(ComponentTest, ARoutineWaitsForSecondsRoutinesAndTasks) {
  const Ref<Fader> fader = Make<Fader>();
  const Task<> fading = fader->Run(fader->Fade());
  // Run carries the routine to its first wait at once, which gives a. The two fixed steps are over
  // in the second frame, which opens Nested; that ends in the third, where the task begins to wait
  // for two frames. So the fourth is empty and the fifth finishes the routine.
  for (const char* expected : {"a", "(", ")", "", "z"}) EXPECT_EQ(Step(), expected);
  EXPECT_TRUE(fading.IsDone() && !fading.HasFailed());
}

TEST_F(ComponentTest, ARoutineStopsOrPausesWithItsObject) {
  const Ref<Fader> fader = Make<Fader>();
  fader->Run(fader->Tick()).Cancel();
  EXPECT_EQ(Step(), ".~");

  const Task<> stopping = fader->Run(fader->Tick());
  fader->object->SetActive(false);
  fader->object->SetActive(true);
  EXPECT_EQ(Step(), ".~");
  EXPECT_THROW(stopping.Result(), Cancelled);

  fader->Run(fader->Tick(), WhileInactive::Pause).Ignore();
  fader->object->SetActive(false);
  // The dot was written by Run itself; while paused, the routine adds none. Once the object is
  // active again, the pending Destroy leaves it one more turn before the ~.
  EXPECT_EQ(Step(), ".");
  fader->object->SetActive(true);
  Destroy(fader);
  EXPECT_EQ(Step(), ".~");
}

TEST_F(ComponentTest, ASingleLoadLeavesOnlyTheSurvivors) {
  AddAsset("Stage.scene", R"({"children": [{"name": "Floor"}, {"name": "Wall"}]})");
  const auto stage = Await(BuiltinAssets::I()->Load<Template>("Stage.scene"));
  const Ref<SceneObject> manager = SceneObject::Create("Manager");
  Scenes::I()->KeepAcrossLoads(*manager);
  const Ref<Scene> first = Scenes::I()->Load(*stage);
  const Ref<SceneObject> made = SceneObject::Create("Made");
  const Ref<Scene> second = Scenes::I()->Load(*stage, SceneMode::Additive);
  // Floor, Wall and Made: an object created by hand joins the loaded scene and later goes with it.
  EXPECT_EQ(first->Roots().size(), 3u);
  EXPECT_EQ(second->Roots().front()->Path(), "Floor");

  Scenes::I()->unloaded.Add(listener.Get(), [](Scene& scene) { trace += scene.name; });
  Scenes::I()->CreateEmpty("Empty", SceneMode::Single);
  EXPECT_EQ(trace, "StageStage");
  EXPECT_TRUE(manager);
  EXPECT_FALSE(first || second || made);
}

struct Watcher : Component {
  void OnMoved() override { trace += "m"; }
  void OnHierarchyChanged() override { trace += "h"; }
  void OnChildrenChanged() override { trace += "c"; }
};

TEST_F(ComponentTest, PosesFollowTheirParentsAndTellOfIt) {
  const Ref<SceneObject> parent = SceneObject::Create("Parent");
  parent->SetPose({10, 0, 0}, FromEuler({0, 90, 0}));
  parent->SetLocalScale(Vec3(2));
  parent->SetSide(Side::Server);
  const Ref<SceneObject> child = Make<Watcher>()->object;
  child->SetPosition({0, 0, 1});

  child->SetParent(parent, Keep::LocalPose);
  // The local (0, 0, 1) is doubled by the scale, turned 90 degrees about y to (2, 0, 0) and moved
  // by 10.
  EXPECT_TRUE(Approximately(child->Position(), {12, 0, 0}));
  EXPECT_TRUE(Approximately(child->Forward(), Axis::Right));
  EXPECT_EQ(child->WorldSide(), Side::Server);
  EXPECT_EQ(Step(), "mh");

  parent->SetLocalPosition({10, 5, 0});
  parent->SetLocalPosition({10, 6, 0});
  SceneObject::Create("Grandchild", child);
  // Two moves of the parent within one frame reach the child as a single m.
  EXPECT_EQ(Step(), "mc");

  child->SetParent(nullptr);
  // By default the world pose is kept, so the parent's share is now in the local values: 10 + 2,
  // the height 6 and the scale 2.
  EXPECT_TRUE(Approximately(child->LocalPosition(), {12, 6, 0}));
  EXPECT_TRUE(Approximately(child->LocalScale(), Vec3(2)));
  EXPECT_THROW(child->SetParent(child->Child(0)), std::logic_error);
}

}  // namespace
}  // namespace Qel
