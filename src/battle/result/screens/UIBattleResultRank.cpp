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
  const std::pair<const char*, std::string> reports[] = {
      {"キル数", to_string(result.killNum)},
      {"最高獲得金額", Money(result.highestGold)},
      {"生存時間", fmt::format("{}:{:02}", alive / 60, alive % 60)},
      {"与えたダメージ量", to_string(result.totalDoDamage)},
      {"落とさせた金額", to_string(result.enemyDroppedGold)},
      {"GA使用回数", to_string(result.gangActionUsedCount)},
      {"GS使用回数", to_string(result.gangSkillUsedCount)},
      {"バレット使用回数", to_string(result.bulletUsedCount)},
      {"近接攻撃回数", to_string(result.meleeAttackCount)},
      {"ヘッドショット回数", to_string(result.headShotCount)},
      {"試合中の回復量", to_string(Floor(result.totalRecovery))},
      {"壊したATMの数", to_string(result.atmDestroyedCount)},
      {"破壊したステージ目標の数", to_string(result.transportCarDestroyedCount)},
      {"破壊した極天くんの数", to_string(result.droneKillNum)},
      {"破壊したエリート兵の数", to_string(result.eliteKillNum)},
      {"ステップ回数", to_string(result.dodgeCount)},
      {"体力が低下した回数", to_string(result.shieldBreakCount)},
      {"移動距離", to_string(Floor(result.movedDistance)) + "m"},
  };
  for (const auto& [title, value] : reports) {
    const Ref<SceneObject> row = Instantiate(*reportItemTemplate, reportItemTemplate->Parent());
    row->Get<UIBattleResultRankItem>()->SetText(title, value);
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
