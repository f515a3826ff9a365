#pragma once

#include "engine/task/Source.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/DeviceUtility.h"
#include "proto/enumeration.pb.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

// How many seconds a player waits for the battle's server once there is a match.
int TimeForBattleServer();

// What the home server says of a search or a match while the lobby or the MatchingPresenter is still loading.
class EarlyMatch final : public Object {
 public:
  EarlyMatch();

  std::string matchingTicket;  // of the search that has begun; empty without one
  ::enm::MatchingMode matchingMode{};
  std::shared_ptr<const ::MatchingCompleted> match;  // null until there is one
};

struct MatchingParams {
  ::enm::BattleMode battleMode{};
  int32_t battleMatchId = 0;
  // The search that the home server has begun for the player's team. Without a ticket, the screen begins one itself.
  ::enm::MatchingMode matchingMode{};
  std::string matchingTicket = {};
};

// OnClosed comes when the screen may be released.
struct MatchingHandler : ViewHandler {
  std::function<void(const ::MatchingCompleted&)> CompletedMatching = [](const ::MatchingCompleted&) {};
  std::function<void()> CanceledMatching = [] {};
};

enum class MatchingState {
  Init,
  Delay,     // until the server has answered that it searches
  Matching,  // the server searches
  MatchingSucceeded,
  MatchingCompleted,
  MatchingFailed,
  MatchingTimedOut,
  Cancelling,
  CancelCompleted,
};

// Looks for a ranked or free match, while the mini game's window keeps the player company. Each opening needs an
// instance of its own.
class MatchingPresenter final : public BasePresenter<BaseView, MatchingParams, MatchingHandler> {
 public:
  void OnPressBackKey() override;

 private:
  void OnCreate() override { awake.emplace(); }
  void OnDestroy() override;
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;

  void ListenToPushes();
  void BeginToWait();
  Task<> StartMatching();
  // Returns whether the server no longer searches.
  Task<bool> StopMatching();
  Task<> CancelMatching();

  // Leaves if the match doesn't begin in time, counted anew from each call.
  void LimitWait();
  Task<> TimeOut();
  // Each waits until the screen is open, since a team's match may be found before.
  Task<> AwaitBattleServer();
  Task<> Complete(::MatchingCompleted match);
  Task<> EndWithoutMatch(MatchingState reason, std::optional<TextUIBattle> message);
  Task<> HandleDisconnection();

  Task<> LeaveCanceled();
  // Shows the message over the lobby.
  Task<> LeaveWith(TextUIBattle message);

  MatchingState state = MatchingState::Init;
  bool hasEnded = false;  // only the first end counts
  Source<> opened{nullptr};
  Task<> timeOut;
  std::optional<DisplayAwake> awake;
};

}  // namespace Qel
