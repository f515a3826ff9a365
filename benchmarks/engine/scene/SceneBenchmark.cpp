/*
 * Measures what the scene costs apart from any drawing: stepping components, finding one by type,
 * and making, copying and switching templates. MakeUnits supplies the crowds of components, and a
 * plain loop over the same crowd is the floor for the frame that steps them. TemplateOf100Objects
 * supplies the JSON for the remaining benchmarks.
 */
#include <array>

#include "benchmarks/support/Allocations.h"
#include "engine/base/Random.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/scene/Search.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

constexpr double FrameSeconds = 1.0 / 60;

// Each kind is a class with its own virtual FrameStep. The differing increments keep the bodies
// from being identical, so they cannot be folded into one function.
template <int kind>
struct Unit : Component {
  void FrameStep() override { count += kind + 1; }
  int count = 0;
};

// Each on an object of its own, their classes mixed by chance.
template <int... kind>
std::vector<Component*> MakeUnits(int count, std::integer_sequence<int, kind...>) {
  Frame::Shutdown();
  const std::array classes{&ClassOf<Unit<kind>>()...};
  // A fixed seed, so that the order of classes is the same in every run.
  Random random(1);
  std::vector<Component*> units;
  for (int i = 0; i < count; ++i) {
    units.push_back(&SceneObject::Create("Unit")->Add(*classes[random.Range(0, int{classes.size()})]));
  }
  // Gets the units' first frame over before anything is measured.
  Frame::Run(FrameSeconds);
  return units;
}

template <int classCount>
void PlainLoopOf10000VirtualCalls(benchmark::State& state) {
  // With one class the virtual call has the same target each time; with forty the target changes
  // by chance, which the branch predictor handles badly.
  const std::vector<Component*> units = MakeUnits(10'000, std::make_integer_sequence<int, classCount>());
  for (auto _ : state) {
    for (Component* unit : units) unit->FrameStep();
  }
}
BENCHMARK(PlainLoopOf10000VirtualCalls<1>);
BENCHMARK(PlainLoopOf10000VirtualCalls<40>);

template <int classCount>
void FrameOver10000Components(benchmark::State& state) {
  MakeUnits(10'000, std::make_integer_sequence<int, classCount>());
  const AllocationCounter allocations(state);
  for (auto _ : state) Frame::Run(FrameSeconds);
}
BENCHMARK(FrameOver10000Components<1>);
BENCHMARK(FrameOver10000Components<40>);

struct IRare {
  virtual ~IRare() = default;
};
struct Rare : Component, IRare {};

template <class T>
void FindObjectOfTypeAmong100000(benchmark::State& state) {
  // The only Rare sits on the last object made. It is looked for once by its class and once by
  // IRare, an interface that is no Component itself.
  MakeUnits(100'000, std::make_integer_sequence<int, 40>()).back()->object->Add<Rare>();
  for (auto _ : state) benchmark::DoNotOptimize(FindObjectOfType<T>());
}
BENCHMARK(FindObjectOfTypeAmong100000<Rare>);
BENCHMARK(FindObjectOfTypeAmong100000<IRare>);

struct Label : Component {
  void Fields(FieldVisitor& f) override {
    f("text", text);
    f("color", color);
  }
  std::string text;
  Color color;
};

// Both fields are references, so making or copying a template has links to resolve as well as
// values to fill. In the JSON below both name the panel's own object.
struct Panel : Component {
  void Fields(FieldVisitor& f) override {
    f("label", label);
    f("self", self);
  }
  Ref<Label> label;
  Ref<SceneObject> self;
};

// Makes both classes known at program start, as the JSON refers to them by name.
const Registered<Label, Panel> registered;

// The 99 children and the root make a hundred objects. Doubled braces are fmt's way to write
// single ones. Each child ends in a comma, the last one too, so the parser has to accept a
// trailing comma.
Json TemplateOf100Objects() {
  std::string children;
  for (int i = 0; i < 99; ++i) {
    children += fmt::format(R"({{"name": "{0}", "position": [1, 2, 3], "components": {{
      "Label": {{"text": "label", "color": "#ff8800"}}, "Panel": {{"label": "{0}", "self": "{0}"}}}}}},)",
                            i);
  }
  return Json::Parse(R"({"children": [)" + children + "]}");
}

void MakeAndDropTemplateOf100Objects(benchmark::State& state) {
  const Json json = TemplateOf100Objects();
  for (auto _ : state) {
    // The returned reference is dropped at once, and freeing what was retired in each pass keeps
    // it from piling up over the run.
    Template::FromJson(json, "Benchmark", {});
    Lifetime::FreeRetired();
  }
}
BENCHMARK(MakeAndDropTemplateOf100Objects);

void CopyAndDestroyTemplateOf100Objects(benchmark::State& state) {
  Frame::Shutdown();
  const AssetRef<Template> original = Template::FromJson(TemplateOf100Objects(), "Benchmark", {});
  for (auto _ : state) {
    // The time includes a whole frame on top of the copy and its destruction.
    Destroy(Instantiate(original));
    Frame::Run(FrameSeconds);
  }
}
BENCHMARK(CopyAndDestroyTemplateOf100Objects);

// What a pool does with its instances, and a screen with its parts, in every frame.
void SwitchOffAndOn100Objects(benchmark::State& state) {
  Frame::Shutdown();
  const Ref<SceneObject> root = Instantiate(Template::FromJson(TemplateOf100Objects(), "Benchmark", {}));
  const auto step = [&] {
    root->SetActive(false);
    root->SetActive(true);
    Frame::Run(FrameSeconds);
  };
  // One untimed round, so that the first switch does not count towards the allocations.
  step();
  const AllocationCounter allocations(state);
  for (auto _ : state) step();
}
BENCHMARK(SwitchOffAndOn100Objects);

}  // namespace
}  // namespace Qel
