/*
 * Builds the list of battle rules and keeps it in step with the player's edits. Setup turns the
 * rule catalog and the given settings into rows, and an element shows each row according to its
 * kind. A rule's element edits its own copy of the row and reports it through onChanged. Change
 * then writes that copy back into the list, from which GetRuleSettings reads the result.
 */
#include "home/rooms/RegulationPanel.h"

#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "home/rooms/StagePanel.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/BattleRule.pb.h"
#include "proto/tables/GangData.pb.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/PageGroup.h"

namespace Qel {

class RuleCategoryHeader final : public RegulationElement {
 public:
  void Fields(FieldVisitor& f) override { f("categoryNameText", categoryNameText); }
  void Show(const RegulationRow& row) override { categoryNameText->SetText(row.title); }

 private:
  Ref<Text> categoryNameText;
};

class RuleElement final : public RegulationElement {
 public:
  void Fields(FieldVisitor& f) override {
    f("ruleText", ruleText);
    f("checkbox", checkbox);
    f("upDown", upDown);
  }
  void Show(const RegulationRow& row) override {
    // The handlers in OnCreate edit this copy and send it whole, so it has to hold all of the row,
    // including the rule pointer by which Change finds its place.
    shown = row;
    ruleText->SetText(TextOf(TextType::TextBattle, row.rule->title()));
    checkbox->Toggle(row.isOn);
    checkbox->SetInteractable(row.isEditable);
    const std::vector<float> values = BattleRuleExt::Values(*row.rule);
    // A rule without values is only on or off, so its value control is hidden. The labels are
    // cleared first, or showing another row in this element would add to the old ones.
    upDown->object->SetActive(!values.empty());
    upDown->labels.clear();
    for (const float value : values) upDown->labels.push_back(FormatValue(value, row.rule->format()));
    // Set without notifying, so that merely showing a row is not reported as a choice by the
    // player.
    upDown->SetValueWithoutNotify(row.choice);
    upDown->SetInteractable(row.canChoose);
  }

 private:
  void OnCreate() override {
    checkbox->OnToggle.Add(this, [this](bool isOn) {
      // Switching a rule off locks its value but keeps the choice, so switching it on again brings
      // the same value back.
      shown.isOn = shown.canChoose = isOn;
      upDown->SetInteractable(isOn);
      onChanged(shown);
    });
    upDown->onValueChanged.Add(this, [this](int choice) {
      shown.choice = choice;
      onChanged(shown);
    });
  }

  Ref<Text> ruleText;
  Ref<ButtonToggle> checkbox;
  Ref<PageGroup> upDown;
  RegulationRow shown;
};

class RegulationStage final : public RegulationElement {
 public:
  void Fields(FieldVisitor& f) override { f("panel", panel); }
  void Show(const RegulationRow& row) override { panel->Setup(row.stageId); }

 private:
  Ref<StagePanel> panel;
};

// The gangs that could be banned. What is chosen here goes nowhere yet.
class GangRestrictionPanel final : public RegulationElement {
 public:
  void Fields(FieldVisitor& f) override { f("gangIconTemplateToggle", gangIconTemplateToggle); }
  void Show(const RegulationRow& row) override {
    // The icons are made at the first showing and kept; later calls only update whether they
    // respond.
    if (gangs.empty()) AddGangs();
    for (const Gang& gang : gangs) gang.toggle->SetInteractable(row.isEditable);
  }

 private:
  struct Gang {
    Ref<ButtonToggle> toggle;
    PictureSlot icon;
  };

  void AddGangs() {
    const auto all = GangDataCatalog::I()->List();
    std::vector rows(all.begin(), all.end());
    // Gangs with the same display number keep their catalog order, because the sort is stable.
    std::ranges::stable_sort(rows, {}, &::GangData::Item::display);
    SceneObject& original = *gangIconTemplateToggle->object;
    for (const ::GangData::Item* row : rows) {
      const Ref<SceneObject> copy = Instantiate(original, original.Parent());
      copy->SetActive(true);
      Gang& gang = gangs.emplace_back(Gang{copy->Get<ButtonToggle>(), {}});
      gang.icon.image = copy->FindChild("Image Account Icon")->Get<SpriteImage>();
      gang.icon.Load(GangDataExt::CircleImagePath(*row));
    }
    // The template is hidden only after the copying, so that just the copies remain in view.
    original.SetActive(false);
  }

  Ref<ButtonToggle> gangIconTemplateToggle;
  std::vector<Gang> gangs;
};

namespace {

const Registered<RuleCategoryHeader, RuleElement, RegulationStage, GangRestrictionPanel, RegulationPanel> registered;

// The category is an index into the headings, from 0 to 4; category 1, for example, gives the
// battle heading. Any other number makes at() throw, so a new category needs a heading here.
std::string HeadingOf(int32_t category) {
  constexpr std::array Headings = {TextUIBattle::REGULATION_TITLE_BULLET, TextUIBattle::REGULATION_TITLE_BATTLE,
                                   TextUIBattle::REGULATION_TITLE_ROLE, TextUIBattle::REGULATION_TITLE_GANG,
                                   TextUIBattle::REGULATION_TITLE_OTHER};
  return TextOf(Headings.at(category));
}

// The last choice with that value, or the first of all.
int ChoiceOf(const std::vector<float>& values, float value) {
  // The match must be exact. With values 1, 2, 2, 3 and the value 2, the search from the back
  // stops at index 2: rend() - found is 3, less 1. A value that isn't offered gives 0.
  const auto found = std::find(values.rbegin(), values.rend(), value);
  return found == values.rend() ? 0 : int(values.rend() - found) - 1;
}

// Headers, the stage and the gang panel have no rule, hence the null check.
bool IsGangBan(const RegulationRow& row) { return row.rule && row.rule->id() == int(IdBattle::RuleBanGang); }

RegulationRow GangPanel(bool isEditable) { return {.kind = RegulationRow::GangRestriction, .isEditable = isEditable}; }

}  // namespace

LoadSet RegulationPanel::RequiredMasterData() {
  return {BattleRuleCatalog::I(),
          GangDataCatalog::I(),
          StageDataCatalog::I(),
          Texts(TextType::TextBattle),
          Texts(TextType::TextStage),
          Texts(TextType::TextUIBattle),
          Texts(TextType::TextUICustomRoomIdInput)};
}

void RegulationPanel::OnCreate() {
  RowList::OnCreate();
  // Without this link an edit would stay in its element, and GetRuleSettings would return the old
  // state.
  onRowMade.Add(this, [this](RegulationElement& row) { row.onChanged.Add(this, &RegulationPanel::Change); });
}

void RegulationPanel::Setup(const std::vector<::common::CustomRule>& settings, int32_t stageId, bool isEditable) {
  // Each category stands where its first rule does.
  std::vector<std::pair<int32_t, std::vector<RegulationRow>>> categories;
  for (const ::BattleRule::Item* rule : BattleRuleCatalog::I()->List()) {
    if (!rule->usecustombattle()) continue;
    auto category = std::ranges::find(categories, rule->category(), [](const auto& entry) { return entry.first; });
    // The insertion may move the vector's storage, so the iterator it returns replaces the old
    // one.
    if (category == categories.end()) category = categories.insert(category, {rule->category(), {}});
    const auto setting = std::ranges::find(settings, rule->id(), &::common::CustomRule::ruleid);
    const bool isSet = setting != settings.end();
    // This reference points into the category's vector and must not be used once another row has
    // been added.
    const RegulationRow& row = category->second.emplace_back(
        RegulationRow{.kind = RegulationRow::Rule,
                      .rule = rule,
                      .isOn = isSet,
                      .choice = ChoiceOf(BattleRuleExt::Values(*rule), isSet ? setting->value() : rule->defalutvalue()),
                      .canChoose = isEditable,
                      .isEditable = isEditable});
    if (IsGangBan(row) && (!isSet || setting->valid())) category->second.push_back(GangPanel(isEditable));
  }

  std::vector<RegulationRow> rows;
  if (stageId > 0) {
    rows.push_back({.title = TextOf(TextUIBattle::REGULATION_TITLE_STAGE)});
    rows.push_back({.kind = RegulationRow::Stage, .stageId = stageId});
  }
  // Headings are added only now, when each category's rules are complete. The catalog may list
  // categories mixed, and their rules are still gathered under one heading.
  for (auto& [category, rules] : categories) {
    rows.push_back({.title = HeadingOf(category)});
    std::ranges::move(rules, std::back_inserter(rows));
  }
  SetRows(std::move(rows));
}

// The row is found by its rule pointer, which is unique to it, and not by a stored index, because
// the gang panel's coming and going shifts the rows below.
void RegulationPanel::Change(const RegulationRow& changed) {
  const auto& items = Data().Items();
  const int index =
      int(std::ranges::find(items, changed.rule, [](const auto& item) { return item.value.rule; }) - items.begin());
  Data()[index].value = changed;
  if (!IsGangBan(changed)) return;
  // The gang panel stands directly below the rule that bans gangs. Looking there first prevents a
  // second panel, or the removal of some other row, when the rule is reported again without a
  // switch. The count is checked because the rule may be the last row.
  const bool isPanelThere =
      index + 1 < Data().Count() && Data()[index + 1].value.kind == RegulationRow::GangRestriction;
  if (changed.isOn && !isPanelThere) Data().Insert(index + 1, {{.value = GangPanel(changed.isEditable)}});
  if (!changed.isOn && isPanelThere) Data().Remove(index + 1);
}

std::vector<::common::CustomRule> RegulationPanel::GetRuleSettings() const {
  std::vector<::common::CustomRule> settings;
  for (const auto& item : Data().Items()) {
    const RegulationRow& row = item.value;
    // Only rule rows are ever switched on, so this also skips headers, the stage and the gang
    // panel, whose rule pointer is null.
    if (!row.isOn) continue;
    ::common::CustomRule& setting = settings.emplace_back();
    setting.set_ruleid(row.rule->id());
    setting.set_valid(true);
    const std::vector<float> values = BattleRuleExt::Values(*row.rule);
    // Turns the choice back into its value, the reverse of ChoiceOf: choice 2 among 1, 2, 3 gives
    // 3. A rule without values sends none.
    if (!values.empty()) setting.set_value(values.at(row.choice));
  }
  return settings;
}

}  // namespace Qel
