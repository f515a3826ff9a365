/*
 * Queues the battle's announcements in lanes, shows the front of each, and warns when the server
 * stops answering. Play just appends to a lane. FrameStep first compares the battle with what it
 * saw last time and posts what has changed, then ages and draws the lanes, so a line posted there
 * can appear in the same frame. The remembered values start at 0 or Invalid, which makes the first
 * report a baseline that announces nothing. Without a battle the queues stand still.
 */
#include "battle/hud/UIBattleAnnounce.h"

#include <ranges>

#include "audio/SoundManager.h"
#include "audio/SoundSettings.h"
#include "battle/client/BattleClient.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Numbers.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<UIBattleAnnounce, UIBattleNetworkCondition> registered;

struct AnnounceRemainTime {
  int32_t sec;
  TextUIBattle text;
  const char* voice;   // once the target is destroyed
  const char* voice2;  // while it stands
};
// Keep the rows of this table and of AnnounceLivingGangNums in ascending order: the searches take
// the first match, which has to be the lowest mark that was crossed.
constexpr AnnounceRemainTime AnnounceRemainTimes[] = {
    {30, TextUIBattle::ANNOUNCE_30_SECONDS, "vo_gc006_timelimit_30s_01", "vo_gc006_timelimit_30s_02_fx"},
    {60, TextUIBattle::ANNOUNCE_1_MINUTE, "vo_gc006_timelimit_1m_01", "vo_gc006_timelimit_1m_02_fx"},
    {120, TextUIBattle::ANNOUNCE_2_MINUTES, "vo_gc006_timelimit_2m_01", "vo_gc006_timelimit_2m_02_fx"},
};
constexpr int32_t RemainTimeTolerance = 5;  // a mark that the clock has jumped past by more is not announced

struct AnnounceLivingGangNum {
  int32_t gangNum;
  const char* voice;
};
constexpr AnnounceLivingGangNum AnnounceLivingGangNums[] = {
    {1, "vo_gc007_survivors_1team_02"}, {2, "vo_gc007_survivors_2team_01"},   {3, "vo_gc007_survivors_3team_01"},
    {5, "vo_gc007_survivors_5team_01"}, {10, "vo_gc007_survivors_10team_01"},
};

std::string Voice(std::string_view name) { return fmt::format("Sound/VOICE/Battle/{}", name); }

}  // namespace

void UIBattleAnnounce::Lane::Fields(FieldVisitor& f) {
  f("root", root);
  f("texts", texts);
  f("lines", lines);
  f("givesWay", givesWay);
}

void UIBattleAnnounce::Fields(FieldVisitor& f) {
  f("small", LaneOf(Type::Small));
  f("large", LaneOf(Type::Large));
  f("liveGang", LaneOf(Type::LiveGang));
  f("causeOfDeath", LaneOf(Type::CauseOfDeath));
}

// Clearing battle stops FrameStep. The manager may already be gone when the battle is torn down,
// hence the check.
void UIBattleAnnounce::Dispose() {
  battle = nullptr;
  if (UIManager::I()) UIManager::I()->Remove(this);
}

void UIBattleAnnounce::Play(Type type, Attr attr, std::string text, std::string voice) {
  const BattleParamSettings::Interface& ui = BattleParams().ui;
  // The order has to follow Type, whose value is the index; announcerTime is for LiveGang.
  const std::array durations{ui.smallAnnounceTime, ui.largeAnnounceTime, ui.announcerTime, ui.deathAnnounceTime};
  Play(type, attr, std::move(text), durations[static_cast<size_t>(type)], std::move(voice));
}

void UIBattleAnnounce::Play(Type type, Attr attr, std::string text, float duration, std::string voice) {
  LaneOf(type).messages.push_back({std::move(text), attr, duration, std::move(voice)});
}

void UIBattleAnnounce::SetEnableAnnounce(Type type, bool enable, UI::DisableFlag reason) {
  Lane& lane = LaneOf(type);
  // Hiding takes effect at once. Showing is left to the next UpdateShowMessages, which knows
  // whether the lane has a message.
  if (!Allow(lane.disableFlag, enable, reason)) lane.root->SetActive(false);
}

// Nothing is posted when the object that caused it can no longer be found. If it is found but is
// no AimTarget, it has no name to give, and the text for an unknown attacker is used.
void UIBattleAnnounce::PlayTeamMemberDeath(const PlayerShared& victim) {
  if (!battle || !victim.causeOfDying) return;
  const auto owner = battle->battleClient->GetObject<NetworkShared>(victim.causeOfDying->ownerObjectId);
  if (!owner) return;
  const Ref<AimTarget> attacker = owner.As<AimTarget>();
  const TextUIBattle key = attacker ? TextUIBattle::DEATH_OF_MEMBER : TextUIBattle::DEATH_OF_MEMBER_UNKNOWN;
  Play(Type::CauseOfDeath, Attr::None, TextOf(key, victim.userData.name, attacker ? attacker->GetOwnerName() : ""));
}

// Many hits in a row give one line: requests during the cooldown are dropped, not queued.
// UpdateRegisterMessages counts the cooldown down.
void UIBattleAnnounce::RequestMessageGreatTreasureChestDamage() {
  if (treasureChestOnDamageAnnounceCoolTimeCount > 0) return;
  treasureChestOnDamageAnnounceCoolTimeCount = SoundManager::I()->CommonSettings().bank.atkBreakVoicePlayCooldownSec;
  Play(Type::LiveGang, Attr::None, TextOf(TextUIBattle::ANNOUNCE_TARGET_ATTACKED),
       Voice("vo_gc003_game_target_damage_01"));
}

void UIBattleAnnounce::ApplyTimeOfRobberyPhase(float remainingSeconds) {
  const int32_t now = Ceil(remainingSeconds);
  const int32_t before = std::exchange(prevBattleTimeSec, now);
  // A mark is due when the clock reaches or passes it. From 61 to 60 the row of 60 matches; from
  // 125 to 118 the row of 120 does, 2 seconds late and within the tolerance. From 130 to 50 the
  // row of 60 matches but is 10 seconds late, so nothing is said.
  const auto mark = std::ranges::find_if(
      AnnounceRemainTimes, [&](const AnnounceRemainTime& row) { return now <= row.sec && row.sec < before; });
  if (mark == std::end(AnnounceRemainTimes) || mark->sec - now > RemainTimeTolerance) return;
  Play(Type::LiveGang, Attr::Time, TextOf(mark->text), Voice(targetDestructed ? mark->voice : mark->voice2));
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_alert_info");
}

void UIBattleAnnounce::ApplyLivingGangNum(int32_t alive) {
  const int32_t before = std::exchange(prevLivingGangNum, alive);
  // A fall from 4 to 2 passes the marks 3 and 2, and the lowest, 2, is announced. A count that
  // stays the same or rises matches no row.
  const auto mark = std::ranges::find_if(AnnounceLivingGangNums, [&](const AnnounceLivingGangNum& row) {
    return alive <= row.gangNum && row.gangNum < before;
  });
  if (mark != std::end(AnnounceLivingGangNums))
    Play(Type::LiveGang, Attr::GangNum, std::to_string(mark->gangNum), Voice(mark->voice));
}

void UIBattleAnnounce::FrameStep() {
  if (!battle) return;
  if (battle->rule && battle->battleClient) UpdateRegisterMessages();
  for (Lane& lane : lanes) UpdateShowMessages(lane);
}

void UIBattleAnnounce::ApplyBattleProgress(TeamSurvivalProgress progress) {
  const TeamSurvivalProgress before = std::exchange(prevProgress, progress);
  // A view that first sees the battle with this phase already running comes from Invalid, and does
  // not announce a start that is over.
  if (progress == TeamSurvivalProgress::PlayingRobberyPhase && before != progress &&
      before != TeamSurvivalProgress::Invalid) {
    Play(Type::LiveGang, Attr::None, TextOf(TextUIBattle::ANNOUNCE_MISSION_START));
  }
}

void UIBattleAnnounce::UpdateRegisterMessages() {
  treasureChestOnDamageAnnounceCoolTimeCount -= Time::Delta();
  ApplyBattleProgress(battle->rule->TeamProgress());
  const ptrdiff_t standing = std::ranges::count_if(battle->battleClient->treasureChests, [](const auto& chest) {
    return chest->IsGreatTreasureChest() && !chest->IsUnlocked();
  });
  // The exchange comes first in the condition, so the new count is stored even when the battle is
  // ending and nothing is announced.
  if (standing < std::exchange(prevGreatTreasureChestNum, standing) && !battle->IsResultStarted() &&
      !battle->IsExiting()) {
    // This stays set, and from now on the time announcements use the other voice.
    targetDestructed = true;
    Play(Type::LiveGang, Attr::None, TextOf(TextUIBattle::ANNOUNCE_TARGET_DESTROYED),
         Voice("vo_gc004_game_target_destroy_01"));
    UIManager::I()->AddAsync(UI::Canvas::Battle, "UI/Battle/UIBattleGameCall Break", this).Ignore();
  }
}

void UIBattleAnnounce::UpdateShowMessages(Lane& lane) const {
  std::deque<Message>& messages = lane.messages;
  // A waiting message cuts the front one short once that has had its minimum time, even if its
  // duration is longer.
  const bool isReplaced =
      lane.givesWay && messages.size() > 1 && messages.front().shownTime >= ShowMessageAtLeastSeconds;
  if (isReplaced) messages.pop_front();
  bool hasChanged = std::erase_if(messages, [](const Message& one) { return one.shownTime >= one.duration; }) > 0;

  // Time runs just for the messages within the lane's lines. Those behind them keep a shownTime of
  // 0 and get their full duration later. Voices start here too, even in a hidden lane, since
  // disableFlag is not looked at until the end.
  const auto shown = messages | std::views::take(lane.lines);
  for (Message& message : shown) {
    message.shownTime += Time::Delta();
    if (std::exchange(message.hasBegun, true)) continue;
    hasChanged = true;
    if (!message.voice.empty()) SoundManager::I()->PlayVoice(message.voice);
  }

  if (hasChanged && !messages.empty()) {
    std::string text;
    for (const Message& message : shown) text += (text.empty() ? "" : "\n") + message.text;
    // The front message picks the balloon for all the lines shown. A lane with a single text uses
    // it for every Attr, as the index is capped at 0.
    const size_t balloon = std::min(static_cast<size_t>(messages.front().attr), lane.texts.size() - 1);
    for (size_t i = 0; i < lane.texts.size(); ++i) lane.texts[i]->object->Parent()->SetActive(i == balloon);
    lane.texts[balloon]->SetText(text);
    if (lane.lines == 1) lane.root->SetActive(false);  // so that it makes its entrance again
  }
  // An emptied lane keeps its old text and is just hidden here.
  lane.root->SetActive(!messages.empty() && !UI::Any(lane.disableFlag));
}

void UIBattleNetworkCondition::Fields(FieldVisitor& f) { f("root", root); }

void UIBattleNetworkCondition::FrameStep() {
  using enum Battle::NetworkCondition;
  const bool isWatched = battle && battle->battleClient && battle->rule && battle->rule->CanViewNetworkCondition();
  // While the battle is not ready or the rule does not allow the view, the condition counts as
  // Normal, which hides the warning.
  const Battle::NetworkCondition condition = isWatched ? battle->battleClient->NetworkCondition().Value() : Normal;
  root->SetActive((condition == NoResponse_Level1 || condition == NoResponse_Level2) && !UI::Any(disableFlag));
}

}  // namespace Qel
