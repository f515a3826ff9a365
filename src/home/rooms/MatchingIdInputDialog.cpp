/*
 * Turns a typed room number and the choice to play or watch into the dialog's answer. The number
 * pad's changes decide whether the two join buttons can be pressed, and either of them closes the
 * dialog through Join. The close button takes the same path as the back key, which answers with
 * nothing.
 */
#include "home/rooms/MatchingIdInputDialog.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/team/TeamManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/widgets/NumberPad.h"

namespace Qel {
namespace {

const Registered<MatchingIdInputDialogView, MatchingIdInputDialogPresenter> registered;

}  // namespace

// The message is not awaited, so the caller has its answer at once and must stop on true. Here
// that leaves the dialog open, and the host can still join as a player.
bool RefuseToWatchAsTeam() {
  if (!TeamManager::I()->IsTeamHost()) return false;
  DialogHelper::ShowInformationDialog(TextOf(TextUIBattle::NOT_ALLOWED_WATCH_BATTLE_AS_TEAM), UI::Canvas::System)
      .Ignore();
  return true;
}

void MatchingIdInputDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("numberPad", numberPad);
  f("joinAsPlayerButton", joinAsPlayerButton);
  f("joinAsAudienceButton", joinAsAudienceButton);
  f("closeButton", closeButton);
}

LoadSet MatchingIdInputDialogPresenter::RequiredMasterData() const {
  return {Texts(TextType::TextUICustomRoomIdInput), Texts(TextType::TextUIBattle)};
}

void MatchingIdInputDialogPresenter::Setup() {
  view->numberPad->onChanged.Add(this, &MatchingIdInputDialogPresenter::ShowWhetherTyped);
  view->joinAsPlayerButton->onClick.Add(this, [this] { Join(/*isAudience=*/false); });
  view->joinAsAudienceButton->onClick.Add(this, [this] {
    if (!RefuseToWatchAsTeam()) Join(/*isAudience=*/true);
  });
  view->closeButton->onClick.Add(this, &MatchingIdInputDialogPresenter::OnPressBackKey);
}

Task<> MatchingIdInputDialogPresenter::Prepare() {
  view->numberPad->SetValue(input);
  return {};
}

// With an empty pad neither button responds, so neither can send a room without a number.
void MatchingIdInputDialogPresenter::ShowWhetherTyped() const {
  for (const Ref<Button>& button : {view->joinAsPlayerButton, view->joinAsAudienceButton})
    button->SetInteractable(!view->numberPad->IsEmpty());
}

void MatchingIdInputDialogPresenter::Join(bool isAudience) {
  CloseWith(RoomToJoin{view->numberPad->Value(), isAudience});
}

}  // namespace Qel
