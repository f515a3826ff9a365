/*
 * Keeps the choice in the list's data rather than in the rows. A press on a row rewrites
 * isSelected in every entry, redraws through Refresh and then reports the stage through
 * OnItemSelected.
 */
#include "home/rooms/StageList.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "proto/tables/StageData.pb.h"

namespace Qel {

namespace {
const Registered<StageView, StageList> registered;
}

void StageView::Fields(FieldVisitor& f) {
  f("btnSelect", btnSelect);
  f("txtStageName", txtStageName);
  f("txtCaption", txtCaption);
  f("imgSelected", imgSelected);
}

void StageView::Show(const StageChoice& choice) {
  const ::StageData::Item& stage = *choice.stage;
  stageId = stage.id();
  object->name = fmt::format("Stage{}", stageId);  // for input scripts
  // The bracket holds the whole head count: 2 teams of 3 players show as [6].
  txtStageName->SetText(fmt::format("{}   [{}]", StageDataExt::Name(stage), stage.teamnum() * stage.playernum()));
  txtCaption->SetText(StageDataExt::Caption(stage));
  imgSelected->SetActive(choice.isSelected);
}

void StageList::OnCreate() {
  RowList::OnCreate();
  // The id is read at the press, because Show can give the row another stage later.
  onRowMade.Add(
      this, [this](StageView& row) { row.btnSelect->onClick.Add(&row, [this, &row] { SelectStage(row.StageId()); }); });
}

// An id that no entry has clears the choice and reports null.
void StageList::SelectStage(int32_t stageId) {
  const ::StageData::Item* selected = nullptr;
  for (int index = 0; index < Data().Count(); ++index) {
    StageChoice& choice = Data()[index].value;
    choice.isSelected = choice.stage->id() == stageId;
    if (choice.isSelected) selected = choice.stage;
  }
  Refresh();
  OnItemSelected(selected);
}

}  // namespace Qel
