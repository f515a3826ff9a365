#pragma once

#include "battle/hud/match/MatchView.h"
#include "engine/task/Task.h"
#include "proto/enumeration.pb.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

// "3, 2, 1, GO!" over the lobby, under the name of the battle that the team is about to look for.
class TeamBattleCountdown final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Ends when it is over, and goes at once if the caller is cancelled.
  static Task<> Show(::enm::BattleMode mode, UIOwner owner);

 private:
  Task<> Play(::enm::BattleMode mode);

  std::vector<Ref<SceneObject>> battleNames;  // by BattleMode
  CountDownDigits digits;
  Ref<SceneObject> rootCountDown;
  Ref<SceneObject> go;
};

}  // namespace Qel
