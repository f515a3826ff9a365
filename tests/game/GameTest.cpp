/*
 * Runs the whole game against a server in the same process. The constructor packs the content,
 * gives server and game a common secret file, starts the server and puts the downloads in place.
 * Launch or LaunchAs then starts the game. After that nearly everything goes through PlayUntil,
 * which runs frames until a condition holds: scripted taps, waiting for a text and waiting for the
 * lobby's door.
 */
#include "tests/game/GameTest.h"

#include <thread>

#include "app/FirstScene.h"
#include "assets/Assets.h"
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/input/InputScript.h"
#include "engine/net/Url.h"
#include "engine/storage/FolderLock.h"
#include "engine/storage/Folders.h"
#include "engine/ui/graphics/Text.h"
#include "home/lobby/Header.h"
#include "online/net/HomeRequest.h"
#include "online/net/NetworkConfig.h"
#include "online/user/AccountRecords.h"
#include "online/user/UserData.h"
#include "proto/home.pb.h"
#include "shell/storage/HomeStorage.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

using namespace std::chrono_literals;

const PackOptions& GameContent() {
  static const PackOptions options{.content = ContentFolder(), .output = Folders::Program().parent_path() / "content"};
  return options;
}

GameTest::GameTest(std::function<void()> beforeStartup) : EngineTest(std::move(beforeStartup)) {
  // Static, so the content is checked and packed once per process, however many tests it runs.
  static const PackReport packing = PackIfChanged(GameContent());
  serverOptions.content = GameContent().output;
  serverOptions.secretFile = folder.path / "secret";
  // The server and the game have to read the same secret, so both are given this path before the
  // server starts.
  Option::Parse(std::vector{std::string("--no-greeting"), "--home-secret=" + serverOptions.secretFile.string()});
  StartServer();
  PlaceDownloads();
}

void GameTest::PlaceDownloads() {
  static const std::filesystem::path downloads = Folders::Program().parent_path() / "downloads";
  // Test programs running side by side share this folder. The lock is held to the end of the
  // function, so none copies files that another is still fetching.
  const FolderLock lock(downloads);
  static bool areCurrent = false;
  // The first test of the process fetches into the shared folder, from the packed content by a
  // file address. The flag is set last, so if something throws before that, the next test tries
  // again.
  if (!areCurrent) {
    Folders::UseRoot(downloads);
    Assets::UseServer(Url::OfFile(GameContent().output).Text(), GameContent().catalogKey);
    Await(Assets::PredownloadAssets());
    Restart();
    areCurrent = true;
  }
  constexpr auto Links = std::filesystem::copy_options::recursive | std::filesystem::copy_options::create_hard_links;
  // Hard links cost no copying, but each one is the same file as in the shared folder. Writing
  // into one in place would change it for all tests, and both folders must be on one file system.
  std::filesystem::copy(downloads / "data", Folders::Data(), Links);
}

void GameTest::Launch(std::vector<std::string> links) {
  Restart();
  // The arguments have to be there before the first scene loads. The tutorial's object, on the
  // other hand, can be removed only after that.
  Application::I()->arguments = std::move(links);
  LoadFirstScene();
  if (!hasTutorial) DestroyNow(TutorialManager::I()->object);
  NetworkConfig::I()->OverrideStagingHost(server->Address(), {});
}

void GameTest::LaunchAs(const std::string& name) {
  // Saved before the launch, so the game finds the account on the device and skips the
  // registration.
  Await(HomeStorage::SaveObject(AuthData{server->OpenAccount(name)}));
  Launch();
  EXPECT_EQ(AwaitDoor(), name);
}

// Removes the whole folder that holds the account's file, with anything else in it.
void GameTest::RemoveAccountFiles() { std::filesystem::remove_all(HomeStorage::PathOf(AuthData::Key).parent_path()); }

void GameTest::PlayUntil(const std::function<bool()>& condition) {
  constexpr double FastFrameSeconds = 0.1;
  // Measured in real time, since game time may run much faster or slower here.
  const auto limit = std::chrono::steady_clock::now() + 120s;
  while (!condition()) {
    if (std::chrono::steady_clock::now() > limit) throw std::runtime_error("waited in vain; shown:\n" + ShownText());
    // There may be no loading screen to ask yet, hence the test for null below.
    const UILoading* loading = Reach(UIManager::I(), &UIManager::uiLoading);
    const bool waitsForServer = loading && loading->BlocksInput();
    if (waitsForServer) std::this_thread::sleep_for(1ms);
    // While the server is awaited, a frame counts for 1 ms of game time, about as long as the
    // sleep. At 0.1 seconds a frame, 50 frames of waiting would use up 5 seconds of the game's own
    // timers instead of 0.05.
    RunFrames(1, waitsForServer ? 0.001 : FastFrameSeconds);
  }
}

void GameTest::Play(const std::string& steps) {
  const Task<> script = InputScript::Play("patience 100000; " + steps);
  PlayUntil([&] { return script.IsDone(); });
  script.Result();
}

void GameTest::RegisterAs(const std::string& name) {
  Play(R"(tap "Start"; tap "Later")");
  SubmitName(name);
  ReadGuide();
  EXPECT_EQ(AwaitDoor(), name);
}

void GameTest::SubmitName(const std::string& name) {
  Play(fmt::format(R"(tap "Card/Name"; type "{}"; tap "Register")", name));
}

void GameTest::ReadGuide() { Play(R"(tap "Next"; tap "Next"; tap "Next")"); }

std::string GameTest::AwaitDoor() {
  PlayUntil([] { return FindObjectOfType<HeaderView>() && !UIManager::I()->uiTransitionFade->IsOpen(); });
  return FindObjectOfType<HeaderView>()->object->FindDeepChild("PlayerName")->Get<Text>()->GetText();
}

Task<int32_t> GameTest::DrawGang() {
  constexpr int32_t FirstGangGacha = 101;
  ::Home::PlayGangGacha::Req request;
  request.set_gachaid(FirstGangGacha);
  request.set_buttonno(1);
  // Called for its effect alone: asking for the mutable message marks it as present in the
  // request, even with no field set.
  request.mutable_bill()->mutable_billfree();
  const auto answer = co_await HomeRequest::I()->Send<::Home::PlayGangGacha>(std::move(request));
  // Without the forced reload the user's data could still be the state from before the draw when
  // the caller goes on.
  co_await UserData::I()->Gang->Load(/*forceReload=*/true);
  co_return answer.Body().gang().gangoverwrite().gangid();
}

std::string GameTest::ShownText() {
  std::string shown;
  for (const Ref<Text>& text : UIManager::I()->object->GetAllInChildren<Text>()) shown += text->GetText() + "\n";
  return shown;
}

void GameTest::AwaitText(const std::string& part) {
  // Finds the part anywhere in the shown texts, so a short one may already match inside a longer
  // text.
  PlayUntil([&] { return ShownText().find(part) != std::string::npos; });
}

ptrdiff_t GameTest::TimesSeen(const std::string& request) { return std::ranges::count(server->Seen(), request); }

}  // namespace Qel
