/*
 * Shows how a battle changed the player's rank points, next to a list of battle statistics.
 * CreateReports builds the rows, and SetupBattleRankInfos stores the old and new points and draws
 * the gauge at the old ones. UpdateAnimation waits for the entrance and the director's timeline,
 * then calls UpdateBattleRankGauge with a growing share of the way. That method derives the rank
 * from the points shown at the moment and reports when it differs from the last one, upon which
 * PlayRankChange announces it. The points have to be set up before the gauge state begins.
 */
#include "battle/result/screens/UIBattleResultRank.h"

#include "audio/SoundManager.h"
#include "battle/protocol/records/BattleResult.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Numbers.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/common.pb.h"
#include "proto/tables/BattleRank.pb.h"

namespace Qel {
namespace {

const Registered<UIBattleResultRank, UIBattleResultRankItem> rankClasses;

// What a change of the points sounds like.
struct AnimationSe {
  const char* up;
  const char* down;
};
constexpr AnimationSe gaugeAnimationSes{"Sound/SE/Battle/se_battle_resalt_guage_up",
                                        "Sound/SE/Battle/se_battle_resalt_guage_down"};
constexpr AnimationSe rankAnimationSes{"Sound/SE/Battle/se_battle_resalt_rank_up",
                                       "Sound/SE/Battle/se_battle_resalt_rank_down"};

::common::BattleRank RankRecord(int32_t rankId, int32_t point) {
  ::common::BattleRank rank;
  rank.set_rankid(rankId);
  rank.set_point(point);
  // The presets name no best rank, so the current one is entered; SetupBattleRankInfos reads only
  // the id and the points.
  rank.set_bestrankid(rankId);
  return rank;
}

}  // namespace

void UIBattleResultRankItem::Fields(FieldVisitor& f) {
  f("textTitle", textTitle);
  f("textValue", textValue);
}

void UIBattleResultRankItem::SetText(const std::string& title, const std::string& value) const {
  textTitle->SetText(title);
  textValue->SetText(value);
}

void UIBattleResultRank::Fields(FieldVisitor& f) {
  UIBattleResultBase::Fields(f);
  f("directorRankAnimation", directorRankAnimation);
  f("imageRankGauge", imageRankGauge);
  f("imageRankIcon", imageRankIcon.image);
  f("textRankName", textRankName);
  f("textBattleRankPointValue", textBattleRankPointValue);
  f("txtPoint", txtPoint);
  f("animUp", animUp);
  f("animDown", animDown);
  f("animatorRankUp", animatorRankUp);
  f("animatorDown", animatorDown);
  f("animatorRankChange", animatorRankChange);
  f("textRankChange", textRankChange);
  f("reportItemTemplate", reportItemTemplate);
  f("offlineDebug", offlineDebug);
}

void UIBattleResultRank::SetupInternal() {
  // The row template stays hidden for good; CreateReports switches on its copies instead.
  for (const auto& hidden : {animUp, animDown, animatorRankUp, animatorDown, animatorRankChange, reportItemTemplate})
    hidden->SetActive(false);
  ChangeAnimationState(AnimState::Idle_BeforeShow);
}

// Pairs each title with a finished text, then copies the template once per pair beside the
// template itself. Rows from an earlier call are not removed, so a second call adds a second set.
void UIBattleResultRank::CreateReports(const Packet::PlayerResult& result) {
  using std::to_string;
  using enum TextUIBattle;
  // A survivor is credited with the whole robbery phase. The seconds are cut to whole ones before
  // they are split: 125.7 becomes 125 and reads "2:05". Minutes are not carried into hours.
  const int32_t alive = Floor(result.isDead ? result.deadTime : BattleParams().teamBattle.robberyPhaseTime);
  const std::pair<TextUIBattle, std::string> reports[] = {
      {REPORT_KNOCK_OUTS, to_string(result.killNum)},
      {REPORT_MOST_GOLD, Money(result.highestGold)},
      {REPORT_TIME_ALIVE, fmt::format("{}:{:02}", alive / 60, alive % 60)},
      {REPORT_DAMAGE, Money(result.totalDoDamage)},
      {REPORT_GOLD_DROPPED, Money(result.enemyDroppedGold)},
      {REPORT_ACTIONS, to_string(result.gangActionUsedCount)},
      {REPORT_SKILLS, to_string(result.gangSkillUsedCount)},
      {REPORT_CARDS, to_string(result.bulletUsedCount)},
      {REPORT_MELEE, to_string(result.meleeAttackCount)},
      {REPORT_HEAD_SHOTS, to_string(result.headShotCount)},
      {REPORT_RECOVERY, to_string(Floor(result.totalRecovery))},
      {REPORT_ATMS, to_string(result.atmDestroyedCount)},
      {REPORT_TARGETS, to_string(result.transportCarDestroyedCount)},
      {REPORT_DRONES, to_string(result.droneKillNum)},
      {REPORT_ELITES, to_string(result.eliteKillNum)},
      {REPORT_DODGES, to_string(result.dodgeCount)},
      {REPORT_LOW_HEALTH, to_string(result.shieldBreakCount)},
      {REPORT_DISTANCE, to_string(Floor(result.movedDistance)) + "m"},
  };
  for (const auto& [title, value] : reports) {
    const Ref<SceneObject> row = Instantiate(*reportItemTemplate, reportItemTemplate->Parent());
    row->Get<UIBattleResultRankItem>()->SetText(TextOf(title), value);
    row->SetActive(true);
  }
}

void UIBattleResultRank::SetupBattleRankInfos(const ::common::BattleRank& before, const ::common::BattleRank& after) {
  // Both ids are checked before any field changes, so a failure leaves the previous setup intact.
  // The ids serve only this check; the rank on show is looked up by points.
  for (const int32_t id : {before.rankid(), after.rankid()}) {
    if (!BattleRankCatalog::I()->FindById(id)) throw std::out_of_range(fmt::format("there is no battle rank {}", id));
  }
  beforeRankPoint = before.point();
  targetRankPoint = after.point();
  // Widened first, because the difference of two 32-bit values may not fit into 32 bits.
  const int64_t change = int64_t(targetRankPoint) - beforeRankPoint;
  rankChangeMode = change > 0 ? RankChangeMode::Up : change < 0 ? RankChangeMode::Down : RankChangeMode::None;
  // The format puts a sign before gains and losses, as in "+50" and "-50"; zero is handled apart,
  // since it would read "+0".
  textBattleRankPointValue->SetText(change == 0 ? "0" : fmt::format("{:+}", change));
  // Draws the old state and stores its rank in prevRankId. Without this, the first frame of the
  // gauge run would take the old rank for a change and announce it.
  UpdateBattleRankGauge(0);
}

void UIBattleResultRank::SetupBattleRankInfosOffline() {
  // The rank and the points before, and those after.
  constexpr std::array<int32_t, 4> Presets[] = {{101, 0, 101, 50},  {102, 200, 101, 150},  {101, 170, 102, 320},
                                                {101, 90, 101, 10}, {101, 10, 101, 90},    {102, 250, 102, 200},
                                                {101, 0, 101, 0},   {504, 7150, 505, 7210}};
  // A negative number turns into a huge one when cast to size_t, so -1 falls back to the first
  // preset just as 8 does.
  const auto& [rankBefore, pointBefore, rankAfter, pointAfter] =
      Presets[size_t(offlineDebug) < std::size(Presets) ? offlineDebug : 0];
  SetupBattleRankInfos(RankRecord(rankBefore, pointBefore), RankRecord(rankAfter, pointAfter));
}

// Takes everything it shows from the interpolated points, so a run across several ranks shows the
// gauge, name and icon of those it passes. From 200 to 150, a share of 0.5 shows 175 points, and a
// share of 1 lands exactly on 150.
bool UIBattleResultRank::UpdateBattleRankGauge(float share) {
  const auto points = int32_t(std::floor(std::lerp(double(beforeRankPoint), double(targetRankPoint), share)));
  const auto* reached = BattleRankCatalog::I()->GetByCumulativePoint(points);
  // Points for which the catalog finds no rank count towards the initial one.
  const ::BattleRank::Item& rank = reached ? *reached : BattleRankCatalog::I()->GetInitialRank();
  const ::BattleRank::Item* next = BattleRankExt::GetNextRank(rank);
  // The lower limit keeps the gauge from going negative when the initial rank stands in for points
  // below its own start.
  const int64_t progress = std::max<int64_t>(0, int64_t(points) - rank.uppoint());
  // If a rank starts at 200 and the next at 500, 320 points give 120 of 300, a fill of 0.4 and the
  // text "120/300". The top rank has no next one, so it shows a full gauge and the bare progress.
  const int64_t span = next ? next->uppoint() - rank.uppoint() : 0;
  imageRankGauge->SetFillAmount(span > 0 ? float(progress) / float(span) : 1);
  txtPoint->SetText(!next ? std::to_string(progress) : span > 0 ? fmt::format("{}/{}", progress, span) : "");

  // It may come to rest exactly on the border.
  if (share > 0 && progress == 0 && rankChangeMode == RankChangeMode::Down) animatorDown->SetActive(true);

  // Storing the new id while comparing the old one reports each change once. The icon and the name
  // are loaded only then, not in each frame of the run.
  if (std::exchange(prevRankId, rank.id()) == rank.id()) return false;
  imageRankIcon.Load(BattleRankExt::ImageFilePath(rank, /*isSmall=*/false));
  textRankName->SetText(BattleRankExt::Title(rank));
  return true;
}

// Runs for each frame in which the gauge has entered another rank, so a large change may call it
// several times. Any mode but Up counts as a fall; None does not get here, as its points stand
// still.
void UIBattleResultRank::PlayRankChange() const {
  const bool isUp = rankChangeMode == RankChangeMode::Up;
  (isUp ? animatorRankUp : animatorDown)->SetActive(true);
  textRankChange->SetText(isUp ? "RANK UP!" : "RANK DOWN");
  Restart(*animatorRankChange);
  SoundManager::I()->PlaySe(isUp ? rankAnimationSes.up : rankAnimationSes.down);
}

void UIBattleResultRank::StartInAnimation() {
  UIBattleResultBase::StartInAnimation();
  ChangeAnimationState(AnimState::UI_In);
}

void UIBattleResultRank::StartOutAnimation() {
  UIBattleResultBase::StartOutAnimation();
  ChangeAnimationState(AnimState::UI_Out);
}

// Only the gauge state with a real change of points has a sound and an up or down effect; all
// other cases stop the sound. The timer restarts so that each state measures its own time.
void UIBattleResultRank::ChangeAnimationState(AnimState next) {
  animState = next;
  animTimeSec = 0;
  if (next != AnimState::RankGauge || rankChangeMode == RankChangeMode::None) return StopGaugeSound();
  const bool isUp = rankChangeMode == RankChangeMode::Up;
  (isUp ? animUp : animDown)->SetActive(true);
  PlayGaugeSound(isUp ? gaugeAnimationSes.up : gaugeAnimationSes.down);
}

void UIBattleResultRank::UpdateAnimation() {
  using enum AnimState;
  if (animState == UI_In && animTimeSec >= ANIM_IN_TIME_SEC) {
    EndInAnimation();
    ChangeAnimationState(Idle_BeforeRankGauge);
  } else if (animState == Idle_BeforeRankGauge && animTimeSec >= directorRankAnimation->Duration()) {
    ChangeAnimationState(RankGauge);
  } else if (animState == RankGauge) {
    // The share is capped at 1, so a long last frame still ends on the new points. They are drawn
    // before the state changes, which lets a border at the very end be announced. With unchanged
    // points the state still takes its full time.
    if (UpdateBattleRankGauge(std::min(1.0f, animTimeSec / GAUGE_FILL_DURATION))) PlayRankChange();
    if (animTimeSec >= GAUGE_FILL_DURATION) ChangeAnimationState(Idle_WaitUserNext);
  } else if (animState == UI_Out && animTimeSec >= ANIM_OUT_TIME_SEC) {
    // The state moves on before EndOutAnimation is called, so this branch cannot match a second
    // time.
    ChangeAnimationState(Finish);
    EndOutAnimation();
  }
}

}  // namespace Qel
