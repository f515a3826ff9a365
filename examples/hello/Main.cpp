// The smallest complete program on the engine: a scene, two components and a task. A runner collects a coin.
//   scripts/example hello

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"

namespace Qel {

// Runs to its goal and takes it. A component takes part in the steps that it overrides.
class Runner : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("goal", goal);
    f("speed", speed);
  }

  void FrameStep() override {
    if (!goal) return;  // a Ref reads as empty once its target is destroyed
    object->SetPosition(MoveTowards(object->Position(), goal->Position(), speed * Time::Delta()));
    if (object->Position() == goal->Position()) Destroy(goal);
  }

 private:
  Ref<SceneObject> goal;
  float speed = 1;
};

// Tells how the race goes. What takes time is a task, and reads from top to bottom.
class Reporter : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("runner", runner);
    f("coin", coin);
  }

 private:
  void OnStart() override { Report().EndWith(this).Ignore(); }

  Task<> Report() {
    while (coin) {
      Log::Info("{:.1f} m to go", glm::distance(runner->Position(), coin->Position()));
      co_await NextTime(0.5f);
    }
    Log::Info("{} has the coin", runner->name);
    Application::I()->Quit();
  }

  Ref<SceneObject> runner;
  Ref<SceneObject> coin;
};

const Registered<Runner, Reporter> registered;

// Scenes are text, and usually stand in files under content/.
constexpr std::string_view Race = R"({
  "children": [
    {"name": "Coin", "position": [0, 0, 8]},
    {"name": "Joe", "components": {"Runner": {"goal": "Coin", "speed": 4}}},
    {"name": "Press", "components": {"Reporter": {"runner": "Joe", "coin": "Coin"}}}
  ]
})";

}  // namespace Qel

int main(int argc, char** argv) {
  using namespace Qel;
  return Application::Main(argc, argv, "hello",
                           [] { Scenes::I()->Load(*Template::FromJson(Json::Parse(Race), "Race.scene", {})); });
}
