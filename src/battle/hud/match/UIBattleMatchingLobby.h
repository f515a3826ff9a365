#pragma once

#include <map>

#include "battle/hud/match/MatchView.h"

namespace Qel {

// The waiting room's panel: the player's bus, how many have joined, what each place is worth, and the count-down.
class UIBattleMatchingLobby final : public MatchView {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  void ShowPlayer(const PlayerShared& player) const;
  void StartPlayInAnimation() const;
  void SetMaxPlayerNum(int32_t num) const;
  void SetBusRouteAndEnable(int32_t busRouteIndex) const;
  // `points` are by finishing place.
  void SetBattlePointList(const std::map<int32_t, int32_t>& points, int32_t rankId) const;

  Ref<SceneObject> directorInAnimation;  // it plays when it is first shown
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
