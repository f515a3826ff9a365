/*
 * Measures what it costs, in time and in heap memory, to load templates from bundles that are
 * already in the client's cache. A client writes a generated content tree to a temporary folder,
 * packs it, points Assets at the result through a file URL and downloads everything ahead. The
 * benchmarks then load through its resource manager, running frames until each task is done, and
 * release the cached assets before the next round.
 */
#include <thread>

#include <malloc.h>
#include <unistd.h>

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "benchmarks/support/Allocations.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/net/Url.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "tools/pack/Packer.h"

namespace Qel {

struct Lamp : Component {
  // These names are also the keys that TemplateOf100Objects writes, so a renamed field has to
  // change in both places.
  void Fields(FieldVisitor& f) override {
    f("color", color);
    f("range", range);
    f("target", target);
  }

  Color color;
  float range = 1;
  Ref<SceneObject> target;
};

namespace {

using namespace std::chrono_literals;

const Registered<Lamp> registered;

constexpr int FolderCount = 20;
constexpr int TemplatesInAFolder = 10;

// The root counts as the first object, so the loop adds 99 children. Each one names Lamp1 as its
// target, which gives every load references to resolve.
std::string TemplateOf100Objects() {
  std::string text = R"({"children": [)";
  for (int i = 1; i < 100; ++i) {
    text += fmt::format(R"({{"name": "Lamp{0}", "position": [{0}, 1, 2], "rotation": [0, 90, 0],
      "components": {{"Lamp": {{"color": "#ffcc00", "range": 4.5, "target": "Lamp1"}}}}}},)",
                        i);
  }
  return text + "]}";
}

// A client whose cache holds all of a tree of templates.
class Client {
 public:
  Client() {
    Log::SetThreshold(Log::Level::Warning);
    Folders::UseRoot(folder);
    const PackOptions packing{.content = folder / "content", .output = folder / "packed"};
    ReplaceFile(packing.content / "served/groups.json", AsBytes(R"({"default": {}, "stage": {}})"));
    for (int i = 0; i < FolderCount * TemplatesInAFolder; ++i) {
      // Template 25 becomes Set5/Lamps25: the remainder deals the 200 templates out evenly, ten to
      // a folder.
      paths.push_back(fmt::format("Set{}/Lamps{}", i % FolderCount, i));
      ReplaceFile(packing.content / "served/default" / (paths.back() + ".prefab"), AsBytes(TemplateOf100Objects()));
    }
    Pack(packing);
    Assets::UseServer(Url::OfFile(packing.output).Text(), packing.catalogKey);
    Await(Assets::PredownloadAssets());
  }
  ~Client() {
    Frame::Shutdown();
    std::filesystem::remove_all(folder);
  }

  // Frames follow each other closely, so that their pace doesn't hide the work.
  template <class T>
  T Await(const Task<T>& task) {
    while (!task.IsDone()) {
      std::this_thread::sleep_for(200us);
      Frame::Run(0);
    }
    return task.Result();
  }
  AssetRef<Template> Load(const std::string& path) { return Await(manager->LoadAsset<Template>(path, "prefab", true)); }
  void ReleaseAll() {
    manager->ReleaseCachedAssets();
    Frame::Run(0);
  }

  std::vector<std::string> paths;

 private:
  // The process id keeps simultaneous runs apart. Both members are initialized before the
  // constructor's body, which already needs the folder.
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("qel-bench-{}", getpid());
  const Ref<ResourceManager> manager = SceneObject::Create("Manager")->Add<ResourceManager>();
};

// "Time" is from the request to the instance; "CPU" is the main thread's share, its idle frames included.
void InstanceOfATemplateInACachedBundle(benchmark::State& state) {
  Client client;
  for (auto _ : state) {
    // The loaded reference is a temporary that ends with this statement. The instance and the
    // cached assets go while the timer is paused, so the next iteration has to load again.
    const Ref<SceneObject> instance = Instantiate(client.Load(client.paths.front()));
    state.PauseTiming();
    Destroy(instance);
    client.ReleaseAll();
    state.ResumeTiming();
  }
}
BENCHMARK(InstanceOfATemplateInACachedBundle)->Iterations(500)->Unit(benchmark::kMillisecond);

// Large blocks are mapped separately and are missing from uordblks, so hblkhd is added to it.
double HeapKilobytes() {
  const auto heap = mallinfo2();
  return static_cast<double>(heap.uordblks + heap.hblkhd) / 1024;
}

// The first round leaves the engine's own tables larger; the second must leave nothing.
void MemoryAfterLoadingAndReleasingEverything(benchmark::State& state) {
  Client client;
  int round = 0;
  for (auto _ : state) {
    const double before = HeapKilobytes();
    for (const std::string& path : client.paths) client.Load(path);
    // The second round overwrites this counter, while keptKB1 and keptKB2 stay apart.
    state.counters["loadedKB"] = HeapKilobytes() - before;
    client.ReleaseAll();
    state.counters[fmt::format("keptKB{}", ++round)] = HeapKilobytes() - before;
  }
}
BENCHMARK(MemoryAfterLoadingAndReleasingEverything)->Iterations(2)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
