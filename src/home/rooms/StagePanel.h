#pragma once

#include "engine/scene/Component.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Text;

// A stage: its picture, its name, and a line about it.
class StagePanel final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Throws ParamException for a stage that the tables don't have.
  void Setup(int32_t stageId);

 private:
  PictureSlot stageImage;
  Ref<Text> stageNameText;
  Ref<Text> stageDescText;
};

}  // namespace Qel
