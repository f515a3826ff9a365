// The road of served content, from the text files in served/ to objects: the packer, the local server, the client's
// cache. It all happens in a temporary folder.
//   scripts/example content

#include <unistd.h>

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "engine/app/Application.h"
#include "engine/assets/AssetReader.h"
#include "engine/base/Log.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "tools/homeserver/HomeServer.h"
#include "tools/pack/Packer.h"

namespace Qel {

// Plays all three: who makes the content, the server, and the game.
class Tour : public Service<Tour> {
 public:
  Task<> Run() {
    // Quits however the tour ends, also when a step throws, so that the example does not run on
    // forever.
    const Finally quit([] { Application::I()->Quit(); });
    Folders::UseRoot(folder);
    // The copy creates the folder served itself but not its parents, so those must exist first.
    std::filesystem::create_directories(packing.content);
    std::filesystem::copy(QEL_EXAMPLE_FOLDER "/served", packing.content / "served",
                          std::filesystem::copy_options::recursive);
    Pack(packing);

    // The order matters: the second start lives off the files that the first one stored, and the
    // change needs the chest that the second one cached.
    co_await Predownload();
    co_await LoadAfterARestart();
    co_await FollowAChange();
    co_await ClearTheCache();
    Log::Info("=== The end");
  }

 private:
  void OnDestroy() override { std::filesystem::remove_all(folder); }

  // As the login does it. Nothing but the files on the device is left of the groups before.
  void Connect() {
    resources->ReleaseCachedAssets();
    Assets::UseServer("http://" + server.Address(), packing.catalogKey);
  }

  Task<> Predownload() {
    Log::Info("=== The first start: a predownload, with two connections cut");
    Connect();
    const int64_t missing = co_await Assets::GetPredownloadBytes();
    Log::Info("{} bytes to fetch", missing);
    // Announces 99 bytes but sends only four, so the answer ends too early. This happens twice,
    // and the download has to get past it.
    const HomeServer::Fault::Stream cut{"HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\nQBN1"};
    server.Inject({.on = "content", .times = 2, .action = cut});
    // Starts at -1 so that a first report of 0 is shown too; a report that repeats the last number
    // is dropped. The bar uses whole numbers: 50 of 200 bytes give 20 * 50 / 200 = 5 marks.
    co_await Assets::PredownloadAssets([shown = int64_t{-1}](int64_t done, int64_t total) mutable {
      if (std::exchange(shown, done) != done)
        Log::Info("[{:<20}] {} of {}", std::string(20 * done / total, '#'), done, total);
    });
  }

  Task<> LoadAfterARestart() {
    Log::Info("=== The second start: a template, a directory, a text and a stage");
    // Taken before Connect, so the requests that connecting causes are counted too.
    const size_t requestsBefore = server.Seen().size();
    Connect();
    const AssetRef<Template> chest =
        co_await resources->LoadAsset<Template>("Props/Chest", "prefab", /*enableCache=*/true);
    Log::Info("an object: {}", Instantiate(chest)->Path());
    const ResourceManager::Directory effects = co_await resources->LoadAssetsInDir("Fx/sparks/");
    Log::Info("a directory: {}", fmt::join(effects.paths, ", "));
    const AssetRef<TextAsset> motto =
        co_await resources->LoadAsset<TextAsset>("System/Motto", "txt", /*enableCache=*/true);
    Log::Info("a text: {}", motto->Text());
    const Ref<Scene> stage = co_await StageAssets::LoadSceneAsync("Yard", SceneMode::Additive);
    Log::Info("a stage: {}, with {} objects", stage->name, stage->Roots().size());
    Log::Info("{} requests: the hash of each group", server.Seen().size() - requestsBefore);
  }

  Task<> FollowAChange() {
    Log::Info("=== The content changes while the game runs");
    // This reference keeps the old chest alive when the cache is released below, so that both can
    // be compared at the end.
    const AssetRef<Template> oldChest = resources->GetAsset<Template>("Props/Chest");
    // Only the lid is replaced, not the chest that is loaded afterwards; the chest shows the
    // change through its child.
    ReplaceFile(packing.content / "served/default/Parts/Lid.prefab", AsBytes(R"({"name": "GoldenLid"})"));
    const PackReport report = Pack(packing);
    Log::Info("the packer wrote {}", fmt::join(report.written, ", "));
    Assets::SetDirty();
    resources->ReleaseCachedAssets();
    const AssetRef<Template> newChest =
        co_await resources->LoadAsset<Template>("Props/Chest", "prefab", /*enableCache=*/true);
    Log::Info("the old chest has a {}, the new one has a {}", LidOf(*oldChest), LidOf(*newChest));
  }

  Task<> ClearTheCache() {
    Log::Info("=== The third start: clearing the cache");
    Connect();
    Assets::ClearCache();
    const int64_t missing = co_await Assets::GetPredownloadBytes();
    Log::Info("{} bytes to fetch", missing);
  }

  // The lid is taken to be the first child, so a chest must have at least one.
  static std::string LidOf(const Template& chest) { return (*chest.Root().Children().begin()).name; }

  // The options and the server below are built from this path, so it must be declared before them.
  // The process id keeps simultaneous runs apart.
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("qel-content-{}", getpid());
  const PackOptions packing{.content = folder / "content", .output = folder / "packed"};
  HomeServer server{{.content = packing.output, .masterData = {}}};
  const Ref<ResourceManager> resources = SceneObject::Create("ResourceManager")->Add<ResourceManager>();
};

}  // namespace Qel

int main(int argc, char** argv) {
  // Nobody awaits the tour; the application runs on until the tour itself quits it.
  return Qel::Application::Main(argc, argv, "content", [] { Qel::Tour::I()->Run().Ignore(); });
}
