/*
 * Feeds small tables, written as text rows, into the master data catalogues and checks what their
 * lookups give back. The cases sit mostly at the edges: thresholds, missing rows, missing tables,
 * bad values and reloads. The catalogues are shared instances, so each test gives the rows it
 * needs before it asks, and giving rows again replaces the table.
 */
#include <fmt/format.h>

#include "engine/frame/Time.h"
#include "online/masterdata/CharacterMaster.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "proto/common.pb.h"
#include "proto/tables/AccountExp.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/BattleRule.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "proto/tables/BulletSkill.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/NgWord.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ParamClient.pb.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "proto/tables/StageData.pb.h"
#include "tests/online/masterdata/Rows.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::StartsWith;
using testing::StrEq;
using testing::ThrowsMessage;

// Lets a missing row be compared as a plain number, together with the ids and levels that are
// found.
constexpr int none = -1;

int IdOf(const auto* row) { return row ? row->id() : none; }
int LevelOf(const auto* row) { return row ? row->level() : none; }

std::vector<int> IdsOf(const auto& rows) {
  std::vector<int> ids;
  for (const auto* row : rows) ids.push_back(row->id());
  return ids;
}

class Catalogs : public EngineTest {};

TEST_F(Catalogs, FindTheFirstRowAndTellAMissingRowFromAMissingTable) {
  auto& emotes = *BattleEmotionCatalog::I();
  // A table that was not loaded throws even from the lookup that otherwise answers a missing row
  // with null, so the two cases cannot be mixed up.
  EXPECT_THAT([&] { emotes.FindById(3); }, ThrowsMessage<ParamException>(StrEq("BattleEmotion is not Load.")));
  EXPECT_THROW(ProfileIconCatalog::I()->SortedList(), ParamException);

  // Both rows have the same key, which for this table is the type; the first one wins.
  GiveRows(emotes, {"type: 3 display: 1", "type: 3 display: 2"});
  EXPECT_EQ(emotes.GetById(3).display(), 1);
  EXPECT_EQ(emotes.FindById(1), nullptr);
  EXPECT_THAT([&] { emotes.GetById(1); }, ThrowsMessage<ParamException>(StrEq("BattleEmotion is not found. id=1")));
}

TEST_F(Catalogs, RowsAndListsThatAreHeldOutliveAReloadAndOrdersFollowIt) {
  auto& icons = *ProfileIconCatalog::I();
  GiveRows(icons, {"id: 1 display: 3", "id: 2 display: 1", "id: 3 display: 1"});
  const auto list = icons.List();
  const auto sorted = icons.SortedList();

  GiveRows(icons, {"id: 8 display: 2", "id: 7 display: 1"});
  EXPECT_THAT(IdsOf(list), ElementsAre(1, 2, 3));
  // Ordered by display, and rows with the same display keep their order in the table: 2 and 3 come
  // with 1, then 1 with 3. The lists taken before the reload still show the old rows.
  EXPECT_THAT(IdsOf(sorted), ElementsAre(2, 3, 1));
  EXPECT_THAT(IdsOf(icons.SortedList()), ElementsAre(7, 8));
}

TEST_F(Catalogs, ARowThatWouldBreakItsReadersIsLeftOutWithAWarning) {
  const auto leavesOut = [this](auto& catalogue, const std::string& field) {
    // The log is only read from here on, so a warning about an earlier catalogue cannot satisfy
    // the check.
    const size_t before = LogText().size();
    GiveRows(catalogue, {"id: 1", "id: 2 " + field, "id: 3"});
    EXPECT_THAT(IdsOf(catalogue.List()), ElementsAre(1, 3)) << field;
    EXPECT_THAT(LogText().substr(before), StartsWith("Row 2 of " + catalogue.Name() + " is left out: ")) << field;
  };
  // Kinds of parts are counted from 0 to 7, as the eight default parts in
  // PartsAreIndexedByGangAndKind show. So 8 is the first value past the end and -1 the last one
  // before the start.
  leavesOut(*GangPartsDataCatalog::I(), "type: 8");
  leavesOut(*GangPartsDataCatalog::I(), "type: -1");
  leavesOut(*BulletDataCatalog::I(), "delayType: 4");
  leavesOut(*BattleRuleCatalog::I(), "category: 5");
  leavesOut(*BattleRuleCatalog::I(), "valueSize: 21");
  // The number of digits in the format is absurdly large; the row is refused on loading and not
  // when somebody formats a value with it.
  leavesOut(*BattleRuleCatalog::I(), "valueSize: 1 format: 'F1000000'");
}

TEST_F(Catalogs, RanksAreBandsOfPoints) {
  auto& ranks = *BattleRankCatalog::I();
  GiveRows(ranks,
           {"id: 3 upPoint: 300 rank: 3 category: 2", "id: 1 upPoint: 10", "id: 2 upPoint: 100 rank: 2 category: 5"});
  // A rank holds from its own upPoint up to the next one's, so 99 is still rank 1 and 100 is rank
  // 2. Negative points give the lowest rank, but 5 lies under the first threshold and finds none.
  const std::pair<int, int> cases[] = {{-5, 1}, {5, none}, {10, 1}, {99, 1}, {100, 2}, {300, 3}, {5000, 3}};
  for (const auto& [point, id] : cases) EXPECT_EQ(IdOf(ranks.GetByCumulativePoint(point)), id) << point;

  const auto& silver = ranks.GetById(2);
  const auto& gold = ranks.GetById(3);
  // Compares addresses: the lookup returns the catalogue's own row and not a copy.
  EXPECT_EQ(BattleRankExt::GetNextRank(ranks.GetInitialRank()), &silver);
  EXPECT_EQ(BattleRankExt::GetNextRank(gold), nullptr);
  // The category of gold is 2 and that of silver is 5, so the comparison does not go by category.
  EXPECT_TRUE(BattleRankExt::IsHigher(gold, silver));
  EXPECT_FALSE(BattleRankExt::IsHigher(gold, gold));
  EXPECT_TRUE(BattleRankExt::IsEqualOrHigher(gold, gold));
  EXPECT_EQ(BattleRankExt::ImageFilePath(gold, true), "UI/RankIcon/ui_RankIcon_Gold02_S");

  GiveRows(ranks, {});
  EXPECT_EQ(ranks.GetByCumulativePoint(-1), nullptr);
  // gold refers to a row of the table that has just been emptied, so a row must stay readable
  // after a reload. In the new table no rank follows it.
  EXPECT_EQ(BattleRankExt::GetNextRank(gold), nullptr);
  EXPECT_THROW(ranks.GetInitialRank(), ParamException);
}

TEST_F(Catalogs, LevelsAndLimitBreaksAreStaircases) {
  auto& accounts = *AccountExpCatalog::I();
  GiveRows(accounts, {"level: 2 exp: 100", "level: 1 exp: 10"});
  // Less than the first threshold of 10 finds nothing. The rows were given from high to low, so
  // the lookup cannot rely on their order.
  EXPECT_EQ(accounts.FindByExp(9), nullptr);
  EXPECT_EQ(accounts.GetByExp(99).level(), 1);
  EXPECT_EQ(accounts.GetByExp(100).level(), 2);
  EXPECT_THROW(accounts.GetByLevel(3), ParamException);

  auto& levels = *BulletExpCatalog::I();
  // The rarity chooses the column of thresholds. Rarity 1 reads expR, where 4 is under the first
  // step of 5 and 20 is exactly the second. Rarity 3 reads expUr, where level 1 has no entry and
  // counts as 0, so 59 is still level 1.
  GiveRows(levels, {"level: 3 expR: 30 expUr: 90", "level: 1 expR: 5", "level: 2 expR: 20 expUr: 60"});
  EXPECT_EQ(LevelOf(levels.GetByExp(1, 4)), none);
  EXPECT_EQ(LevelOf(levels.GetByExp(1, 20)), 2);
  EXPECT_EQ(LevelOf(levels.GetByExp(3, 59)), 1);
  // These rows set no threshold that would hold rarity 4 back, so even without experience it
  // stands on the last level.
  EXPECT_EQ(LevelOf(levels.GetByExp(4, 0)), 3);
  // 1000 would reach level 3, which needs 30; the limit holds it at 2.
  EXPECT_EQ(LevelOf(levels.GetByExpWithLevelLimit(1, 1000, 2)), 2);

  auto& steps = *BulletLimitBreakCatalog::I();
  // Rarity 1 has two steps, given out of order: level 0 from 1 copy and level 1 from 4 copies. The
  // last row has no rarity and must not answer for rarity 3, which has no steps.
  GiveRows(steps, {"rarity: 1 level: 1 requiredNum: 4", "rarity: 2 level: 5", "rarity: 1 requiredNum: 1", "level: 7"});
  EXPECT_EQ(LevelOf(steps.GetByBulletNum(1, 0)), none);
  EXPECT_EQ(LevelOf(steps.GetByBulletNum(1, 3)), 0);
  EXPECT_EQ(LevelOf(steps.GetByBulletNum(1, 99)), 1);
  EXPECT_EQ(LevelOf(steps.GetByBulletNum(3, 99)), none);
  EXPECT_EQ(steps.GetByLimitBreakLevel(1, 2), nullptr);
  const auto progress = steps.ProgressToNextStep(1, 3);
  ASSERT_TRUE(progress);
  // Counted from the step already reached: with 3 copies, level 0 took 1 and level 1 needs 4, so 3
  // - 1 = 2 of 4 - 1 = 3 are there. With 4 copies no step is left and there is no progress to
  // show.
  EXPECT_EQ(std::pair(progress->copies, progress->required), std::pair(2, 3));
  EXPECT_FALSE(steps.ProgressToNextStep(1, 4));
}

TEST_F(Catalogs, DescriptionsQuoteTheParametersOfTheirSkill) {
  ::BulletData::Item bullet;
  // The row carries the hash of a text's key, and the text itself comes from the table that
  // describe replaces on each call.
  bullet.set_description(KeyHash("D"));
  bullet.set_skillid(9);
  const auto describe = [&](const std::string& text) {
    GiveTexts(TextType::TextBullet, {{"D", text}});
    return BulletDataExt::Description(bullet);
  };
  EXPECT_EQ(describe("{plain}"), "{plain}");
  // Skill 9 does not exist yet. A text that needs one of its parameters becomes empty as a whole,
  // whereas {plain} is no parameter and stays as it is.
  EXPECT_EQ(describe("{param11:0}"), "");

  GiveRows(*BulletSkillCatalog::I(), {"id: 9 param11: 0.15 param34: 2.5 param55: 7"});
  // The format stands after the colon: 0.15 as 0% is 15%, 2.5 as 0.# is 2.5, and 7 as 00 is 07. A
  // parameter may be used more than once.
  EXPECT_EQ(describe("{param11:0%}、{param34:0.#}秒、{param11:0%}{param55:00}"), "15%、2.5秒、15%07");
  // What lacks the full shape stays in the text as written: one digit in place of two, no format,
  // or no closing brace.
  EXPECT_EQ(describe("{param1:0} {param11} {param55:0} {param11:0"), "{param1:0} {param11} 7 {param11:0");
  // These have the right shape but ask for a parameter or a format that is refused. One of them
  // empties the whole description, even where a good placeholder stands beside it.
  for (const char* bad : {"{param11:0} {param16:0}", "{param60:0}", "{param01:0}", "{param11:F1000000}"}) {
    EXPECT_EQ(describe(bad), "") << bad;
  }
}

TEST_F(Catalogs, TheFirstValidRuleOfARoomBeatsTheDefault) {
  GiveRows(*BattleRuleCatalog::I(), {"id: 12 defalutValue: 36"});
  const auto valueUnder = [](const char* rules) {
    const auto room = ReadRecord<::common::CustomRuleList>(rules);
    return BattleRuleCatalog::I()->GetRuleValue(room.customrule(), IdBattle::RulePlayerNum);
  };
  // The entry for rule 12 is not marked valid, and the valid one belongs to another rule, so the
  // default of 36 remains.
  EXPECT_EQ(valueUnder("customRule: [{ruleId: 12 value: 2}, {ruleId: 35 valid: true value: 4}]"), 36);
  EXPECT_EQ(valueUnder("customRule: [{ruleId: 12 valid: true value: 6}, {ruleId: 12 valid: true value: 9}]"), 6);
}

TEST_F(Catalogs, StagesAreOfferedBetweenTheirDatesOnTheServersClock) {
  using namespace std::chrono;
  Time::UseSteppedClock(sys_days(2024y / 5 / 1) + 3h);  // noon in Japan
  auto& stages = *StageDataCatalog::I();
  GiveRows(stages,
           {"id: 1 customDisplay: 1 display: 2 customStartDate: '2024/05/01 12:00:00'",
            "id: 2 customDisplay: 1 display: 1 customEndDate: '2024/05/01 12:00:00'",
            "id: 3 customDisplay: 1 customEndDate: '2024/05/01 11:59:59'",
            "id: 4 customDisplay: 1 customStartDate: '2024/05/01 12:00:01'", "id: 5 customDisplay: 2 display: 2",
            "id: 6 customDisplay: 1 customStartDate: 'never'", "id: 7 customDisplay: 1 customEndDate: 'never'"});
  // Both dates belong to the span: stage 1 starts at this very second and stage 2 ends at it.
  // Stage 3 ended a second ago, stage 4 starts a second later, and a date that cannot be read
  // keeps 6 and 7 out. The order follows display.
  EXPECT_THAT(IdsOf(stages.GetCustomBattleStageList(false)), ElementsAre(2, 1));
  // With true, stage 5 with its customDisplay of 2 is offered as well; it shares display 2 with
  // stage 1 and comes after it.
  EXPECT_THAT(IdsOf(stages.GetCustomBattleStageList(true)), ElementsAre(2, 1, 5));
}

TEST_F(Catalogs, TuningIsReadByName) {
  // This setting answers false while its table is not loaded, unlike the age check further down,
  // which throws when its row is missing.
  EXPECT_FALSE(ParamClientCatalog::I()->IsVoiceChatEnabled());
  GiveRows(*ParamClientCatalog::I(), {"name: 'VOICECHAT_ENABLE' param01: 1.9"});
  EXPECT_TRUE(ParamClientCatalog::I()->IsVoiceChatEnabled());

  auto& all = *ParamAllCatalog::I();
  GiveRows(all, {"name: 'VAULT_01' param01: 12.9", "name: 'VAULT_DATA_OPEN_COST' param01: 10 param02: 60 param03: 5"});
  EXPECT_EQ(all.GetDollarToObtainVault(), 12);
  // Every minute begun is paid, at 10 each for the first 60 and 5 each after that. 61 seconds are
  // two minutes and cost 20; 90 minutes cost 60 * 10 + 30 * 5 = 750. No time left costs nothing.
  const std::pair<int, int> costs[] = {{-1, 0}, {0, 0}, {61, 20}, {60 * 60, 600}, {90 * 60, 750}};
  for (const auto& [seconds, cost] : costs) EXPECT_EQ(all.GetVaultOpenCost(seconds), cost) << seconds;
  EXPECT_THAT([&] { all.IsAgeVerification(); },
              ThrowsMessage<ParamException>(StrEq("ParamAll is not found. id=PURCHASE_LIMIT_BY_AGE")));

  GiveRows(all, {"name: 'VAULT_01' param01: 1e30"});
  // A value too large for the integer is held at the largest one, since converting such a float
  // directly is undefined in C++.
  EXPECT_EQ(all.GetDollarToObtainVault(), std::numeric_limits<int64_t>::max());
}

TEST_F(Catalogs, PartsAreIndexedByGangAndKind) {
  using enum Game::PartsKind;
  GiveRows(*GangPartsDataCatalog::I(),
           {"id: 5000000001 gangId: 2 type: 1 variation: 2 color: 1 disableParts: 'Bottom,,top, Face ,7,9,Max'",
            "id: 12 gangId: 2 type: 1 variation: 2 color: 3", "id: 13 gangId: 2 type: 5 variation: 2 color: 1"});
  EXPECT_EQ(CharacterMaster::I()->GetCharacter(Game::CharacterId::Electra), nullptr);
  const auto& diesel = *CharacterMaster::I()->GetCharacter(Game::CharacterId::Diesel);
  const auto& tops = diesel.GetPart(Top);
  // Found by variation and colour. The second row matches 2 and 3, so the answer points at index 1
  // of the part's own list.
  EXPECT_EQ(tops.GetData(2, 3), &tops.datas.at(1));
  EXPECT_EQ(tops.GetData(2, 2), nullptr);
  // Index 2 is past the two rows, so the first row answers. Of its list, Bottom, " Face " without
  // its blanks, and 7 as the number of Accessory remain. The empty entry, the lower-case top, 9
  // and Max are dropped.
  EXPECT_THAT(tops.GetDataByIndexOrFirst(2)->disableParts, ElementsAre(Bottom, Face, Accessory));
  EXPECT_EQ(diesel.GetPart(Head).RandomData(), nullptr);

  const auto gang = ReadRecord<::GangData::Item>("id: 2 defaultVariation: 2 defaultColor: 1");
  // One place for each kind of part, with 0 where the gang has none. The id 5000000001 does not
  // fit into 32 bits, so a narrower type on the way would show here.
  EXPECT_THAT(GangDataExt::DefaultPartsIds(gang), ElementsAre(0, 5000000001, 0, 0, 0, 13, 0, 0));
  EXPECT_EQ(GangPartsDataExt::ImagePath(*GangPartsDataCatalog::I()->FindBy(2, 5, 2, 1), false),
            "UI/CharaParts/ui_CharaParts_ds01_ac002_01");

  GiveRows(*GangPartsDataCatalog::I(), {});
  EXPECT_EQ(CharacterMaster::I()->GetCharacter(Game::CharacterId::Diesel), nullptr);
  // diesel and tops refer to the index built before the reload. They have to stay readable,
  // although a new lookup finds no character any more.
  EXPECT_EQ(tops.datas.size(), 2);
}

TEST_F(Catalogs, ForbiddenWordsAreFoundThroughSpacesAndInvisibleLetters) {
  // The empty word must not match, or every text would be refused. The word with a star is taken
  // literally: in the last case "xばか" first becomes "x*", and that is then replaced as a whole.
  GiveRows(*NgWordCatalog::I(), {"ngWord: ''", "ngWord: 'ばか'", "ngWord: 'かば'", "ngWord: 'x*'"});
  const struct {
    std::string text;
    bool checksLetters, passes;
    std::string after;
  } cases[] = {
      {"", false, false, ""},
      {" \u3000\n\u00A0\u0085", false, false, ""},
      {"よい 名前\t🙂", true, true, "よい 名前🙂"},
      {"ば\u3000か と ばかば", false, false, "*と*ば"},
      {"ば\u200Bか", false, true, "ば\u200Bか"},
      {"ば\u200Bか", true, false, "*"},
      {"xばか", false, false, "*"},
  };
  // The text is taken by value because CheckWord rewrites it in place. Text that passes keeps its
  // space and loses its tab; with a hit, the spaces are gone too. In "ばかば" the first word is
  // replaced before the second is looked for, so the last letter stays. An invisible letter is
  // only seen through when checksLetters is set.
  for (auto [text, checksLetters, passes, after] : cases) {
    EXPECT_EQ(NgWordCatalog::I()->CheckWord(text, checksLetters), passes) << after;
    EXPECT_EQ(text, after);
  }
}

}  // namespace
}  // namespace Qel
