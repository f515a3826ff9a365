#pragma once

#include "proto/tables/Forward.h"
#include "ui/framework/lists/SimpleList.h"

namespace Qel {

class Button;
class Text;

// One row of the stage list: the stage's name, how many play there, and a line about it.
class StageView final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void SetData(const ::StageData::Item& stage) const;

  Ref<Button> btnSelect;

 private:
  Ref<Text> txtStageName;
  Ref<Text> txtCaption;
};

struct StageListItemModel : SimpleItemModel {
  const ::StageData::Item* stage = nullptr;
  bool selected = false;
};

struct StageListItemViewsHolder : SimpleItemViewsHolder {
  void CollectViews() override;

  Ref<StageView> stage;
  Ref<SceneObject> selected;  // the cursor
};

// A list of stages, of which one at most is chosen.
class StageList final : public SimpleList<StageListItemModel, StageListItemViewsHolder> {
 public:
  using ItemModel = StageListItemModel;
  using ItemViewsHolder = StageListItemViewsHolder;

  // As a tap on its row does. A stage that is not listed changes nothing.
  void SelectStage(int32_t stageId);

  Event<const ItemModel&> OnItemSelected;

 private:
  void OnCreateViewsHolder(ItemViewsHolder& row) override;
  void UpdateViewsHolder(ItemViewsHolder& row, const ItemModel& model) override;
  void Select(int index);

  int currentSelectedIndex = -1;
};

}  // namespace Qel
