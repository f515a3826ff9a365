/*
 * Answers questions about ranks, custom battle rules and stages, and turns table rows into texts
 * and image paths. Resetting the rank rows puts them in order of points, and the lookups by total,
 * the initial rank and the next rank all count on that order; comparing two ranks uses tier and
 * step instead. A rule row is checked through the same function that later lists its values. The
 * stage list is worked out anew on each call, because it depends on the clock.
 */
#include "online/masterdata/catalogs/BattleCatalogs.h"

#include <fmt/format.h>

#include "online/masterdata/texts/Texts.h"
#include "online/net/ServerDateTime.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/BattleRule.pb.h"
#include "proto/tables/Bgm.pb.h"
#include "proto/tables/StageData.pb.h"

namespace Qel {
namespace {

constexpr int OfferedToAll = 1;
constexpr int OfferedToAdministrators = 2;

}  // namespace

void BattleRankCatalog::OnResetItems() { Reorder(SortedBy(&Item::uppoint)); }

auto BattleRankCatalog::GetByCumulativePoint(int point) const -> const Item* {
  if (point < 0 && !List().empty()) return List().front();
  // With ranks from 0, 100 and 300 points, a total of 250 gives the second one. A total equal to a
  // threshold has reached it.
  return LastReached(List(), [point](const Item* row) { return row->uppoint() <= point; });
}

auto BattleRankCatalog::GetInitialRank() const -> const Item& {
  return Found(List().empty() ? nullptr : List().front(), "initial");
}

float BattleRuleCatalog::GetDefaultValue(IdBattle id) const {
  const Item* rule = FindById(static_cast<int>(id));
  return rule ? rule->defalutvalue() : 0;
}

void BattleRuleCatalog::Check(const Item& row) const {
  CheckIndex("category", row.category(), static_cast<int>(BattleRuleCategory::Other) + 1);
  // The text is thrown away: the call is there so that a pattern that can't format a value fails
  // now, and not when the rule is shown.
  for (const float value : BattleRuleExt::Values(row)) FormatValue(value, row.format());
}

auto StageDataCatalog::GetCustomBattleStageList(bool isAdmin) const -> RowList {
  // Read once, so that all rows are judged at the same moment.
  const DateTime now = ServerDateTime::I()->Now();
  RowList stages = FindAll([&](const Item* row) {
    const auto start = ParseDateTime(row->customstartdate());
    const auto end = ParseDateTime(row->customenddate());
    // An empty date leaves its side of the period open, and both end points count as inside.
    return (row->customdisplay() == OfferedToAll || (isAdmin && row->customdisplay() == OfferedToAdministrators)) &&
           (start ? *start <= now : row->customstartdate().empty()) &&
           (end ? now <= *end : row->customenddate().empty());
  });
  std::ranges::stable_sort(stages, {}, &Item::display);
  return stages;
}

namespace BattleRankExt {

const std::string& Title(const ::BattleRank::Item& rank) { return TextOf(TextType::TextAccount, rank.title()); }

std::string_view GetRankName(const ::BattleRank::Item& rank) {
  switch (rank.rank()) {
    case 1: return "Bronze";
    case 2: return "Silver";
    case 3: return "Gold";
    case 4: return "Platinum";
    default: return "Black";
  }
}

std::string ImageFilePath(const ::BattleRank::Item& rank, bool isSmall) {
  return fmt::format("UI/RankIcon/ui_RankIcon_{}{:02}_{}", GetRankName(rank), rank.category(), isSmall ? "S" : "L");
}

const ::BattleRank::Item* GetNextRank(const ::BattleRank::Item& rank) {
  const auto ranks = BattleRankCatalog::I()->List();
  const auto found = std::ranges::find(ranks, rank.id(), &::BattleRank::Item::id);
  // The distance is 0 for a rank that isn't found and 1 for the last one, so only a larger
  // distance leaves a row to step to.
  return ranks.end() - found > 1 ? *std::next(found) : nullptr;
}

bool IsHigher(const ::BattleRank::Item& rank, const ::BattleRank::Item& comparison) {
  // The step decides only within one tier: (3, 1) is higher than (2, 5).
  return std::pair(rank.rank(), rank.category()) > std::pair(comparison.rank(), comparison.category());
}

bool IsEqualOrHigher(const ::BattleRank::Item& rank, const ::BattleRank::Item& comparison) {
  return !IsHigher(comparison, rank);
}

}  // namespace BattleRankExt

std::vector<float> BattleRuleExt::Values(const ::BattleRule::Item& rule) {
  std::vector values = {rule.value01(), rule.value02(), rule.value03(), rule.value04(), rule.value05(),
                        rule.value06(), rule.value07(), rule.value08(), rule.value09(), rule.value10(),
                        rule.value11(), rule.value12(), rule.value13(), rule.value14(), rule.value15(),
                        rule.value16(), rule.value17(), rule.value18(), rule.value19(), rule.value20()};
  // This must come before the resize, which would take a negative size for a huge one and pad a
  // size above 20 with zeros. The bound is one past the count because using all 20 is allowed. A
  // size of 3 keeps value01 to value03.
  CheckIndex("valueSize", rule.valuesize(), std::ssize(values) + 1);
  values.resize(rule.valuesize());
  return values;
}

namespace StageDataExt {

const std::string& Name(const ::StageData::Item& stage) { return TextOf(TextType::TextStage, stage.name()); }

const std::string& Caption(const ::StageData::Item& stage) { return TextOf(TextType::TextStage, stage.caption()); }

std::string ImagePath(const ::StageData::Item& stage) {
  return fmt::format("UI/StageBanner/Jyrn_Banner_st_{:03}", stage.id());
}

}  // namespace StageDataExt

std::string BgmExt::ImagePath(const ::Bgm::Item& track) {
  return fmt::format("UI/ArtistPhoto/ui_ArtistPhoto_{}", track.id());
}

}  // namespace Qel
