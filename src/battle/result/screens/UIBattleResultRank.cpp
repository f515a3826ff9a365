#include "battle/result/screens/UIBattleResultRank.h"

#include "audio/SoundManager.h"
#include "battle/protocol/records/BattleResult.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Numbers.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/BattleRank.pb.h"

namespace Qel {
namespace {

const Registered<UIBattleResultRank, UIBattleResultRankItem> rankClasses;

constexpr float RankGaugeSeconds = 2;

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
  f("entranceSeconds", entranceSeconds);
  f("imageRankGauge", imageRankGauge);
  f("imageRankIcon", imageRankIcon.image);
  f("textRankName", textRankName);
  f("textBattleRankPointValue", textBattleRankPointValue);
  f("txtPoint", txtPoint);
  f("animUp", animUp);
  f("animDown", animDown);
  f("animRankUp", animRankUp);
  f("animRankDown", animRankDown);
  f("reportItemTemplate", reportItemTemplate);
}

void UIBattleResultRank::CreateReports(const Packet::PlayerResult& result) {
  using std::to_string;
  const int32_t alive = Floor(result.isDead ? result.deadTime : BattleParams().teamBattle.robberyPhaseTime);
  const std::pair<int32_t, std::string> reports[] = {
      {KeyHash("REPORT_KNOCK_OUTS"), to_string(result.killNum)},
      {KeyHash("REPORT_MOST_GOLD"), Money(result.highestGold)},
      {KeyHash("REPORT_TIME_ALIVE"), fmt::format("{}:{:02}", alive / 60, alive % 60)},
      {KeyHash("REPORT_DAMAGE"), to_string(result.totalDoDamage)},
      {KeyHash("REPORT_GOLD_DROPPED"), to_string(result.enemyDroppedGold)},
      {KeyHash("REPORT_ACTIONS"), to_string(result.gangActionUsedCount)},
      {KeyHash("REPORT_SKILLS"), to_string(result.gangSkillUsedCount)},
      {KeyHash("REPORT_CARDS"), to_string(result.bulletUsedCount)},
      {KeyHash("REPORT_MELEE"), to_string(result.meleeAttackCount)},
      {KeyHash("REPORT_HEAD_SHOTS"), to_string(result.headShotCount)},
      {KeyHash("REPORT_RECOVERY"), to_string(Floor(result.totalRecovery))},
      {KeyHash("REPORT_ATMS"), to_string(result.atmDestroyedCount)},
      {KeyHash("REPORT_TARGETS"), to_string(result.transportCarDestroyedCount)},
      {KeyHash("REPORT_DRONES"), to_string(result.droneKillNum)},
      {KeyHash("REPORT_ELITES"), to_string(result.eliteKillNum)},
      {KeyHash("REPORT_DODGES"), to_string(result.dodgeCount)},
      {KeyHash("REPORT_LOW_HEALTH"), to_string(result.shieldBreakCount)},
      {KeyHash("REPORT_DISTANCE"), to_string(Floor(result.movedDistance)) + "m"},
  };
  for (const auto& [titleKey, value] : reports) {
    const Ref<SceneObject> row = Instantiate(*reportItemTemplate, reportItemTemplate->Parent());
    row->Get<UIBattleResultRankItem>()->SetText(TextOf(TextType::TextUIBattle, titleKey), value);
    row->SetActive(true);
  }
}

void UIBattleResultRank::SetupBattleRankInfos(int32_t pointsBefore, int32_t pointsAfter) {
  beforeRankPoint = pointsBefore;
  targetRankPoint = pointsAfter;
  const int64_t change = int64_t(pointsAfter) - pointsBefore;
  textBattleRankPointValue->SetText(change == 0 ? "0" : fmt::format("{:+}", change));
  ShowPoints(pointsBefore);
}

bool UIBattleResultRank::ShowPoints(int32_t points) {
  const auto* reached = BattleRankCatalog::I()->GetByCumulativePoint(points);
  const ::BattleRank::Item& rank = reached ? *reached : BattleRankCatalog::I()->GetInitialRank();
  const ::BattleRank::Item* next = BattleRankExt::GetNextRank(rank);
  const int64_t progress = std::max<int64_t>(0, int64_t(points) - rank.uppoint());
  const int64_t span = next ? next->uppoint() - rank.uppoint() : 0;
  imageRankGauge->SetFillAmount(span > 0 ? float(progress) / float(span) : 1);
  txtPoint->SetText(!next ? std::to_string(progress) : span > 0 ? fmt::format("{}/{}", progress, span) : "");

  if (std::exchange(prevRankId, rank.id()) == rank.id()) return false;
  imageRankIcon.Load(BattleRankExt::ImageFilePath(rank, false));
  textRankName->SetText(BattleRankExt::Title(rank));
  return true;
}

Task<> UIBattleResultRank::PlayContent() {
  if (targetRankPoint == beforeRankPoint) co_return;
  if (entranceSeconds > 0) co_await NextTime(entranceSeconds);
  const bool isUp = targetRankPoint > beforeRankPoint;
  (isUp ? animUp : animDown)->SetActive(true);
  PlayGaugeSound(isUp ? "Sound/SE/Battle/se_battle_resalt_guage_up" : "Sound/SE/Battle/se_battle_resalt_guage_down");
  for (double share = 0; share < 1;) {
    co_await NextFrame();
    share = std::min(1.0, share + Time::Delta() / RankGaugeSeconds);
    if (!ShowPoints(int32_t(std::floor(std::lerp(double(beforeRankPoint), double(targetRankPoint), share))))) continue;
    Restart(isUp ? *animRankUp : *animRankDown);
    SoundManager::I()->PlaySe(isUp ? "Sound/SE/Battle/se_battle_resalt_rank_up"
                                   : "Sound/SE/Battle/se_battle_resalt_rank_down");
  }
  StopGaugeSound();
}

}  // namespace Qel
