/*
 * Runs the game's client in stepped frames of a sixtieth of a second, against a home server of its
 * own, to measure its dialogs. Client sets the game up and takes it down, and Dismiss drives a
 * task to its end by running frames and going back. One benchmark times the opening of a dialog
 * that has been opened before; the other opens and closes a series of screens over and over and
 * counts the objects and bytes that remain.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Search.h"
#include "engine/storage/Folders.h"
#include "online/net/NetworkConfig.h"
#include "shell/GameManager.h"
#include "tools/homeserver/HomeServer.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/dialogs/GetItemDialog.h"
#include "ui/framework/dialogs/MasterDataDialog.h"
#include "ui/framework/dialogs/NetworkDialog.h"
#include "ui/framework/dialogs/SimpleDialog.h"
#include "ui/framework/dialogs/TextOnlyDialog.h"
#include "ui/framework/dialogs/UpdateDialog.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/system/UITipsWindow.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

using enum UI::Canvas;

constexpr double FrameSeconds = 1.0 / 60;

// The game's first scene without a picture and without a state, and a home server.
class Client {
 public:
  Client() {
    Folders::UseRoot(profile);
    Time::UseSteppedClock({});
    const AssetRef<Template> scene =
        Template::CopyOf(BuiltinAssets::I()->LoadNow<Template>("Scenes/First.scene")->Root());
    scene->Root().FindChild("GameManager")->Add(*ComponentClass::Named("StateEditUI"));
    Scenes::I()->Load(*scene);
    NetworkConfig::I()->OverrideStagingHost(server.Address(), {});
    // Runs at least one frame, then goes on until the game manager has no state left, so that the
    // benchmarks start from an idle game.
    do Frame::Run(FrameSeconds);
    while (GameManager::I()->currentGameState);
  }
  ~Client() {
    // The frames shut down before their folder is removed. The server is a member and outlives
    // this body, so it is still there during the shutdown.
    Frame::Shutdown();
    std::filesystem::remove_all(profile);
  }

  // Presses the back key in every frame.
  static void Dismiss(const auto& task) {
    while (!task.IsDone()) {
      Frame::Run(FrameSeconds);
      UIManager::I()->GoBack();
    }
    task.Result();
    Frame::Run(FrameSeconds);
  }

 private:
  // mkdtemp writes over the six X in the buffer it is given, and the path copies the result before
  // that temporary string ends.
  const std::filesystem::path profile =
      mkdtemp((std::filesystem::temp_directory_path() / "benchXXXXXX").string().data());
  HomeServer server;
};

Task<> ShowEveryScreen() {
  using namespace UIManagerExtension;
  const Ref<UIManager> manager = UIManager::I();
  for (const HomeUI id : {HomeUI::SIMPLE_DIALOG, HomeUI::SIMPLE_DIALOG_SMART_PHONE}) {
    co_await Show<SimpleDialogPresenter>(Modal, id, nullptr, {.message = "Hello", .buttonOkText = "OK"});
  }
  co_await Show<NetworkDialogPresenter>(System, HomeUI::NETWORK_DIALOG, nullptr);
  co_await Show<UpdateDialogPresenter>(System, HomeUI::UPDATE_DIALOG, nullptr);
  co_await Show<MasterDataDialogPresenter>(System, HomeUI::MASTERDATA_DIALOG, nullptr);
  for (const HomeUI id : {HomeUI::NETWORK_LOADING, HomeUI::MASTERDATA_LOADING}) {
    // These screens are added rather than shown, so they have to be run, closed and released here.
    const Ref<Presenter> screen = co_await Add<Presenter>(System, id, nullptr);
    co_await screen->Run();
    co_await screen->CloseView();
    Release(screen);
  }
  const auto textOnly = co_await DialogHelper::ShowTextOnlyDialog("Wait", Modal, true);
  co_await textOnly->CloseView();

  const auto item = co_await manager->AddAsync<GetItemDialog>(Common, "UI/Home/UIGetItemDialog", nullptr);
  co_await item->ShowGetDollarDialog(100, "Well done");
  co_await item->Close();
  manager->RemoveByInstance(item->object);

  co_await manager->uiTransitionFade->BeginAsync({});
  co_await manager->uiTipsWindow->Open("A tip", 1);
  co_await manager->uiTipsWindow->Close();
  co_await manager->uiTransitionFade->EndAsync();
}

// From the call to the end of the first frame that has the dialog, laid out.
void OpenALoadedDialog(benchmark::State& state) {
  const Client client;
  const auto ask = [] { return DialogHelper::ShowConfirmDialog("このメンバーで出撃する？", "出撃", "やめる", Modal); };
  // The first opening, with whatever it has to load, stays outside the measurement.
  Client::Dismiss(ask());
  int frames = 0;
  for (auto _ : state) {
    const Task<bool> asking = ask();
    do {
      Frame::Run(FrameSeconds);
      ++frames;
    } while (!FindObjectOfType<SimpleDialog>() || !FindObjectOfType<SimpleDialog>()->IsActiveContainer());
    // Closing the dialog is not part of the measured time.
    state.PauseTiming();
    Client::Dismiss(asking);
    state.ResumeTiming();
  }
  // Divides the total by the iterations: 30 frames over 10 openings are reported as 3.
  state.counters["frames"] = benchmark::Counter(frames, benchmark::Counter::kAvgIterations);
}
BENCHMARK(OpenALoadedDialog)->Unit(benchmark::kMicrosecond);

// A listener that stayed would show among the bytes, whatever it listens to.
void OpenAndCloseEveryScreen(benchmark::State& state) {
  constexpr int RoundsToWarmUp = 30;
  Log::SetThreshold(Log::Level::Error);  // the item's icon has no server
  const Client client;
  for (int round = 0; round < RoundsToWarmUp; ++round) Client::Dismiss(ShowEveryScreen());
  // Taken after the warm-up, so what the first 30 rounds load and keep for good does not count as
  // left over.
  const auto objects = static_cast<double>(Lifetime::ObjectCount());
  const auto bytes = static_cast<double>(mallinfo2().uordblks);
  for (auto _ : state) Client::Dismiss(ShowEveryScreen());
  state.counters["objects left"] = static_cast<double>(Lifetime::ObjectCount()) - objects;
  state.counters["bytes left"] = static_cast<double>(mallinfo2().uordblks) - bytes;
}
// The counters hold totals, not averages: one object kept in each round would show as 1000.
BENCHMARK(OpenAndCloseEveryScreen)->Iterations(1000)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace Qel
