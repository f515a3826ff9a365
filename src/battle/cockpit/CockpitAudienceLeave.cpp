// The spectator's way out of a battle that is still running.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitAudience.h"
#include "battle/hud/audience/UIBattleAudience.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/result/BattleResult.h"
#include "battle/session/StateBattle.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/texts/Texts.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {

Task<> CockpitAudience::ConfirmLeaveBattle() {
  uiBattleAudience->buttonNext->SetInteractable(false);
  // Gives the button back on every way out, also when the question is declined or fails. The view
  // may be gone by then, hence the check.
  const Finally restore([button = uiBattleAudience->buttonNext] {
    if (button) button->SetInteractable(true);
  });
  const bool isRanked = battle->regulation.isBattleModeRank;
  const std::string question =
      TextOf(isRanked ? TextUIBattle::LEAVE_ROOM_RANK_BATTLE : TextUIBattle::LEAVE_ROOM_OTHER_BATTLE);
  const Task<bool> asking = DialogHelper::ShowConfirmDialog(question, "OK", "CANCEL", UI::Canvas::System);
  // Withdraws the question if the cockpit is disabled before the viewer answers.
  const Finally close([&asking] { asking.Cancel(); });
  while (!asking.IsDone() && IsEnabled()) co_await NextFrame();
  // The result may have begun while the dialog was open, and then a late OK must not leave the
  // battle a second way. The failure is tested before the answer is read.
  if (!IsEnabled() || IsBattleResultStarted() || asking.HasFailed() || !asking.Result()) co_return;
  co_await OnConfirmedLeaveBattle();
}

Task<> CockpitAudience::OnConfirmedLeaveBattle() {
  // Someone who came only to watch exits directly. A participant goes through the exit result, and
  // online announces the leaving first.
  if (battle->regulation.participantType == ParticipantType::Audience) co_return battle->Exit();
  if (battle->regulation.isOnline) co_await AnnounceLeaving();
  battle->battleResult->StartExitResult();
}

Task<> CockpitAudience::AnnounceLeaving() {
  constexpr float PatienceSeconds = 60;
  const Ref<LocalPlayer> own = battle->battleClient->localPlayer;
  const Ref<PlayerClient> twin = battle->battleClient->GetPlayer(LocalPlayerId());
  if (!own || !twin) co_return;
  const Ref<UILoading> loading = UIManager::I()->uiLoading;
  loading->Open(0);
  const Finally close([&loading] {
    if (loading) loading->Close();
  });

  // The flag and the raised count must be in place before the update is sent.
  own->isDeadLeaveRoom = true;
  ++own->localTimeCount;
  own->SendPlayerUpdate();
  // Waits for the twin to receive its result, but for 60 seconds at most, so a silent server can't
  // hold the player here. The twin may vanish between frames and is checked anew each time.
  for (float waited = 0; IsEnabled() && waited < PatienceSeconds; waited += Time::Delta()) {
    if (!twin || twin->isResultReceived) break;
    co_await NextFrame();
  }
}

}  // namespace Qel
