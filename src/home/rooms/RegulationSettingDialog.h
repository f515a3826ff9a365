#pragma once

#include <optional>

#include "home/rooms/RegulationPanel.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;

class RegulationSettingDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<RegulationPanel> regulationPanel;
  Ref<Button> createBattleAsPlayerButton;
  Ref<Button> createBattleAsAudienceButton;
  Ref<Button> closeButton;
};

struct RegulationSetting {
  std::vector<::common::CustomRule> rules;
  bool isAudience = false;  // the host only watches
};

// The host of a new room chooses its rules. Answers with nothing if the player goes back.
class RegulationSettingDialogPresenter final
    : public AwaitUnitPresenter<RegulationSettingDialogView, Unit, std::optional<RegulationSetting>> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void Create(bool isAudience);
};

}  // namespace Qel
