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
}

void StageView::SetData(const ::StageData::Item& stage) const {
  txtStageName->SetText(fmt::format("{}   [{}]", StageDataExt::Name(stage), stage.teamnum() * stage.playernum()));
  txtCaption->SetText(StageDataExt::Caption(stage));
}

void StageListItemViewsHolder::CollectViews() {
  SimpleItemViewsHolder::CollectViews();
  stage = root->object->Get<StageView>();
  selected = root->object->FindChild("ImageCursor");
}

void StageList::OnCreateViewsHolder(ItemViewsHolder& row) {
  row.stage->btnSelect->onClick.Add(&row, [this, &row] { Select(row.itemIndex); });
}

void StageList::UpdateViewsHolder(ItemViewsHolder& row, const ItemModel& model) {
  row.root->object->name = fmt::format("Stage{}", model.stage->id());  // for input scripts
  row.stage->SetData(*model.stage);
  row.selected->SetActive(model.selected);
}

void StageList::SelectStage(int32_t stageId) {
  for (int index = 0; index < Data().Count(); ++index) {
    if (Data()[index].stage->id() == stageId) return Select(index);
  }
}

void StageList::Select(int index) {
  if (index < 0) return;
  if (currentSelectedIndex >= 0 && currentSelectedIndex < Data().Count()) Data()[currentSelectedIndex].selected = false;
  currentSelectedIndex = index;
  Data()[index].selected = true;
  Refresh();
  OnItemSelected(Data()[index]);
}

}  // namespace Qel
