/*
 * Shows a room's stage and rules for reading by handing its input to a RegulationPanel, which also
 * names the tables to load.
 */
#include "home/rooms/RegulationConfirmationDialog.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"

namespace Qel {
namespace {

const Registered<RegulationConfirmationDialogView, RegulationConfirmationDialogPresenter> registered;

}  // namespace

void RegulationConfirmationDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("regulationPanel", regulationPanel);
  f("closeButton", closeButton);
}

LoadSet RegulationConfirmationDialogPresenter::RequiredMasterData() const {
  return RegulationPanel::RequiredMasterData();
}

void RegulationConfirmationDialogPresenter::Setup() {
  view->closeButton->onClick.Add(this, &RegulationConfirmationDialogPresenter::OnPressBackKey);
}

// Not editable means that the checkboxes and value choices don't respond, so closing has no
// changes to bring back.
Task<> RegulationConfirmationDialogPresenter::Prepare() {
  view->regulationPanel->Setup(input.ruleList, input.stageId, /*isEditable=*/false);
  return {};
}

}  // namespace Qel
