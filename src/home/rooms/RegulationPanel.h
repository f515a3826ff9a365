#pragma once

#include <string>
#include <vector>

#include "online/masterdata/LoadSets.h"
#include "proto/common.pb.h"
#include "proto/tables/Forward.h"
#include "ui/framework/lists/RowList.h"

namespace Qel {

struct RegulationRow {
  enum Kind { CategoryHeader, Rule, Stage, GangRestriction };

  Kind kind = CategoryHeader;
  std::string title = {};                    // of a header
  int32_t stageId = 0;                       // of a stage
  const ::BattleRule::Item* rule = nullptr;  // and the next three: of a rule
  bool isOn = false;
  int choice = 0;  // the place of its value among those that the rule offers
  bool canChoose = false;
  bool isEditable = false;
};

// The base of the panel's rows.
class RegulationElement : public Component {
 public:
  virtual void Show(const RegulationRow& row) = 0;

  Event<const RegulationRow&> onChanged;  // by the player
};

// The rules of a private room's battle, under their headings: to be chosen, or only to be read.
class RegulationPanel final : public RowList<RegulationRow, RegulationElement> {
 public:
  static LoadSet RequiredMasterData();
  // The stage is shown above the rules, unless its id is 0.
  void Setup(const std::vector<::common::CustomRule>& settings, int32_t stageId, bool isEditable);
  // The rules that are switched on.
  std::vector<::common::CustomRule> GetRuleSettings() const;

 private:
  void OnCreate() override;
  int KindOf(const RegulationRow& row) const override { return row.kind; }
  void Change(const RegulationRow& row);
};

}  // namespace Qel
