/*
 * Runs the lobby's row of menu buttons and keeps it in step with the player's team. The presenter
 * connects each toggle to a flow of its handler, run through WhileBusy, and tells the menus when
 * their toggle goes off. Team events lead to SetTeamStatus, which works out anew which buttons
 * show and which are locked. The static methods find the footer in the scene, so other screens can
 * reset, show or hide it without holding it.
 */
#include "home/lobby/Footer.h"

#include "engine/fields/Fields.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "online/team/TeamManager.h"
#include "online/user/UserManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/DoubleTap.h"

namespace Qel {
namespace {

const Registered<FooterView, FooterPresenter> registered;

// Tells every handler below the UI manager, whatever the type, so each menu has to check whether
// the type is its own.
void Broadcast(FooterButtonType type) {
  for (const Ref<IFooterHandler>& menu : UIManager::I()->object->GetAllInChildren<IFooterHandler>())
    menu->OnFooterButtonOff(type);
}

}  // namespace

void FooterView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("buttonHomeTop", buttonHomeTop);
  f("buttonBattle", buttonBattle);
  f("buttonGang", buttonGang);
  f("buttonRevolver", buttonRevolver);
  f("buttonGacha", buttonGacha);
  f("imageReadyBase", imageReadyBase);
  f("imageGangLock", imageGangLock);
  f("imageRevolverLock", imageRevolverLock);
  f("imageGachaLock", imageGachaLock);
  f("buttonTeamReady", buttonTeamReady);
  f("buttonTeamWaiting", buttonTeamWaiting);
}

void FooterView::ResetToggleByBackKey() {
  const Ref<FooterView> footer = FindObjectOfType<FooterView>();
  if (!footer) return;
  footer->buttonHomeTop->ToggleOn();
  for (const Ref<ButtonToggle>& menu : footer->Menus()) menu->ToggleOff();
}

void FooterView::ShowFooterMenu() {
  if (const Ref<FooterView> footer = FindObjectOfType<FooterView>()) footer->Open().Ignore();
}

void FooterView::HideFooterMenu() {
  if (const Ref<FooterView> footer = FindObjectOfType<FooterView>()) footer->Close().Ignore();
}

void FooterView::SetButtonInteractable(bool isInteractable) {
  if (const Ref<FooterView> footer = FindObjectOfType<FooterView>()) footer->SetInteractable(isInteractable);
}

// Sets all the buttons from the three flags, so it can be called at any time and in any order. A
// guest who isn't ready sees only buttonTeamReady of the three; once ready, only
// buttonTeamWaiting, with the other menus locked. A host who isn't ready keeps buttonBattle.
void FooterView::SetTeamStatus(bool isInTeam, bool isReady, bool isHost) const {
  const bool isLocked = isInTeam && isReady;
  imageReadyBase->SetActive(isInTeam);
  buttonBattle->object->SetActive((!isInTeam || isHost) && !isReady);
  buttonTeamReady->object->SetActive(isInTeam && !isHost && !isReady);
  buttonTeamWaiting->object->SetActive(isLocked);
  // buttonBattle is left out, as it is hidden rather than locked when the player is ready.
  for (const Ref<ButtonToggle>& menu : {buttonGang, buttonRevolver, buttonGacha})
    menu->object->Get<Button>()->SetInteractable(!isLocked);
  for (const Ref<SceneObject>& lock : {imageGangLock, imageRevolverLock, imageGachaLock}) lock->SetActive(isLocked);
}

void FooterPresenter::Setup() {
  const auto menus = view->Menus();
  for (size_t i = 0; i < menus.size(); ++i) {
    // The index is the type, which holds only while Menus() keeps the order of FooterButtonType: i
    // = 1 is buttonGang and Gang. It is captured by value, since the loop variable is gone when
    // the event comes.
    menus[i]->OnToggleOff.Add(this, [i] { Broadcast(static_cast<FooterButtonType>(i)); });
    // A double tap opens a menu, or closes it, but doesn't do both.
    const Ref<CanvasGroup> group = menus[i]->object->GetOrAdd<CanvasGroup>();
    menus[i]->OnToggle.Add(this, [this, group] { SitOutDoubleTap(group).EndWith(this).Ignore(); });
  }
  // Whichever of the five goes off, the lobby's own toggle is switched on. As that one is in the
  // list too, it can't be left off by switching it off.
  for (const Ref<ButtonToggle>& toggle : {view->buttonHomeTop, menus[0], menus[1], menus[2], menus[3]}) {
    toggle->OnToggle.Add(this, [this](bool isOn) {
      if (!isOn) view->buttonHomeTop->ToggleOn();
    });
  }

  view->buttonBattle->OnToggleOn.Add(this, [this] { WhileBusy(*view, OpenBattleMenu()); });
  view->buttonGang->OnToggleOn.Add(this, [this] { WhileBusy(*view, handler.GoCharacter()); });
  view->buttonRevolver->OnToggleOn.Add(this, [this] { WhileBusy(*view, handler.GoRevolver()); });
  view->buttonGacha->OnToggleOn.Add(this, [this] { WhileBusy(*view, handler.GoGacha()); });
  view->buttonTeamReady->onClick.Add(this, [this] { WhileBusy(*view, GetReady()); });
  view->buttonTeamWaiting->onClick.Add(this, [this] { WhileBusy(*view, handler.TeamBattleReadyCancel()); });
  FollowTeam();
}

void FooterPresenter::FollowTeam() {
  const Ref<TeamManager> team = TeamManager::I();
  // Asks the team manager on each call instead of using event arguments, so one function serves
  // all three events. The first call below shows the state that was there before any event.
  const auto update = [this, team] {
    view->SetTeamStatus(team->IsTeaming(), team->IsPlayerReady(UserManager::I()->UserId()), team->IsTeamHost());
  };
  update();
  team->OnTeamChanged.Add(this, update);
  team->OnHostUserChanged.Add(this, update);
  team->OnTeamMemberChangedPreparation.Add(this, update);
}

Task<> FooterPresenter::OpenBattleMenu() {
  // Try holds back a failure so that the toggle can be put back first; the failure is rethrown at
  // the end. An answer of false resets the footer too, but quietly. A failure of GoBattle isn't
  // caught here.
  const Outcome<bool> loaded = co_await Try(handler.LoadAssetBundle());
  if (loaded && *loaded.value) {
    co_await handler.GoBattle();
  } else {
    FooterView::ResetToggleByBackKey();
  }
  if (!loaded) std::rethrow_exception(loaded.failure);
}

Task<> FooterPresenter::GetReady() {
  for (const Ref<ButtonToggle>& menu : view->Menus()) {
    // Raises the event by hand, which reaches Broadcast through Setup. It must come before the
    // reset below, after which no menu would count as on.
    if (menu->IsOn()) menu->OnToggleOff();  // closes it
  }
  FooterView::ResetToggleByBackKey();
  // Readiness is sent only when the assets are there, so the team doesn't wait for a player who
  // can't start.
  if (co_await handler.LoadAssetBundle()) co_await handler.TeamBattleReady();
}

}  // namespace Qel
