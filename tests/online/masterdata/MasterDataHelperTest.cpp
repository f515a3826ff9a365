/*
 * Loads whole sets of catalogues through MasterDataHelper, with Screens standing in for the
 * dialogs and the loading indicator. Screens writes the calls into one list, shown, so a test can
 * compare their order. A load that raises a dialog stays suspended until the dialog is answered,
 * so such a test keeps the Task, calls WaitForDialog and CloseDialog, and only then awaits the
 * result.
 */
#include <map>

#include "engine/storage/Files.h"
#include "engine/task/Source.h"
#include "online/masterdata/CharacterMaster.h"
#include "online/masterdata/LocalCopy.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "proto/enumeration.pb.h"
#include "proto/tables/Bgm.pb.h"
#include "tests/online/masterdata/ServedTest.h"

namespace Qel {
namespace {

using Fault = HomeServer::Fault;
using testing::ElementsAre;
using testing::IsEmpty;

// Writes down what the player would see, and holds each dialog until the test answers it.
struct Screens : Object, INetworkDialogs, IMasterDataLoading {
  Task<bool> RunNetworkDialog(NetworkDialogContent content) override {
    shown.push_back(::enm::Result_Name(content.result));
    message = content.dbgMessage;
    // The task returned here stays pending until CloseDialog sets the answer, which keeps the load
    // waiting.
    return dialog.emplace(this).Answer();
  }
  Task<> RunUpdateDialog() override { return {}; }
  void SetNetworkLoading(bool) override {}
  void OpenMasterDataLoading() override { shown.push_back("open"); }
  void CloseMasterDataLoading() override { shown.push_back("close"); }
  void ShowMasterDataProgress(size_t loaded, size_t total) override {
    shown.push_back(fmt::format("{}/{}", loaded, total));
  }

  std::vector<std::string> shown;
  std::string message;
  std::optional<Source<bool>> dialog;
};

class LoadSetsTest : public ServedTest {
 protected:
  LoadSetsTest() {
    HomeRequest::I()->dialogs = screens.Get();
    HomeRequest::I()->DoReboot.Add(screens.Get(), [this] { screens->shown.push_back("reboot"); });
    MasterDataHelper::I()->indicator = screens.Get();
  }

  void WaitForDialog() {
    RunUntil([&] { return screens->dialog.has_value(); });
  }
  // Empties the member before answering, so that a dialog raised by the answer itself would not be
  // wiped.
  void CloseDialog() { std::exchange(screens->dialog, std::nullopt)->Set(true); }
  bool LoadAll() { return Await(MasterDataHelper::I()->Load(LoadSets::AllParams(), {})); }
  std::map<std::filesystem::path, Bytes> Copies() {
    Await(ReadFileAsync(LocalCopy::PathOf("none")));  // behind all writes
    std::map<std::filesystem::path, Bytes> copies;
    // The iterator throws if the folder does not exist, so deleting the copies must leave the
    // folder in place.
    for (const auto& file : std::filesystem::directory_iterator(Folders::Data() / "MASTER_DATA")) {
      copies[file.path().filename()] = *ReadFile(file);
    }
    return copies;
  }

  const Own<Screens> screens = MakeOwn<Screens>();
};

TEST_F(LoadSetsTest, TheFirstStartFetchesAllTheSecondNothingAndTheThirdReadsTheCopies) {
  EXPECT_TRUE(Await(MasterDataHelper::I()->LoadOnStartIntroduction()));
  EXPECT_THAT(screens->shown, ElementsAre("open", "0/4", "3/4", "4/4", "close"));
  EXPECT_TRUE(Await(MasterDataHelper::I()->LoadOnStartTutorialBattle({.showUi = true})));
  EXPECT_TRUE(Await(MasterDataHelper::I()->LoadOnStartHome()));
  EXPECT_TRUE(Await(MasterDataHelper::I()->LoadOnStartBattle({.throws = true})));
  EXPECT_TRUE(LoadAll());
  // The sets overlap, yet each catalogue is asked for once, because a repeated load within the
  // minute sends nothing.
  EXPECT_EQ(TakeRequests(), 63);
  const auto copies = Copies();
  EXPECT_EQ(copies.size(), 63);
  EXPECT_THAT(AsText(copies.at("TextUICommon")), testing::Not(testing::HasSubstr("はい")));

  StartAgain();
  EXPECT_TRUE(LoadAll());
  // All 63 catalogues ask again after the restart, but the unchanged files show that no full table
  // came back.
  EXPECT_EQ(TakeRequests(), 63);
  EXPECT_TRUE(Copies() == copies) << "a full answer would have written its copy anew";

  // Connect keeps the old port when there is no server, so the loads are refused. They throw, and
  // the rows from the copies still serve the reads below.
  server.reset();
  StartAgain();
  for (const Ref<ParamBase>& catalogue : LoadSets::AllParams()) EXPECT_ANY_THROW(Await(catalogue->Load(false)));
  EXPECT_EQ(TextOf(TextUICommon::TX_HOME_COMMON_YES), "はい");
  EXPECT_EQ(BattleRankCatalog::I()->List().size(), 25);
  EXPECT_NE(CharacterMaster::I()->GetCharacter(Game::CharacterId::Voriv), nullptr);

  MasterDataHelper::I()->DeleteAllMasterData();
  EXPECT_THAT(Copies(), IsEmpty());
}

TEST_F(LoadSetsTest, AChangedRowIsThereAfterTheNextSet) {
  ASSERT_TRUE(Await(MasterDataHelper::I()->LoadOnStartIntroduction()));
  content.Write("Bgm.json", R"([{"id": 100101, "title": "Encore"}])");
  LetAMinutePass();
  ASSERT_TRUE(Await(MasterDataHelper::I()->LoadOnStartHome()));
  EXPECT_EQ(BgmCatalog::I()->GetById(100101).title(), "Encore");
}

TEST_F(LoadSetsTest, WithTheServerDownThePlayerReadsWhyAndRetries) {
  server.reset();
  const Task<bool> load = MasterDataHelper::I()->LoadOnStartIntroduction();
  WaitForDialog();
  EXPECT_THAT(screens->message, testing::HasSubstr("refused"));

  // Connects anew, as the new server may listen on another port. The retry then opens the
  // indicator again and counts from 0/4, with no "close" in between.
  StartServer();
  CloseDialog();
  EXPECT_TRUE(Await(load));
  EXPECT_THAT(screens->shown,
              ElementsAre("open", "0/4", "ERROR_MASTER_DATA_REQUEST", "open", "0/4", "3/4", "4/4", "close"));
}

TEST_F(LoadSetsTest, AFailureEndsItsChunkAndTheRetryFetchesOnlyWhatIsMissing) {
  // This request counts towards the first three below: Bgm here, then GangPartsData and
  // BattleRule, which both get the broken body. Bgm is fresh and sends nothing more, and Tips
  // waits in the next chunk. The retry asks for GangPartsData, BattleRule and Tips, which makes
  // three again.
  Await(BgmCatalog::I()->Load(/*useCache=*/false));
  Spoil(Fault::Body{"\x12\x7F cut"}, 2);
  const LoadSet set = {GangPartsDataCatalog::I(), BattleRuleCatalog::I(), BgmCatalog::I(), TipsCatalog::I()};
  const Task<bool> load = MasterDataHelper::I()->Load(set, {.showUi = true, .throws = true});
  WaitForDialog();
  EXPECT_EQ(screens->message, "Failed to parse the GangPartsData Param.");
  EXPECT_EQ(TakeRequests(), 3);

  CloseDialog();
  EXPECT_TRUE(Await(load));
  EXPECT_EQ(TakeRequests(), 3);
}

TEST_F(LoadSetsTest, WithoutUiAFailureGoesBackToTheCaller) {
  // The fault stays in force, so both loads meet it. The same failure comes back as false, or as
  // an exception when throws is set.
  Spoil(Fault::Status{500}, Fault::Always);
  EXPECT_FALSE(Await(MasterDataHelper::I()->LoadOnStartBattle({})));
  EXPECT_THROW(Await(MasterDataHelper::I()->LoadOnStartBattle({.throws = true})), ParamException);
  EXPECT_THAT(screens->shown, IsEmpty());
}

TEST_F(LoadSetsTest, MaintenanceShowsItsDialogAndRebootsWithOrWithoutUi) {
  // The byte 0xFF is not valid UTF-8 and arrives in the detail as U+FFFD.
  server->StartMaintenance("until noon\xff");
  // No UI was asked for, but maintenance still raises the dialog. Only "open", "0/4" and "close"
  // are missing from what is shown.
  const Task<bool> quiet = MasterDataHelper::I()->LoadOnStartBattle({});
  WaitForDialog();
  CloseDialog();
  EXPECT_FALSE(Await(quiet));

  const Task<bool> throwing = MasterDataHelper::I()->LoadOnStartIntroduction();
  WaitForDialog();
  CloseDialog();
  EXPECT_THAT([&] { Await(throwing); },
              testing::Throws<ParamException>(testing::Field(&ParamException::detail, "until noon\uFFFD")));
  EXPECT_THAT(screens->shown, ElementsAre("ERROR_UNDER_MAINTENANCE", "reboot", "open", "0/4", "ERROR_UNDER_MAINTENANCE",
                                          "reboot", "close"));
}

}  // namespace
}  // namespace Qel
