#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "engine/task/Source.h"
#include "proto/Forward.h"

namespace Qel {

class Button;
class DailyLoginBonusChoice;

// The panel of the present box in which the player changes the next day's login bonus.
class DailyLoginBonusChooseDialog final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Shows the panel until the player has decided. Returns the new choice, or nothing if there is none.
  Task<std::optional<int>> Choose(::common::DailyLoginBonus bonus);

 private:
  void OnCreate() override;
  void Close(bool hasDecided);

  Ref<DailyLoginBonusChoice> choice;
  Ref<Button> decideButton;
  Ref<Button> closeButton;

  std::optional<Source<bool>> decision;
};

}  // namespace Qel
