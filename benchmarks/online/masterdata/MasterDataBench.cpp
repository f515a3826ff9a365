#include <cstdlib>
#include <unordered_map>

#include <fmt/format.h>

#include "benchmarks/support/Allocations.h"
#include "core/StoragePassword.h"
#include "engine/crypto/Cipher.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/task/Combine.h"
#include "online/masterdata/LocalCopy.h"
#include "online/masterdata/MasterConfig.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/ParamText.pb.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel {
namespace {

// A device that has started once: all copies lie in a temporary folder, and the server runs.
class Device {
 public:
  Device() {
    Folders::UseRoot(root);
    Start();
    LoadFromServer();
    Frame::Shutdown();
  }
  ~Device() {
    Frame::Shutdown();
    std::filesystem::remove_all(root);
  }

  static void Start() {
    Time::UseSteppedClock({});  // so that no time limit runs out on a busy machine
    Frame::Startup();
  }
  static void Finish(const auto& task) {
    while (!task.IsDone()) Frame::Run(1e-7);
  }
  void LoadFromServer() {
    SceneObject::Create("MasterConfig")->Add<MasterConfig>()->SetHostToURI(false, "127.0.0.1", server.Port());
    const Task<bool> load = MasterDataHelper::I()->Load(LoadSets::AllParams(), {.throws = true});
    Finish(load);
    load.Result();
  }

 private:
  const std::filesystem::path root = mkdtemp((std::filesystem::temp_directory_path() / "benchXXXXXX").string().data());
  HomeServer server;
};

// The floor: the files read, decrypted and parsed, with nothing of the client around it.
void CopiesWithoutTheClient(benchmark::State& state) {
  const Device device;
  std::vector<std::pair<std::filesystem::path, const google::protobuf::Message*>> files;
  for (const auto& file : std::filesystem::directory_iterator(LocalCopy::PathOf(""))) {
    const std::string name = file.path().filename();
    const auto* type = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(
        fmt::format("{}.Store", name.starts_with("Text") ? "ParamText" : name));
    files.emplace_back(file, google::protobuf::MessageFactory::generated_factory()->GetPrototype(type));
  }
  for (auto _ : state) {
    for (const auto& [path, prototype] : files) {
      const Bytes plain = DecryptWithPassword(*ReadFile(path), StoragePassword());
      const std::unique_ptr<google::protobuf::Message> store(prototype->New());
      benchmark::DoNotOptimize(store->ParseFromArray(plain.data(), static_cast<int>(plain.size())));
    }
  }
}
BENCHMARK(CopiesWithoutTheClient)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// No server is configured, so each load ends, with an exception, right after its copy is in.
void CopiesThroughTheClient(benchmark::State& state) {
  const Device device;
  for (auto _ : state) {
    Device::Start();
    for (const Ref<ParamBase>& catalogue : LoadSets::AllParams()) {
      Device::Finish(Try(catalogue->Load(false)));
      if (!catalogue->IsLoaded()) state.SkipWithError("a copy was not read");
    }
    Frame::Shutdown();
  }
}
BENCHMARK(CopiesThroughTheClient)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// The same with the exchanges that find nothing changed, the server's work included.
void SecondStart(benchmark::State& state) {
  Device device;
  for (auto _ : state) {
    Device::Start();
    device.LoadFromServer();
    Frame::Shutdown();
  }
}
BENCHMARK(SecondStart)->UseRealTime()->Unit(benchmark::kMillisecond);

void LookUp(benchmark::State& state, bool throughTheClient) {
  Device device;
  Device::Start();
  device.LoadFromServer();
  std::vector<int32_t> keys;
  std::unordered_map<int32_t, std::string> plainMap;
  const auto& texts = dynamic_cast<ParamTextData&>(*ParamTextCatalog::I()->GetIParam(TextType::TextUICommon));
  for (const auto* row : texts.List()) {
    keys.push_back(row->hashkey());
    plainMap[row->hashkey()] = row->text();
  }

  const AllocationCounter allocations(state);
  while (state.KeepRunningBatch(std::ssize(keys))) {
    for (const int32_t key : keys) {
      benchmark::DoNotOptimize(throughTheClient ? &TextOf(TextType::TextUICommon, key) : &plainMap.find(key)->second);
    }
  }
}
BENCHMARK_CAPTURE(LookUp, HashMap, false);
BENCHMARK_CAPTURE(LookUp, TextOf, true);

}  // namespace
}  // namespace Qel
