/*
 * Fills the waiting screen before a team battle. Nothing happens until the view is shown and a
 * rule exists; from then on each frame step updates the joined count and chooses between the
 * waiting text and the countdown. What depends on the viewed player, such as bus stop and rank
 * points, is written when that player changes. Both the numbers and the texts come from the rule,
 * the battle's regulation and the master data.
 */
#include "battle/hud/match/UIBattleMatchingLobby.h"

#include "battle/player/PlayerShared.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/BattleRank.pb.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

namespace {
const Registered<UIBattleMatchingLobby> registered;
}

void UIBattleMatchingLobby::Fields(FieldVisitor& f) {
  MatchView::Fields(f);
  f("directorInAnimation", directorInAnimation);
  f("busRouteRoot", busRouteRoot);
  f("textBusRoute", textBusRoute);
  f("waitJoinPlayerRoot", waitJoinPlayerRoot);
  f("textJoinedPlayer", textJoinedPlayer.text);
  f("textMaxPlayer", textMaxPlayer);
  f("countdownRoot", countdownRoot);
  f("textCountDown", digits.number.text);
  f("battlePointRoot", battlePointRoot);
  f("displayOrders", displayOrders);
  f("textBattlePoints", textBattlePoints);
  f("textTargetOrder", textTargetOrder);
}

void UIBattleMatchingLobby::FrameStep() {
  if (!IsShown() || !Rule()) return;
  const Ref<PlayerShared> viewed = ViewedPlayer();
  // The exchange stores the new player while comparing it with the old, so ShowPlayer runs once
  // per change. A frame without a viewed player leaves the stored one as it is.
  if (viewed && std::exchange(shownPlayer, viewed) != viewed) ShowPlayer(*viewed);
  // Waits for the transition fade to close, as the animation would otherwise start behind it.
  // Later frames merely repeat the activation.
  if (!UIManager::I()->uiTransitionFade->IsOpen()) StartPlayInAnimation();
  textJoinedPlayer.Set(Rule()->totalPlayerCount.Value().value);

  const int32_t seconds = Ceil(Rule()->timeOfGreeting.Value().value);
  // Compares the rounded-up seconds, so the countdown never opens above its start value. With a
  // start of 10, 10.2 seconds left round to 11 and still wait, while 10.0 shows 10.
  const bool isCountingDown = float(seconds) <= BattleParams().teamBattle.startCountdownTime;
  waitJoinPlayerRoot->SetActive(!isCountingDown);
  countdownRoot->SetActive(isCountingDown);
  if (isCountingDown) digits.ChangeCount(seconds);
}

void UIBattleMatchingLobby::ShowPlayer(const PlayerShared& player) const {
  SetMaxPlayerNum(Rule()->PlaceCount());
  // Without a bus ride there is no route to name, and busRouteRoot is left untouched.
  if (Rule()->busrunController) SetBusRouteAndEnable(player.busRouteIndex);
  battlePointRoot->SetActive(battle->regulation.isBattleModeRank);
  if (battle->regulation.isBattleModeRank) {
    SetBattlePointList(battle->regulation.calculatedBattlePoints, player.userData.battleRankId);
  }
}

void UIBattleMatchingLobby::StartPlayInAnimation() const { directorInAnimation->SetActive(true); }

void UIBattleMatchingLobby::SetMaxPlayerNum(int32_t num) const {
  textMaxPlayer->SetText(TextOf(TextUIBattle::LOBBY_PLACES, num));
}

void UIBattleMatchingLobby::SetBusRouteAndEnable(int32_t busRouteIndex) const {
  // Index 0 gives A and 2 gives C; the index must lie between 0 and 25 to yield a letter.
  const std::string letter(1, char('A' + busRouteIndex));
  textBusRoute->SetText(TextOf(TextUIBattle::LOBBY_BUS_STOP, letter));
  busRouteRoot->SetActive(true);
}

// The list follows displayOrders, not the order of the map, and leaves out places without points.
// The fallback of 0 in lineOf therefore matters just for the target place, which is written even
// if the table lacks it.
void UIBattleMatchingLobby::SetBattlePointList(const std::map<int32_t, int32_t>& points, int32_t rankId) const {
  const auto lineOf = [&](int32_t place) {
    return TextOf(TextUIBattle::LOBBY_PLACE_POINTS, place, points.contains(place) ? points.at(place) : 0);
  };
  std::string list;
  for (const int32_t place : displayOrders) {
    if (points.contains(place)) list += lineOf(place) + "\n";
  }
  textBattlePoints->SetText(list);
  const auto* rank = BattleRankCatalog::I()->FindById(rankId);
  // An unknown rank id finds no row, and the target text then keeps what it had.
  if (rank) textTargetOrder->SetText(lineOf(rank->ratingtargetorder()));
}

}  // namespace Qel
