#pragma once

#include "battle/hud/HudParts.h"
#include "battle/session/StateBattle.h"

namespace Qel {

// The place of the battle's messages. It lists none: chat is shown in balloons, so the panel stays empty.
class UIBattleMessageLog final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void SetEnable(bool enable, UI::DisableFlag reason) { root->SetActive(Allow(disableFlag, enable, reason)); }
  // Whether the entry is a phrase from one of the viewed player's team mates.
  bool IsTeamMemberChat(const StateBattle::MessageLog& messageLog) const;

  Ref<StateBattle> battle;

 private:
  Ref<SceneObject> root;
  UI::DisableFlag disableFlag = UI::DisableFlag::None;
};

}  // namespace Qel
