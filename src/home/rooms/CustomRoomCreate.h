#pragma once

#include "battle/session/Regulation.h"
#include "proto/tables/Forward.h"
#include "ui/framework/screens/Presenter.h"

namespace Home {
class CreateCustomRoom_Req;
}

namespace Qel {

class Button;
class StageList;
class Text;

// The list of stages, above the ways to enter one.
class CustomRoomCreateView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<StageList> stageList;
  Ref<Text> txtStageId;  // its parent is its row
  Ref<SceneObject> rootUnpaidHint;
  Ref<Button> btnCreate;
  Ref<Button> btnCreateAsAudience;
  Ref<Button> btnOfflineTrial;
  Ref<Button> btnOfflineAudience;
  Ref<Button> btnOfflineBattle;
  Ref<Button> btnCancel;
};

// What the stage screen reports to its owner, besides the base's OnClosed.
struct CustomRoomCreateHandler : ViewHandler {
  std::function<void(const ::Home::CreateCustomRoom_Req&)> OnSubmit = [](const auto&) {};
  std::function<void(Battle::Regulation)> OnOffline = [](const auto&) {};
};

enum class CustomRoomCreateForm { Offline, Online };

// Lets the player pick a stage, and either practise, watch or fight there offline, or ask for a room. It only reports
// the choice, and stays open. When it is closed it releases itself.
class CustomRoomCreatePresenter final
    : public BasePresenter<CustomRoomCreateView, CustomRoomCreateForm, CustomRoomCreateHandler> {
 private:
  void Setup() override;
  LoadSet RequiredMasterData() const override;
  Task<> Prepare() override;
  // While the stage is null, as it is at first, nothing can be started.
  void OnSelectStage(const ::StageData::Item* stage);
  void Submit(ParticipantType participantType) const;
  void GoOffline(ParticipantType participantType) const;

  const ::StageData::Item* selectedStage = nullptr;
};

}  // namespace Qel
