/*
 * Turns a click on the button into a held key of the viewed player. The click only sets a flag;
 * FrameStep then presses the key in each frame while the view is shown.
 */
#include "battle/hud/match/UIBattleLanding.h"

#include "audio/SoundManager.h"
#include "battle/player/PlayerShared.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/tween/Tweener.h"

namespace Qel {

namespace {
const Registered<UIBattleLanding> registered;
}

void UIBattleLanding::Fields(FieldVisitor& f) {
  MatchView::Fields(f);
  f("landingButton", landingButton);
  f("animLandingButton", animLandingButton);
}

void UIBattleLanding::OnCreate() {
  landingButton->onClick.Add(this, [this] {
    wantsToLand = true;
    SoundManager::I()->PlaySe("Sound/SE/Battle/se_btl_bus_buzzer");
  });
}

void UIBattleLanding::FrameStep() {
  if (!wantsToLand || !IsShown()) return;
  if (const Ref<PlayerShared> player = ViewedPlayer()) {
    // Both key sets are written, so that they agree about the press.
    player->localTempKey.trgBusTakeOff = player->localCurrentKey.trgBusTakeOff = true;
  }
}

void UIBattleLanding::StartAnimationAndHide() { Close().EndWith(this).Ignore(); }

Task<> UIBattleLanding::Close() {
  animLandingButton->PlayReverse();
  // Hiding at once would cut off the closing animation, so it waits for its full length.
  co_await Delay(animLandingButton->duration);
  SetEnable(false, UI::DisableFlag::BattleState);
}

}  // namespace Qel
