// What the pad writes into the local player's keys.

#include "battle/cockpit/CockpitBattle.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

using Pad = UIBattleVirtualPad;

// Turns pad events into writes on the local player's localTempKey. ListenToPad ties one function
// to each event and wraps it in a check for a bound targetPlayer, so input that arrives without
// one is dropped. Steer overwrites direction, distance and the walk and dash flags on each pad
// vector, while a long touch holds its flags from enter to exit. The camera and gyro deltas bypass
// these functions and go to the cockpit's own handlers.
void Steer(PlayerShared& player, const Pad::ActorPadVector& input) {
  KeyInput& key = player.localTempKey;
  key.screenDirection = input.direction;
  key.screenDistance = input.distance;
  key.isInputWalk = input.isInputWalk;
  key.isInputDash = input.isInputDash;
}

void EnterLongTouch(PlayerShared& player, bool isInputDash, bool isInputGangAction) {
  KeyInput& key = player.localTempKey;
  key.isInputTouchReleasedOutside = false;
  key.isInputDash = isInputDash;
  key.isInputGangAction = isInputGangAction;
  key.boolLongTouch = true;
}

void ExitLongTouch(PlayerShared& player, const Pad::LongTouchExit& exit) {
  KeyInput& key = player.localTempKey;
  // This must run before isInputGangAction is cleared below. A release inside the cancel area
  // skips the action and only drops the flags.
  if (key.isInputGangAction && !exit.isInGangActionCancelArea) {
    if (player.GetState() == PlayerStateId::GangAction) key.GangActionInput();
    // The state is read afresh, so both calls run on one release if GangActionInput has moved the
    // player to GangActionCharging.
    if (player.GetState() == PlayerStateId::GangActionCharging) key.GangAction(player);
  }
  key.isInputDash = false;
  key.isInputGangAction = false;
  key.isInputTouchReleasedOutside = exit.isTouchReleasedOutside;
  key.boolLongTouch = false;
}

void Dodge(PlayerShared& player, Vec2 flick) {
  player.localTempKey.Dodge(player);
  // Only the direction of the flick is kept, its length is dropped.
  player.localTempKey.screenDirectionFlick = Normalized(flick);
}

void TurnRound(PlayerShared& player, Vec2) {
  if (!AccountManager::I()->config.camera.isAllowPitch) player.localTempKey.trgTurn = true;
}

}  // namespace

void CockpitBattle::ListenToPad() {
  // The player is looked up when the event fires, so the handlers follow a change of targetPlayer
  // without subscribing again.
  const auto forward = [this]<class... Args>(Event<Args...>& event, void (*write)(PlayerShared&, Args...)) {
    event.Add(this, [this, write](Args... args) {
      if (targetPlayer) write(*targetPlayer, args...);
    });
  };
  Pad& pad = *uiBattleVirtualPad;
  forward(pad.InputActorPadVector, &Steer);
  forward(pad.InputActorPadLongTouchEnter, &EnterLongTouch);
  forward(pad.InputActorPadLongTouchExit, &ExitLongTouch);
  forward(pad.InputActorPadFlick, &Dodge);
  forward(pad.InputCameraPadFlick, &TurnRound);
  pad.InputCameraPadDelta.Add(this, &CockpitBattle::OnInputCameraPadDelta);
  pad.InputGyroDelta.Add(this, &CockpitBattle::OnInputGyroDelta);
}

}  // namespace Qel
