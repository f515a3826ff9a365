/*
 * Lists the stages on offer and turns the chosen one, together with the button pressed, into a
 * request for a room or a regulation for an offline battle. The input decides which group of
 * buttons is seen, the online or the offline one. Both groups depend on selectedStage, which
 * OnSelectStage alone sets, and their actions read it without a test. That is why the same method
 * also decides whether they can be pressed.
 */
#include "home/rooms/CustomRoomCreate.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/rooms/StageList.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/StageData.pb.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {

namespace {

const Registered<CustomRoomCreateView, CustomRoomCreatePresenter> registered;

// A team battle against bots, with the logged-in player on the greeting's wanted poster.
Battle::Regulation OfflineMatchOn(int32_t stageId, ParticipantType participantType) {
  const ::common::User& user = UserManager::I()->User();
  const ::common::Character& gang = UserManager::I()->GetMainCharacter();
  return {.rule = Battle::Rule::TeamSurvival,
          .participantType = participantType,
          .stageId = stageId,
          .popularPlayerName = user.profile().name(),
          .popularPlayerGangId = gang.id(),
          .popularPlayerLook = ProtocolEx::ToBattle(gang),
          .popularPlayerBattleRankId = user.battlerank().rankid()};
}

}  // namespace

void CustomRoomCreateView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("stageList", stageList);
  f("txtStageId", txtStageId);
  f("rootUnpaidHint", rootUnpaidHint);
  f("btnCreate", btnCreate);
  f("btnCreateAsAudience", btnCreateAsAudience);
  f("btnOfflineTrial", btnOfflineTrial);
  f("btnOfflineAudience", btnOfflineAudience);
  f("btnOfflineBattle", btnOfflineBattle);
  f("btnCancel", btnCancel);
}

void CustomRoomCreatePresenter::Setup() {
  const bool isOnline = input == CustomRoomCreateForm::Online;
  // Switches the whole row and not only the number in it.
  view->txtStageId->object->Parent()->SetActive(isOnline);
  view->rootUnpaidHint->SetActive(!isOnline);
  for (const Ref<Button>& button : {view->btnCreate, view->btnCreateAsAudience}) button->object->SetActive(isOnline);
  for (const Ref<Button>& button : {view->btnOfflineTrial, view->btnOfflineAudience, view->btnOfflineBattle}) {
    button->object->SetActive(!isOnline);
  }

  view->btnCreate->onClick.Add(this, [this] { Submit(ParticipantType::Player); });
  view->btnCreateAsAudience->onClick.Add(this, [this] { Submit(ParticipantType::Audience); });
  // A trial names only its rule and stage. The other fields of the regulation keep their defaults,
  // unlike in the battles that GoOffline starts.
  view->btnOfflineTrial->onClick.Add(
      this, [this] { handler.OnOffline({.rule = Battle::Rule::Trial, .stageId = selectedStage->id()}); });
  view->btnOfflineAudience->onClick.Add(this, [this] { GoOffline(ParticipantType::Audience); });
  view->btnOfflineBattle->onClick.Add(this, [this] { GoOffline(ParticipantType::Player); });
  view->btnCancel->onClick.Add(this, &CustomRoomCreatePresenter::OnPressBackKey);
  view->OnViewClosed.Add(this, [this] {
    // The handler is told first, while this presenter is still held. After Release nothing here
    // may touch it any more.
    handler.OnClosed();
    UIManagerExtension::Release(this);
  });
  view->stageList->OnItemSelected.Add(this, &CustomRoomCreatePresenter::OnSelectStage);
  // Puts the screen into its first state: no number, and no start button that can be pressed.
  // Without this call the buttons would keep the state they were laid out with, although there is
  // no stage yet.
  OnSelectStage(nullptr);
}

LoadSet CustomRoomCreatePresenter::RequiredMasterData() const {
  return {StageDataCatalog::I(), Texts(TextType::TextStage)};
}

Task<> CustomRoomCreatePresenter::Prepare() {
  std::vector<StageChoice> choices;
  for (const ::StageData::Item* stage : StageDataCatalog::I()->List()) {
    // The display value is both a switch and a place in the list. Zero leaves the stage out, and
    // the rest are sorted upwards by it. Values of 2, 0, 1 and 2 give the third stage, then the
    // first, then the fourth, because the stable sort keeps the catalog's order among equals.
    if (stage->display() != 0) choices.push_back({.stage = stage});
  }
  std::ranges::stable_sort(choices, {}, [](const StageChoice& choice) { return choice.stage->display(); });
  view->stageList->SetRows(std::move(choices));
  return {};
}

void CustomRoomCreatePresenter::OnSelectStage(const ::StageData::Item* stage) {
  // Only the pointer is kept, so the item must stay where it is for as long as it is selected.
  selectedStage = stage;
  view->txtStageId->SetText(stage ? std::to_string(stage->id()) : "");
  for (const Ref<Button>& button : {view->btnCreate, view->btnCreateAsAudience, view->btnOfflineTrial,
                                    view->btnOfflineAudience, view->btnOfflineBattle}) {
    button->SetInteractable(stage != nullptr);
  }
}

void CustomRoomCreatePresenter::Submit(ParticipantType participantType) const {
  ::Home::CreateCustomRoom::Req request;
  // Needs a selected stage, which holds because the buttons that lead here cannot be pressed
  // without one. The request carries the stage and the role, and its custom rules stay unset.
  request.set_stageid(selectedStage->id());
  request.set_audience(participantType == ParticipantType::Audience);
  handler.OnSubmit(request);
}

void CustomRoomCreatePresenter::GoOffline(ParticipantType participantType) const {
  // The same condition holds here: the stage is read without a test, and only an enabled button
  // gets this far.
  handler.OnOffline(OfflineMatchOn(selectedStage->id(), participantType));
}

}  // namespace Qel
