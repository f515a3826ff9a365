/*
 * Declares a dialog that is given a stage and a list of rules, shows them in its view's panel, and
 * closes without an answer.
 */
#pragma once

#include "home/rooms/RegulationPanel.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;

class RegulationConfirmationDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<RegulationPanel> regulationPanel;
  Ref<Button> closeButton;
};

// A rule missing from the list is shown switched off, with its default value.
struct RegulationToRead {
  int32_t stageId = 0;
  std::vector<::common::CustomRule> ruleList;
};

// Shows a room's stage and rules.
class RegulationConfirmationDialogPresenter final
    : public AwaitUnitPresenter<RegulationConfirmationDialogView, RegulationToRead> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
