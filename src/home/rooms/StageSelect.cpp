/*
 * Lets the player pick a stage from a scrolling list and closes with its id. Prepare hands the
 * catalog's custom battle stages to the list, and each row draws its stage through a StagePanel. A
 * press on a row closes the screen at once, without a further question.
 */
#include "home/rooms/StageSelect.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "home/rooms/StagePanel.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "proto/tables/StageData.pb.h"
#include "ui/framework/lists/RowList.h"

namespace Qel {

class StageListItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("panel", panel);
    f("selectButton", selectButton);
  }
  void Show(const ::StageData::Item* stage) {
    stageId = stage->id();
    panel->Setup(stageId);
  }
  int32_t StageId() const { return stageId; }

  Ref<Button> selectButton;

 private:
  Ref<StagePanel> panel;
  // -1 until Show has run, which keeps an unfilled row apart from 0, the answer for going back.
  int32_t stageId = -1;
};

class StageSelectList final : public RowList<const ::StageData::Item*, StageListItem> {};

namespace {

const Registered<StageListItem, StageSelectList, StageSelectView, StageSelectPresenter> registered;

}  // namespace

void StageSelectView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("scrollView", scrollView);
  f("closeButton", closeButton);
}

LoadSet StageSelectPresenter::RequiredMasterData() const {
  return {StageDataCatalog::I(), Texts(TextType::TextStage), Texts(TextType::TextUICustomRoomIdInput)};
}

void StageSelectPresenter::Setup() {
  view->closeButton->onClick.Add(this, &StageSelectPresenter::OnPressBackKey);
  // This has to be in place before the list makes its rows, since a row made earlier would get no
  // click handler.
  view->scrollView->onRowMade.Add(this, [this](StageListItem& row) {
    row.selectButton->onClick.Add(&row, [this, &row] { CloseWith(row.StageId()); });
  });
}

Task<> StageSelectPresenter::Prepare() {
  view->scrollView->SetRows(StageDataCatalog::I()->GetCustomBattleStageList(/*isAdmin=*/false));
  return {};
}

}  // namespace Qel
