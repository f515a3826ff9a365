/*
 * Fills the opening panel and keeps it moving. Setup and SetupWantedPlayer write what stays fixed
 * for the battle, while FrameStep refreshes the rest as long as the view is shown and a rule
 * exists. The team and the countdown text remember what they last showed, so they are written only
 * on a change; the two marquees move in each frame.
 */
#include "battle/hud/match/UIBattleGreeting.h"

#include "battle/client/BattleClient.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/StateBattle.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/RectTransform.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/Bgm.pb.h"
#include "shell/settings/AccountManager.h"

namespace Qel {

namespace {
const Registered<UIBattleGreeting> registered;
}

void UIBattleGreeting::TeamSlot::Fields(FieldVisitor& f) {
  f("root", root);
  f("imageCharaFaceIcon", imageCharaFaceIcon.image);
  f("textPlayerName", textPlayerName);
}

void UIBattleGreeting::Fields(FieldVisitor& f) {
  MatchView::Fields(f);
  f("rootFlight", rootFlight);
  f("textStageName", textStageName);
  f("textStageSubTitle", textStageSubTitle);
  f("textSystem", textSystem);
  f("rootRideBus", rootRideBus);
  f("textRideBusPlayerNum", textRideBusPlayerNum.text);
  f("textRideBusPlayerNumMax", textRideBusPlayerNumMax.text);
  f("aniMusicTelop", aniMusicTelop);
  f("txtMusicTelop", txtMusicTelop);
  f("spdMusicTelop", spdMusicTelop);
  f("textRules", textRules);
  f("textRuleMarqueeSpeed", textRuleMarqueeSpeed);
  f("teamSlots", teamSlots);
  f("rootWanted", rootWanted);
  f("textUserName", textUserName);
  f("imageWanted", imageWanted.image);
  f("imageRankIcon", imageRankIcon.image);
}

void UIBattleGreeting::OnCreate() {
  // Starts the text one window width to the right, so that it runs in from beyond the edge.
  aniMusicTelop->SetAnchoredPosition(aniMusicTelop->AnchoredPosition() + Vec2(aniMusicTelop->Size().x, 0));
}

void UIBattleGreeting::FrameStep() {
  if (!IsShown() || !Rule()) return;
  // ShowRiders uses the controller without a test of its own, so this condition must include it.
  const bool isRiding = Rule()->IsPlaying() && Rule()->busrunController;
  rootFlight->SetActive(!isRiding);
  rootRideBus->SetActive(isRiding);
  if (isRiding) ShowRiders();
  ShowTeam();
  ApplyTimeOfGreeting(Rule()->timeOfStartCountDown.Value().value);
  ScrollRules();
  ScrollMusicTelop();
}

void UIBattleGreeting::Setup() const {
  textStageName->SetText(StageDataExt::Name(*battle->stageData));
  textStageSubTitle->SetText(StageDataExt::Caption(*battle->stageData));
  const bool isDeliveryMode = AccountManager::I()->config.sound.isDeliveryMode;
  // An id that the catalog doesn't know leaves the line empty.
  const auto* music = BgmCatalog::I()->FindById(isDeliveryMode ? battle->regulation.bgmId2 : battle->regulation.bgmId);
  txtMusicTelop->SetText(music ? fmt::format("♪ {}  {}", music->title(), music->artist()) : "");
}

void UIBattleGreeting::SetupWantedPlayer() {
  const Battle::Regulation& regulation = battle->regulation;
  const auto* gang = Game::CharacterRoster::GetRecordById(Game::CharacterId{regulation.popularPlayerGangId});
  // Without a known gang the whole poster is hidden, and the rest is skipped because the picture
  // may need the record.
  rootWanted->SetActive(gang != nullptr);
  if (!gang) return;
  textUserName->SetText(regulation.popularPlayerName);
  // The player's own look goes before the gang's standard picture.
  imageWanted.Load(regulation.popularPlayerLook ? regulation.popularPlayerLook->WantedImagePath()
                                                : gang->WantedImagePath());
  if (const auto* rank = BattleRankCatalog::I()->FindById(regulation.popularPlayerBattleRankId)) {
    imageRankIcon.Load(BattleRankExt::ImageFilePath(*rank, /*isSmall=*/true));
  }
}

// Fills the slots in the order of the client's player list, again in each frame, so mates who are
// loaded later still get one. Mates beyond the last slot are left out.
void UIBattleGreeting::ShowTeam() {
  const Ref<PlayerShared> viewed = ViewedPlayer();
  auto slot = teamSlots.begin();
  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    if (slot == teamSlots.end() || !viewed) return;
    if (player->IsEnemy() || player->teamId != viewed->teamId) continue;
    // Names and portraits are loaded only when the slot's player changes, not in each frame.
    if (slot->player.Get() != player.Get()) {
      slot->player = player;
      slot->root->SetActive(true);
      slot->textPlayerName->SetText(player->userData.name);
      slot->imageCharaFaceIcon.Load(player->userData.characterCustomData->PortraitImagePath());
    }
    ++slot;
  }
}

void UIBattleGreeting::ApplyTimeOfGreeting(float secondsLeft) {
  const std::pair counts(Ceil(secondsLeft), Rule()->totalPlayerCount.Value().value);
  // The pair starts at -1 and -1, which no real count equals, so the first call writes the text.
  if (std::exchange(shownCounts, counts) == counts) return;
  textSystem->SetText(TextOf(TextUIBattle::GREETING_COUNTDOWN, counts.first, counts.second, Rule()->PlaceCount()));
}

// The buses count them, since a client loads only the players nearby.
void UIBattleGreeting::ShowRiders() {
  const BusrunController& run = *Rule()->busrunController;
  int32_t riders = 0;
  // The sum covers all routes: 12 passengers on one and 9 on another show as 21.
  for (int route = 0; route < run.RouteCount(); ++route) riders += run.PassengerCount(route);
  textRideBusPlayerNum.Set(riders);
  textRideBusPlayerNumMax.Set(Rule()->PlaceCount(), "/0");
}

void UIBattleGreeting::ScrollMusicTelop() const {
  Vec2 position = aniMusicTelop->AnchoredPosition();
  // The text starts over once its right end has passed the window's left edge. With a window of
  // 400 and a text of 250 it runs from 400 to -250, which takes about 5.4 seconds at a speed of
  // -120.
  if (position.x + txtMusicTelop->Measure(0).preferred < 0) position.x = aniMusicTelop->Size().x;
  aniMusicTelop->SetAnchoredPosition(position + Vec2(spdMusicTelop * Time::Delta(), 0));
}

void UIBattleGreeting::ScrollRules() const {
  for (const Ref<RectTransform>& text : textRules) {
    const float width = text->Size().x;
    Vec2 position = text->AnchoredPosition();
    // The loop is as long as all the texts together, so the gaps stay even. Three texts of width
    // 200 move between -200 and 400; one that leaves on the left comes back near 400, right behind
    // the last.
    position.x =
        LimitLoopFloat(position.x + textRuleMarqueeSpeed * Time::Delta(), -width, float(textRules.size() - 1) * width);
    text->SetAnchoredPosition(position);
  }
}

}  // namespace Qel
