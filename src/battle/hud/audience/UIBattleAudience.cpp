/*
 * Shows whom a spectator watches, and switches the panel's menus and buttons when told to. The
 * only state it changes in itself is the set of reasons that hide the menus; what the buttons do
 * is bound elsewhere.
 */
#include "battle/hud/audience/UIBattleAudience.h"

#include "battle/player/PlayerShared.h"
#include "battle/result/screens/ParticipantView.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {
const Registered<UIBattleAudience> audienceClass;
}

void UIBattleAudience::Fields(FieldVisitor& f) {
  f("rootUpperMenu", rootUpperMenu);
  f("rootLowerMenu", rootLowerMenu);
  f("buttonChangeCamera", buttonChangeCamera);
  f("textCameraMode", textCameraMode);
  f("playerInformationView", playerInformationView);
  f("buttonChangePlayerLeft", buttonChangePlayerLeft);
  f("buttonChangePlayerRight", buttonChangePlayerRight);
  f("animChangePlayer", animChangePlayer);
  f("buttonNext", buttonNext);
}

void UIBattleAudience::ChangePlayer(const PlayerShared& player) const {
  playerInformationView->ShowUser(player.userData);
  playerInformationView->object->SetActive(true);
}

void UIBattleAudience::SetCanChangePlayer(bool canChange) const {
  buttonChangePlayerLeft->object->SetActive(canChange);
  buttonChangePlayerRight->object->SetActive(canChange);
}

void UIBattleAudience::SetEnable(bool enable, UI::DisableFlag reason) {
  // A reason has to be lifted by name: if two are set, lifting one leaves both menus hidden.
  const bool isShown = Allow(disableFlagLowerMenu, enable, reason);
  rootUpperMenu->SetActive(isShown);
  rootLowerMenu->SetActive(isShown);
}

Task<> UIBattleAudience::PlayChange(Direction direction) {
  // One animation serves both ways: forwards it covers the picture, backwards it uncovers it, so
  // FadeIn belongs after FadeOut.
  return animChangePlayer->PlayThrough(/*backwards=*/direction == Direction::In);
}

}  // namespace Qel
