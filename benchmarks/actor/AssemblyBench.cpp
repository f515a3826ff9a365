#include "assets/ResourceManager.h"
#include "benchmarks/support/FrameTimes.h"
#include "tests/actor/TestPlayer.h"
#include "tests/game/GameTest.h"

namespace Qel {
namespace {

constexpr int PlayerCount = 36;
constexpr size_t NearbyFrames = 6;  // more than one combine takes

// The game at the lobby's door, with the actors of a full match waiting to be combined.
class Crowd : public GameTest {
 public:
  Crowd() {
    Launch();
    RegisterAs("Tester");
    AwaitDoor();
    const auto& gangs = Game::CharacterRoster::Records();
    for (int number = 0; number < PlayerCount; ++number) {
      const Game::CharacterRecord& gang = gangs[number % gangs.size()];
      const auto pack = ResourceManager::I()->LoadGangResourcesForBattle({.characterId = gang.characterId}, false);
      const auto model = ResourceManager::I()->GetOrLoadAsset<Template>(gang.BattleActorPrefabPath(), "prefab");
      PlayUntil([&] { return pack.IsDone() && model.IsDone(); });
      actors.push_back(Instantiate(model.Result(), TestPlayer::Create(ActorType::Client)->object)->Get<Actor>());
    }
    RunFrames(10);
  }

  // Returns the main thread's milliseconds for each frame. No two actors share a decimated mesh.
  std::vector<double> CombineAll() {
    for (float quality = 0.5f; const Ref<Actor>& actor : actors) {
      actor->CombineParts({.meshQuality = quality += 0.001f, .blendWeightCount = 2}).Ignore();
    }
    std::vector<double> frames;
    while (!actors.back()->isPartsCombined && !actors.back()->isPartsCombineFailed) {
      const double start = ThreadMilliseconds();
      RunFrames();
      frames.push_back(ThreadMilliseconds() - start);
    }
    return frames;
  }

 private:
  void TestBody() override {}

  std::vector<Ref<Actor>> actors;
};

// The whole of Actor::CombineParts: loading, combining, decimating, rebinding and mounting the weapons. What a frame
// pays for it is its time less that of the cheapest frame nearby, which only animates the actors.
void Assemble36Actors(benchmark::State& state) {
  for (auto _ : state) {
    const std::vector<double> frames = Crowd().CombineAll();
    std::vector<double> paid;
    for (size_t i = 0; i < frames.size(); ++i) {
      const auto first = frames.begin() + static_cast<ptrdiff_t>(i - std::min(i, NearbyFrames));
      const auto last = frames.begin() + static_cast<ptrdiff_t>(std::min(i + NearbyFrames, frames.size()));
      paid.push_back(frames[i] - *std::min_element(first, last));
    }
    std::ranges::sort(paid);
    state.counters["frames"] = static_cast<double>(frames.size());
    state.counters["longestFrameMs"] = std::ranges::max(frames);
    state.counters["mostPaidMs"] = paid.back();
    state.counters["paidP99Ms"] = paid[paid.size() * 99 / 100];
  }
}
BENCHMARK(Assemble36Actors)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
