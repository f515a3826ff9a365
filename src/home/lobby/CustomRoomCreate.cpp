#include "home/lobby/CustomRoomCreate.h"

#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "proto/tables/StageData.pb.h"

namespace Qel {

namespace {
const Registered<StageView, CustomRoomCreateView, CustomRoomCreatePresenter> registered;
}

Battle::Regulation OfflineMatchOn(int32_t stageId, ParticipantType participantType) {
  const ::common::User& user = UserManager::I()->User();
  return {.rule = Battle::Rule::TeamSurvival,
          .participantType = participantType,
          .stageId = stageId,
          .popularPlayerName = user.profile().name(),
          .popularPlayerGangId = UserManager::I()->GetMainCharacter().id(),
          .popularPlayerBattleRankId = user.battlerank().rankid()};
}

void StageView::Fields(FieldVisitor& f) {
  f("btnSelect", btnSelect);
  f("imageCursor", imageCursor);
  f("txtStageName", txtStageName);
  f("txtCaption", txtCaption);
}

void StageView::SetData(const ::StageData::Item& stage) const {
  txtStageName->SetText(fmt::format("{}   [{}]", StageDataExt::Name(stage), stage.teamnum() * stage.playernum()));
  txtCaption->SetText(StageDataExt::Caption(stage));
}

void CustomRoomCreateView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("templateStage", templateStage);
  f("btnOfflineTrial", btnOfflineTrial);
  f("btnOfflineAudience", btnOfflineAudience);
  f("btnOfflineBattle", btnOfflineBattle);
  f("btnCancel", btnCancel);
}

LoadSet CustomRoomCreatePresenter::RequiredMasterData() const {
  return {StageDataCatalog::I(), ParamTextCatalog::I()->GetIParam(TextType::TextStage)};
}

Task<> CustomRoomCreatePresenter::Prepare() {
  StageDataCatalog::RowList stages;
  std::ranges::copy_if(StageDataCatalog::I()->List(), std::back_inserter(stages), &::StageData::Item::display);
  std::ranges::stable_sort(stages, {}, &::StageData::Item::display);
  for (const ::StageData::Item* stage : stages) AddRow(*stage);
  Select(0);
  co_return;
}

void CustomRoomCreatePresenter::Setup() {
  view->btnOfflineTrial->onClick.Add(
      this, [this] { CloseWith(Battle::Regulation{.rule = Battle::Rule::Trial, .stageId = selectedStageId}); });
  view->btnOfflineAudience->onClick.Add(
      this, [this] { CloseWith(OfflineMatchOn(selectedStageId, ParticipantType::Audience)); });
  view->btnOfflineBattle->onClick.Add(this,
                                      [this] { CloseWith(OfflineMatchOn(selectedStageId, ParticipantType::Player)); });
  view->btnCancel->onClick.Add(this, &CustomRoomCreatePresenter::OnPressBackKey);
}

void CustomRoomCreatePresenter::AddRow(const ::StageData::Item& stage) {
  const Ref<StageView> row = Instantiate(*view->templateStage, view->templateStage->Parent())->Get<StageView>();
  row->object->name = fmt::format("Stage{}", stage.id());
  row->object->SetActive(true);
  row->SetData(stage);
  row->btnSelect->onClick.Add(this, [this, id = stage.id()] { Select(id); });
  rows.emplace_back(stage.id(), row);
}

void CustomRoomCreatePresenter::Select(int32_t stageId) {
  selectedStageId = stageId;
  for (const auto& [id, row] : rows) row->imageCursor->SetActive(id == stageId);
  for (const Ref<Button>& button : {view->btnOfflineTrial, view->btnOfflineAudience, view->btnOfflineBattle}) {
    button->SetInteractable(stageId != 0);
  }
}

}  // namespace Qel
