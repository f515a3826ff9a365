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

namespace Qel {

namespace {
const Registered<UIBattleMatchingLobby> registered;
}

void UIBattleMatchingLobby::Fields(FieldVisitor& f) {
  MatchView::Fields(f);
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
  if (const Ref<PlayerShared> viewed = ViewedPlayer(); viewed && viewed != shownPlayer)
    ShowPlayer(*(shownPlayer = viewed));
  textJoinedPlayer.Set(Rule()->totalPlayerCount.Value().value);

  const int32_t seconds = Ceil(Rule()->timeOfGreeting.Value().value);
  const bool isCountingDown = float(seconds) <= BattleParams().teamBattle.startCountdownTime;
  waitJoinPlayerRoot->SetActive(!isCountingDown);
  countdownRoot->SetActive(isCountingDown);
  if (isCountingDown) digits.Set(seconds);
}

void UIBattleMatchingLobby::ShowPlayer(const PlayerShared& player) const {
  textMaxPlayer->SetText(
      FormatText(TextType::TextUIBattle, KeyHash("LOBBY_PLACES"), std::array{FormatArgument(Rule()->PlaceCount())}));
  busRouteRoot->SetActive(bool(Rule()->busrunController));
  const std::string route(1, char('A' + player.busRouteIndex));
  textBusRoute->SetText(
      FormatText(TextType::TextUIBattle, KeyHash("LOBBY_BUS_STOP"), std::array{FormatArgument(route)}));
  battlePointRoot->SetActive(battle->regulation.isBattleModeRank);
  if (battle->regulation.isBattleModeRank) ShowBattlePoints(player.userData.battleRankId);
}

void UIBattleMatchingLobby::ShowBattlePoints(int32_t rankId) const {
  const std::map<int32_t, int32_t>& points = battle->regulation.calculatedBattlePoints;
  const auto lineOf = [&](int32_t place) {
    return FormatText(TextType::TextUIBattle, KeyHash("LOBBY_PLACE_POINTS"),
                      std::array{FormatArgument(place), FormatArgument(points.contains(place) ? points.at(place) : 0)});
  };
  std::string list;
  for (const int32_t place : displayOrders) {
    if (points.contains(place)) list += lineOf(place) + "\n";
  }
  textBattlePoints->SetText(list);
  if (const auto* rank = BattleRankCatalog::I()->FindById(rankId))
    textTargetOrder->SetText(lineOf(rank->ratingtargetorder()));
}

}  // namespace Qel
