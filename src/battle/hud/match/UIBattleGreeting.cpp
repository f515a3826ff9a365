#include "battle/hud/match/UIBattleGreeting.h"

#include "battle/client/BattleClient.h"
#include "battle/player/roles/PlayerClient.h"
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
  f("face", face.image);
  f("name", name);
}

void UIBattleGreeting::Fields(FieldVisitor& f) {
  MatchView::Fields(f);
  f("rootFlight", rootFlight);
  f("textStageName", textStageName);
  f("textStageSubTitle", textStageSubTitle);
  f("textSystem", textSystem);
  f("textMusicTelop", textMusicTelop);
  f("textRules", textRules);
  f("textRuleMarqueeSpeed", textRuleMarqueeSpeed);
  f("teamSlots", teamSlots);
  f("rootWanted", rootWanted);
  f("textUserName", textUserName);
  f("imageWanted", imageWanted.image);
  f("imageRankIcon", imageRankIcon.image);
}

void UIBattleGreeting::FrameStep() {
  if (!IsShown() || !Rule()) return;
  if (!std::exchange(isStageShown, true)) {
    ShowStage();
    ShowWantedPlayer();
  }
  rootFlight->SetActive(Rule()->TeamProgress() == TeamSurvivalProgress::StartEvent);
  ShowTeam();
  ShowCounts();
  ScrollRules();
}

void UIBattleGreeting::ShowStage() {
  textStageName->SetText(StageDataExt::Name(*battle->stageData));
  textStageSubTitle->SetText(StageDataExt::Caption(*battle->stageData));
  const bool isDeliveryMode = AccountManager::I()->config.sound.isDeliveryMode;
  const auto* music = BgmCatalog::I()->FindById(isDeliveryMode ? battle->regulation.bgmId2 : battle->regulation.bgmId);
  textMusicTelop->SetText(music ? fmt::format("♪ {}  {}", music->title(), music->artist()) : "");
}

void UIBattleGreeting::ShowWantedPlayer() {
  const Battle::Regulation& regulation = battle->regulation;
  const auto* gang = Game::CharacterRoster::GetRecordById(Game::CharacterId{regulation.popularPlayerGangId});
  rootWanted->SetActive(gang != nullptr);
  if (!gang) return;
  textUserName->SetText(regulation.popularPlayerName);
  imageWanted.Load(gang->WantedImagePath());
  if (const auto* rank = BattleRankCatalog::I()->FindById(regulation.popularPlayerBattleRankId)) {
    imageRankIcon.Load(BattleRankExt::ImageFilePath(*rank, true));
  }
}

void UIBattleGreeting::ShowTeam() {
  const Ref<PlayerShared> viewed = ViewedPlayer();
  auto slot = teamSlots.begin();
  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    if (slot == teamSlots.end() || !viewed) return;
    if (!player || player->IsEnemy() || player->teamId != viewed->teamId) continue;
    if (slot->player.Get() != player.Get()) {
      slot->player = player;
      slot->root->SetActive(true);
      slot->name->SetText(player->userData.name);
      if (const auto* gang = player->userData.characterCustomData->Record()) slot->face.Load(gang->PortraitImagePath());
    }
    ++slot;
  }
}

void UIBattleGreeting::ShowCounts() {
  const std::pair counts(Ceil(Rule()->timeOfStartCountDown.Value().value), Rule()->totalPlayerCount.Value().value);
  if (std::exchange(shownCounts, counts) == counts) return;
  textSystem->SetText(FormatText(
      TextType::TextUIBattle, KeyHash("GREETING_COUNTDOWN"),
      std::array{FormatArgument(counts.first), FormatArgument(counts.second), FormatArgument(Rule()->PlaceCount())}));
}

void UIBattleGreeting::ScrollRules() const {
  for (const Ref<RectTransform>& text : textRules) {
    const float width = text->Size().x;
    Vec2 position = text->AnchoredPosition();
    position.x =
        LimitLoopFloat(position.x + textRuleMarqueeSpeed * Time::Delta(), -width, float(textRules.size() - 1) * width);
    text->SetAnchoredPosition(position);
  }
}

}  // namespace Qel
