/*
 * Checks how a label made from a template gets its text from the common texts, which are loaded
 * from the local server. Labels are made first and AwaitTexts then joins the load, so a test sees
 * the draft before it and the outcome after it.
 */
#include "engine/task/Combine.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/TextLocalization.h"
#include "tests/online/masterdata/ServedTest.h"

namespace Qel {
namespace {

class Labels : public ServedTest {
 protected:
  // `key` as a template writes it.
  Ref<TextLocalization> MakeLabel(std::string_view key) {
    const auto label = ParseTemplate(fmt::format(R"({{
      "components": {{"TextLocalization": {{"text": "Label", "textType": "TextUICommon", "hashKey": {}}}}},
      "children": [{{"name": "Label", "components": {{"Text": {{"text": "draft"}}}}}}]}})",
                                                 key));
    return Instantiate(label)->Get<TextLocalization>();
  }
  // Joins the load that is under way.
  void AwaitTexts() { Await(Try(ParamTextCatalog::I()->Load(TextType::TextUICommon, false))); }
};

TEST_F(Labels, ShareOneLoadAndShowTheirDraftUntilItEnds) {
  const auto byName = MakeLabel(R"("TX_HOME_COMMON_YES")");
  const auto byHash = MakeLabel("60905290");
  const auto unknown = MakeLabel(R"("NO_SUCH_KEY")");
  // This label is destroyed while the load is pending, so the end of the load has to cope with a
  // label that is gone.
  Destroy(MakeLabel(R"("TX_HOME_COMMON_NO")")->object);
  EXPECT_EQ(byName->text->GetText(), "draft");

  AwaitTexts();
  EXPECT_EQ(byName->text->GetText(), "はい");
  EXPECT_EQ(byHash->text->GetText(), "ドル");
  // An unknown key empties the label; the draft survives a failed load, not a missing text.
  EXPECT_EQ(unknown->text->GetText(), "");
  EXPECT_EQ(MakeLabel(R"("TX_HOME_COMMON_NO")")->text->GetText(), "いいえ");
  EXPECT_EQ(TakeRequests(), 1);
}

TEST_F(Labels, KeepTheirDraftForGoodWhenTheLoadFails) {
  Spoil(HomeServer::Fault::Status{500});
  const auto label = MakeLabel(R"("TX_HOME_COMMON_YES")");
  AwaitTexts();

  // Neither another load nor switching the label off and on replaces the draft.
  AwaitTexts();
  label->SetEnabled(false);
  label->SetEnabled(true);
  EXPECT_EQ(label->text->GetText(), "draft");
}

}  // namespace
}  // namespace Qel
