/*
 * Holds the real master data, copied into the test's own folder, against FindContentMistakes and
 * against the code that shows it. The first three tests run the check over the folder's files,
 * once untouched and twice after a test has rewritten or removed some. The other two load the
 * tables through the home server and pass the rows to the formatting, description and costume
 * functions.
 */
#include "engine/format/Format.h"
#include "online/masterdata/CharacterMaster.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "proto/tables/BattleRule.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/ParamText.pb.h"
#include "tests/online/masterdata/ContentCheck.h"
#include "tests/online/masterdata/ServedTest.h"

namespace Qel {
namespace {

using Content = ServedTest;

TEST_F(Content, NothingThatARowOrTheCodeNamesIsMissing) {
  EXPECT_THAT(FindContentMistakes(content.path), testing::IsEmpty());
}

TEST_F(Content, TheCheckNamesWhatIsMissing) {
  // Write replaces the whole file, so the real row 1 is gone as well. That is why these two rows
  // also lead to the message that LockedService lacks 1.
  content.Write("LockedService.json",
                R"([{"id": 2, "battleRank": 999, "unlockText": "GONE"}, {"id": 2, "unlockText": "RANK_101"}])");
  std::filesystem::remove(content.path / "NgWord.json");
  EXPECT_THAT(FindContentMistakes(content.path),
              testing::UnorderedElementsAre("LockedService has 2 twice", "NgWord.json is missing",
                                            "BattleRank lacks 999, which battleRank of LockedService 2 names",
                                            "TextAccount lacks GONE, which unlockText of LockedService 2 names",
                                            "LockedService lacks 1, which the code names"));
}

TEST_F(Content, TheCheckKeepsTheLanguagesInStep) {
  // COUNT differs because {0} stands against {1}. IsSupersetOf lets further messages pass, since
  // the rewritten files may lack other keys.
  content.Write("TextUIVaultResult_jp.json", R"({"TITLE": "金庫", "COUNT": "{0}個", "PAIR": "{0}の{1:0}"})");
  content.Write("TextUIVaultResult_us.json", R"({"NEW": "New", "COUNT": "{1} items", "PAIR": "{1} of {0}"})");
  EXPECT_THAT(
      FindContentMistakes(content.path),
      testing::IsSupersetOf(
          {R"(add "TITLE" to TextUIVaultResult_us.json: the English for "金庫")",
           R"(add "NEW" to TextUIVaultResult_jp.json: the Japanese for "New")",
           R"("COUNT" has other placeholders in TextUIVaultResult_us.json than in TextUIVaultResult_jp.json)"}));
}

TEST_F(Content, EveryTextIsASoundPattern) {
  for (int number = 0; number < TextTypeCount; ++number) {
    const auto type = static_cast<TextType>(number);
    if (type == TextType::TextBullet || type == TextType::TextStaticLink) continue;  // these have marks of their own
    Await(ParamTextCatalog::I()->Load(type, false));
    for (const auto* row : dynamic_cast<ParamTextData&>(*ParamTextCatalog::I()->GetIParam(type)).List()) {
      if (row->text().starts_with("${BASE_URL}")) continue;  // an address
      // Four arguments give {0} to {3} a value, whichever of them a text uses.
      EXPECT_NO_THROW(Format(row->text(), 1, 2, 3, 4)) << row->text();
    }
  }
}

TEST_F(Content, EveryDescriptionRuleAndCostumeCanBeShown) {
  ASSERT_TRUE(Await(MasterDataHelper::I()->LoadOnStartBattle({.throws = true})));
  for (const auto* bullet : BulletDataCatalog::I()->List()) {
    // MatchesRegex must match the whole string, so an empty description fails just as one with a
    // leftover brace does.
    EXPECT_THAT(BulletDataExt::Description(*bullet), testing::MatchesRegex("[^{}]+")) << bullet->id();
  }
  for (const auto* rule : BattleRuleCatalog::I()->List()) {
    const std::vector<float> values = BattleRuleExt::Values(*rule);
    // The shown number must parse back to the same float. A format that turned 0.25 into 0.3 would
    // fail here.
    for (const float value : values) EXPECT_EQ(std::stof(FormatValue(value, rule->format())), value) << rule->id();
    if (!values.empty()) EXPECT_THAT(values, testing::Contains(rule->defalutvalue())) << rule->id();
  }
  for (const auto* gang : GangDataCatalog::I()->List()) {
    const auto parts = GangDataExt::DefaultPartsIds(*gang);
    const auto& record = Game::CharacterRoster::At(static_cast<Game::CharacterId>(gang->id()));
    EXPECT_NE(parts[static_cast<size_t>(Game::PartsKind::Top)], 0) << gang->id();
    // The comparison works both ways: a weapon part without the flag fails, and so does the flag
    // without a part.
    EXPECT_EQ(parts[static_cast<size_t>(Game::PartsKind::WeaponA)] != 0, record.hasWeaponParts) << gang->id();
    EXPECT_EQ(gang->teamid(), static_cast<int>(record.characterTeam)) << gang->id();
  }
  // The look is random, so twenty draws sample the combinations and do not cover them all.
  for (int bot = 0; bot < 20; ++bot) {
    const Game::Character look = CharacterMaster::I()->CreateRandomCharacter();
    EXPECT_NE(
        GangPartsDataCatalog::I()->FindBy(static_cast<int>(look.characterId), 1, look.partsIds[1], look.colorIds[1]),
        nullptr);
  }
}

}  // namespace
}  // namespace Qel
