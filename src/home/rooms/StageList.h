#pragma once

#include "proto/tables/Forward.h"
#include "ui/framework/lists/RowList.h"

namespace Qel {

class Button;
class Text;

struct StageChoice {
  const ::StageData::Item* stage = nullptr;
  bool isSelected = false;
};

// One row of the stage list: the stage's name, how many play there, and a line about it.
class StageView final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const StageChoice& choice);
  int32_t StageId() const { return stageId; }

  Ref<Button> btnSelect;

 private:
  Ref<Text> txtStageName;
  Ref<Text> txtCaption;
  Ref<SceneObject> imgSelected;

  int32_t stageId = 0;
};

// A list of stages, of which one at most is chosen.
class StageList final : public RowList<StageChoice, StageView> {
 public:
  Event<const ::StageData::Item*> OnItemSelected;

 private:
  void OnCreate() override;
  void SelectStage(int32_t stageId);
};

}  // namespace Qel
