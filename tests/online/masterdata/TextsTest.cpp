/*
 * Checks how a text is found by type and key, how arguments are put into its pattern, and which
 * language it comes in. GiveTexts fills a catalogue and TextOf reads it back, while the last test
 * switches the language of a MasterConfig between lookups.
 */
#include "online/masterdata/MasterConfig.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/masterdata/texts/Texts.h"
#include "tests/online/masterdata/Rows.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

static_assert(static_cast<int32_t>(TextUICommon::ITEM_GC_COUNT) == 849041424);
// Keys are signed and may be negative; the message about duplicates prints this number, not the
// name.
static_assert(static_cast<int32_t>(TextUITeam::JOIN_TEAM_CONFIRM) == -18637759);

class Texts : public EngineTest {};

TEST_F(Texts, OneKeyHasATextOfItsOwnInEachType) {
  EXPECT_EQ(TextOf(TextUITeam::JOIN_TEAM_CONFIRM), "");
  // The first row of a key stays, and the second is dropped with a log entry.
  GiveTexts(TextType::TextUITeam, {{"JOIN_TEAM_CONFIRM", "team"}, {"JOIN_TEAM_CONFIRM", "again"}});
  GiveTexts(TextType::TextUICommunity, {{"JOIN_TEAM_CONFIRM", "community"}});

  EXPECT_EQ(TextOf(TextUITeam::JOIN_TEAM_CONFIRM), "team");
  EXPECT_EQ(TextOf(TextUICommunity::JOIN_TEAM_CONFIRM), "community");
  EXPECT_EQ(TextOf(TextUITeam::LEAVE_TEAM_CONFIRM), "");
  EXPECT_THAT(LogText(), HasSubstr("Duplicate keys.: key=-18637759, text=again"));
}

TEST_F(Texts, APatternThatDoesNotFitGivesNothingAndIsLoggedExceptForTheCommonTexts) {
  GiveTexts(TextType::TextUIShop, {{"BUY_ITEM_FAILED", "{0}: {1:#,0}"}});
  GiveTexts(TextType::TextUICommon, {{"ITEM_GC_COUNT", "{0} {1}"}});

  EXPECT_EQ(TextOf(TextUIShop::BUY_ITEM_FAILED, "gold", 1200), "gold: 1,200");
  // The pattern wants {1} but gets one argument, so the result is empty, not half filled.
  EXPECT_EQ(TextOf(TextUIShop::BUY_ITEM_FAILED, "gold"), "");
  EXPECT_EQ(TextOf(TextUICommon::ITEM_GC_COUNT, 1), "");
  EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("text format error.: [TextUIShop] ")));
}

TEST_F(Texts, ACatalogueKeepsItsLanguageAndTheSystemTextsFollowTheSetting) {
  EXPECT_EQ(SystemTextMaster::GetText(SystemTextId::Retry), "リトライ");
  const Ref<MasterConfig> config = SceneObject::Create("MasterConfig")->Add<MasterConfig>();
  config->language = ParamLanguage::CN_S;
  // The catalogue is first used under CN_S and keeps that language after the change to KR below,
  // while the system texts read the setting anew.
  EXPECT_EQ(ParamTextCatalog::I()->GetIParam(TextType::TextGang)->Name(), "TextGang_cn_s");
  EXPECT_EQ(SystemTextMaster::GetText(SystemTextId::Okay), "确定");
  // With no Chinese text to give, the Japanese one is returned, as it is for Retry under KR.
  EXPECT_EQ(SystemTextMaster::GetText(SystemTextId::TX_HOME_DATARESCUE_BUTTON_NAME), "データ復旧の\nお問い合わせ");

  config->language = ParamLanguage::KR;
  EXPECT_EQ(ParamTextCatalog::I()->GetIParam(TextType::TextGang)->Name(), "TextGang_cn_s");
  EXPECT_EQ(SystemTextMaster::GetText(SystemTextId::Retry), "リトライ");
  EXPECT_EQ(SystemTextMaster::GetText(SystemTextId::Retry, ParamLanguage::US), "Retry");
  // The Japanese text itself is the key here, and it comes back unchanged where there is no
  // translation.
  EXPECT_EQ(SystemTextMaster::Translated("終了"), "終了");
  config->language = ParamLanguage::US;
  EXPECT_EQ(SystemTextMaster::Translated("終了"), "Quit");
  EXPECT_EQ(SystemTextMaster::GetText(static_cast<SystemTextId>(12)), "SYSTEM_TEXT_NOT_EXISTS");
}

}  // namespace
}  // namespace Qel
