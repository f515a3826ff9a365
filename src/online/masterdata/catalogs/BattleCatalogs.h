#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "online/masterdata/Catalog.h"
#include "online/masterdata/catalogs/IdBattle.h"

// What surrounds a battle: ranks, rules, stages, music and tips.
namespace Qel {

// The battle ranks, always in the order of their points.
class BattleRankCatalog final : public Service<BattleRankCatalog, Catalog<::BattleRank::Store>> {
 public:
  // The first rank for a negative total; null for one from 0 to below the first rank.
  const Item* GetByCumulativePoint(int point) const;
  const Item& GetInitialRank() const;

 private:
  void OnResetItems() override;
};

// The rules of custom battles, with their choices and defaults.
class BattleRuleCatalog final : public Service<BattleRuleCatalog, Catalog<::BattleRule::Store>> {
 public:
  // 0 for a missing rule.
  float GetDefaultValue(IdBattle id) const;
  // `rules` are the ::common::CustomRule records of a room: the first valid one counts, or else the default.
  float GetRuleValue(const auto& rules, IdBattle id) const {
    for (const auto& rule : rules) {
      if (rule.valid() && rule.ruleid() == static_cast<int>(id)) return rule.value();
    }
    return GetDefaultValue(id);
  }

 private:
  void Check(const Item& row) const override;
};

// The battle stages.
class StageDataCatalog final : public Service<StageDataCatalog, Catalog<::StageData::Store>> {
 public:
  // Those on offer now by the server's clock, in display order. One with a date that can't be read is not.
  RowList GetCustomBattleStageList(bool isAdmin) const;
};

using BattleRuleSetCatalog = PlainCatalog<::BattleRuleSet::Store>;
using BgmCatalog = PlainCatalog<::Bgm::Store>;
using TipsCatalog = PlainCatalog<::Tips::Store>;

namespace BattleRankExt {

const std::string& Title(const ::BattleRank::Item& rank);
// Of its tier, as picture names spell it.
std::string_view GetRankName(const ::BattleRank::Item& rank);
std::string ImageFilePath(const ::BattleRank::Item& rank, bool isSmall);
// Null for the highest rank, and for one that the catalogue doesn't hold.
const ::BattleRank::Item* GetNextRank(const ::BattleRank::Item& rank);
// By tier and step, not by points.
bool IsHigher(const ::BattleRank::Item& rank, const ::BattleRank::Item& comparison);
bool IsEqualOrHigher(const ::BattleRank::Item& rank, const ::BattleRank::Item& comparison);

}  // namespace BattleRankExt

namespace BattleRuleExt {

// The values that the player can choose from.
std::vector<float> Values(const ::BattleRule::Item& rule);

}  // namespace BattleRuleExt

namespace StageDataExt {

const std::string& Name(const ::StageData::Item& stage);
const std::string& Caption(const ::StageData::Item& stage);
std::string ImagePath(const ::StageData::Item& stage);

}  // namespace StageDataExt

namespace BgmExt {

std::string ImagePath(const ::Bgm::Item& track);

}  // namespace BgmExt
}  // namespace Qel
