#pragma once

#include <optional>
#include <vector>

#include "battle/session/Regulation.h"
#include "proto/tables/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

// A team battle against bots, with the logged-in player on the greeting's wanted poster.
Battle::Regulation OfflineMatchOn(int32_t stageId, ParticipantType participantType);

// One row of the stage list.
class StageView final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void SetData(const ::StageData::Item& stage) const;

  Ref<Button> btnSelect;
  Ref<SceneObject> imageCursor;

 private:
  Ref<Text> txtStageName;
  Ref<Text> txtCaption;
};

// The list of stages, above the ways to enter one.
class CustomRoomCreateView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> templateStage;  // its parent is the list
  Ref<Button> btnOfflineTrial;
  Ref<Button> btnOfflineAudience;
  Ref<Button> btnOfflineBattle;
  Ref<Button> btnCancel;
};

// Lets the player pick a stage, and practise, watch or fight there offline. It answers with that battle, or with none.
class CustomRoomCreatePresenter final
    : public AwaitUnitPresenter<CustomRoomCreateView, Unit, std::optional<Battle::Regulation>> {
 public:
  void OnPressBackKey() override { CloseWith(std::nullopt); }

 private:
  void Setup() override;
  LoadSet RequiredMasterData() const override;
  Task<> Prepare() override;
  void AddRow(const ::StageData::Item& stage);
  // Nothing can be started while the id is 0.
  void Select(int32_t stageId);

  std::vector<std::pair<int32_t, Ref<StageView>>> rows;  // with their stages' ids
  int32_t selectedStageId = 0;
};

}  // namespace Qel
