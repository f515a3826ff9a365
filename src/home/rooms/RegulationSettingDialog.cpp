/*
 * Lets the host choose the rules of a new room, and whether to play or only watch. Both create
 * buttons end in Create, which reads the panel's switched-on rules and closes the dialog with
 * them.
 */
#include "home/rooms/RegulationSettingDialog.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "home/rooms/MatchingIdInputDialog.h"

namespace Qel {
namespace {

const Registered<RegulationSettingDialogView, RegulationSettingDialogPresenter> registered;

}  // namespace

void RegulationSettingDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("regulationPanel", regulationPanel);
  f("createBattleAsPlayerButton", createBattleAsPlayerButton);
  f("createBattleAsAudienceButton", createBattleAsAudienceButton);
  f("closeButton", closeButton);
}

LoadSet RegulationSettingDialogPresenter::RequiredMasterData() const { return RegulationPanel::RequiredMasterData(); }

void RegulationSettingDialogPresenter::Setup() {
  view->createBattleAsPlayerButton->onClick.Add(this, [this] { Create(/*isAudience=*/false); });
  // A team's host is told that watching isn't allowed, and the dialog stays open with the chosen
  // rules.
  view->createBattleAsAudienceButton->onClick.Add(this, [this] {
    if (!RefuseToWatchAsTeam()) Create(/*isAudience=*/true);
  });
  view->closeButton->onClick.Add(this, &RegulationSettingDialogPresenter::OnPressBackKey);
}

Task<> RegulationSettingDialogPresenter::Prepare() {
  // Without settings, the rules start switched off at their default values. Stage id 0 leaves out
  // the stage rows.
  view->regulationPanel->Setup({}, /*stageId=*/0, /*isEditable=*/true);
  return {};
}

void RegulationSettingDialogPresenter::Create(bool isAudience) {
  CloseWith(RegulationSetting{view->regulationPanel->GetRuleSettings(), isAudience});
}

}  // namespace Qel
