#pragma once

#include <optional>
#include <string>

#include "engine/frame/Frame.h"
#include "engine/net/Http.h"
#include "shell/GameManager.h"
#include "shell/GameState.h"
#include "tests/support/EngineTest.h"
#include "tools/homeserver/HomeServer.h"
#include "tools/pack/Packer.h"

namespace Qel {

// The real content, for PackIfChanged. All test programs of a build share what it packs.
const PackOptions& GameContent();

// The whole game from its first scene, against a local server with the real content, played by finger. Whatever the
// load of the machine, the server's answers arrive in the frame after their request, so a test always runs alike.
class GameTest : public EngineTest {
 protected:
  using Fault = HomeServer::Fault;

  explicit GameTest(std::function<void()> beforeStartup = {});

  // Again after `server.reset()`: on the same port, and with the same accounts if `serverOptions` names a file.
  void StartServer() { serverOptions.port = server.emplace(serverOptions).Port(); }
  // Ends the game if it runs, and starts it with these links on its command line.
  void Launch(std::vector<std::string> links = {});
  // The same with a new account on the server and its code on the device. Returns at the lobby's door.
  void LaunchAs(const std::string& name);
  // As with a new device, on which only the account is missing.
  void RemoveAccountFiles();

  // Steps of an input script.
  void Play(const std::string& steps);
  // Runs frames, faster than real time unless the game is waiting for the server.
  void PlayUntil(const std::function<bool()>& condition);
  // From the title, declining the link, to the door.
  void RegisterAs(const std::string& name);
  // From the screen that asks for the name, to the guide.
  void SubmitName(const std::string& name);
  void ReadGuide();
  // Gives the name that the door shows, when it takes touches.
  std::string AwaitDoor();

  // Draws the first gang, which is free and new. Returns its id.
  static Task<int32_t> DrawGang();

  // The texts that are active, in the order of their objects, one to a line.
  static std::string ShownText();
  void AwaitText(const std::string& part);
  ptrdiff_t TimesSeen(const std::string& request);

  template <class State>
  static bool IsIn() {
    return bool(GameManager::I()->currentGameState.As<State>());
  }

  bool hasTutorial = false;  // from the next Launch on. Without it, a new account goes straight to the door
  HomeServer::Options serverOptions;
  std::optional<HomeServer> server;

 private:
  // Gives the game the files that it would download first. All programs of a build share them.
  void PlaceDownloads();

  const FramePass answering{FrameStage::Poll, "Answers",
                            [this] { AwaitHttpAnswers([this] { return server ? server->WithheldCount() : 0; }); }};
};

}  // namespace Qel
