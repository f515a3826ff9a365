#pragma once

#include <optional>

#include "engine/task/Gate.h"
#include "home/rooms/RoomMembers.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/DeviceUtility.h"
#include "proto/Forward.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

// OnClosed comes when the screen may be released.
struct RoomHandler : ViewHandler {
  // The screen has closed, and the room's battle waits for the player.
  std::function<void(const ::common::GameliftSession&, const ::common::BattleEnvironment&)> GoBattle =
      [](const auto&, const auto&) {};
};

// The base of the screens that show the private room that the player is in. It follows the server's messages about the
// room, sends what its buttons ask for, and leads to the battle. Each opening needs an instance of its own.
class RoomPresenter : public Presenter {
 public:
  void OnPressBackKey() override;

 protected:
  // From here on the room is followed. Call it in Setup.
  void Enter(::common::CustomRoom room);
  bool IsHost() const;
  const RoomMembers& Members() const { return members; }
  bool IsReconnecting() const { return isReconnecting; }

  // Only the host may.
  Task<> StartBattle();
  Task<> Leave();
  Task<> Reload();

 private:
  // After every change.
  virtual void ShowRoom() = 0;
  virtual void GoBattle(const ::CustomRoomMatchingCompleted& match) = 0;
  // What the player reads when there is no battle, or no room any more.
  virtual std::string MessageOf(TextUIBattle reason) const { return TextOf(reason); }
  void OnCreate() override { awake.emplace(); }
  void OnDestroy() override;
  Task<> Prepare() override;

  void ListenToPushes();
  void Follow(int32_t revision);
  Task<> Synchronize(int32_t revision);

  void AwaitBattle();
  Task<> TimeOut();
  Task<> Complete(::CustomRoomMatchingCompleted match);
  Task<> EndWaiting(TextUIBattle reason);

  void OnConnect(bool isConnected);
  Task<> Reconnect();
  Task<> CloseRoom();
  // Shows the message over the lobby.
  Task<> CloseWith(TextUIBattle reason);

  RoomMembers members;
  Gate synchronizing;
  Task<> startTimer;
  int failedStarts = 0;
  bool isMatchingStarted = false;
  bool isReconnecting = false;
  bool isClosing = false;  // the player is leaving
  bool hasEnded = false;   // only the first end counts
  std::optional<DisplayAwake> awake;
};

}  // namespace Qel
