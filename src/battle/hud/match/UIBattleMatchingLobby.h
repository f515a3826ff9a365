#pragma once

#include "battle/hud/match/MatchView.h"

namespace Qel {

// The waiting room's panel: the player's bus, how many have joined, what each place is worth, and the count-down.
class UIBattleMatchingLobby final : public MatchView {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  void ShowPlayer(const PlayerShared& player) const;
  void ShowBattlePoints(int32_t rankId) const;

  Ref<SceneObject> busRouteRoot;
  Ref<Text> textBusRoute;
  Ref<SceneObject> waitJoinPlayerRoot;
  NumberText textJoinedPlayer;
  Ref<Text> textMaxPlayer;
  Ref<SceneObject> countdownRoot;
  CountDownDigits digits;
  Ref<SceneObject> battlePointRoot;
  std::vector<int32_t> displayOrders;  // the finishing places whose points are listed
  Ref<Text> textBattlePoints;
  Ref<Text> textTargetOrder;

  Ref<PlayerShared> shownPlayer;
};

}  // namespace Qel
