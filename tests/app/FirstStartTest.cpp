/*
 * Plays the start of the game as a person would, by taps and typing, against a test server:
 * registering, linking, transferring, recovering, and all this with damaged files or a full disk.
 * The fixture launches without an account, and a further Launch stands for the next start on the
 * same device. Tests judge by the text on screen, by how often the server has seen a request, and
 * by the account file, whose bytes they save, swap or cut.
 */
#include "audio/SoundManager.h"
#include "engine/input/Clipboard.h"
#include "engine/net/Http.h"
#include "engine/scene/NameSearch.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/ui/controls/Button.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/user/AccountRecords.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "shell/settings/AccountManager.h"
#include "shell/storage/HomeStorage.h"
#include "tests/game/GameTest.h"
#include "tests/support/FullDisk.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

using namespace testing;

class FirstStartTest : public GameTest {
 protected:
  FirstStartTest() { Launch(); }

  // Goes through the settings to the issuing screen and returns the code by way of the clipboard,
  // after closing the screens it opened.
  std::string IssueTransferCode() {
    Play(R"(tap "Settings"; wait 1)");
    FindObjectNamed("Transfer")->GetInChildren<Button>()->Click();
    Play(
        R"(tap "Next"; tap "Issue"; tap "CopyCode"; tap "UITransferIssueCode(Clone)/Close"; gone "CopyCode"; key Escape)");
    return Clipboard::Get();
  }
  // Fills in name and code but does not send them, so a test can still change the conditions
  // before it taps Transfer.
  void FillTransferForm(const std::string& name, const std::string& code) {
    Play(R"(tap "TakeOver"; tap "Next"; tap "Input")");
    Play(fmt::format(R"(tap "PlayerName"; type "{}"; tap "TransferCode"; type "{}")", name, code));
  }

  const std::filesystem::path userFile = HomeStorage::PathOf(AuthData::Key);
};

TEST_F(FirstStartTest, ANewPlayerRegistersAndTheNextStartGoesStraightToTheDoor) {
  Play(R"(tap "Start"; await "Later"; wait 1; key Escape; wait 1; key Escape; tap "Register")");
  EXPECT_THAT(ShownText(), HasSubstr("名前の文字数が正しくありません。"));
  SubmitName("ばか やろう");
  EXPECT_THAT(ShownText(), HasSubstr("使用できない言葉が含まれています。"));
  // The three bad names are turned down on the device; no request goes out for them.
  EXPECT_EQ(TimesSeen("register"), 0);
  Play(R"(tap "Card/Name"; type "ש")");
  EXPECT_THAT(ShownText(), HasSubstr("名前に使用できない文字です。"));

  // The Backspace removes the refused letter. From the typed text the emoji is dropped and the
  // rest is cut to 8 characters: the 3 of "<b>" and 5 more, so the last one is lost.
  Play(R"(tap "Icon7"; tap "Card/Name"; key End; key Backspace; type "<b>😀ネオン街の王"; tap "Register")");
  AwaitText("ようこそ、ギャングの街へ");
  ReadGuide();
  EXPECT_EQ(AwaitDoor(), "<b>ネオン街の");
  EXPECT_EQ(UserManager::I()->User().profile().icon(), 7);
  EXPECT_EQ(TimesSeen("serverSource"), 1);
  EXPECT_THAT(ShownText(), AllOf(HasSubstr("Lv.01\n"), HasSubstr("10,000\n100\n")));

  Launch();
  EXPECT_EQ(AwaitDoor(), "<b>ネオン街の");
  // Still the one registration of the first start; the second start has used the stored account.
  EXPECT_EQ(TimesSeen("register"), 1);
  Play("wait 2");  // a piece that is missing has ended by then
  PlayUntil([] { return SoundManager::I()->IsPlayingBgm(SoundManager::BgmSlot::Main1); });
  UserManager::I()->User().set_dollar(1234567);
  // Changing the user alone is not enough; publishing makes the shown amount follow.
  UserManager::I()->PublishUser();
  EXPECT_THAT(ShownText(), HasSubstr("1,234,567"));
}

TEST_F(FirstStartTest, ALinkThatWasPromisedAndNotMadeIsToldOf) {
  Play(R"(tap "Start"; tap "Link"; tap "OK"; gone "Account"; tap "OK")");
  SubmitName("Joe");
  // Placed after the name is sent and before the guide is finished, so the registration succeeds
  // and the login needed for the link fails. The player keeps the account and is told that the
  // link was not made.
  server->Inject({.on = "login", .action = Fault::Result{::enm::ERROR_UNDER_HOME_MAINTENANCE}});
  ReadGuide();
  Play(R"(await "アカウントを連携できませんでした。"; tap "OK")");
  EXPECT_EQ(AwaitDoor(), "Joe");
  EXPECT_EQ(TimesSeen("linkThirdParty"), 0);
}

TEST_F(FirstStartTest, ATransferMovesTheAccountAndTheOldDeviceIsToldSo) {
  RegisterAs("Joe");
  const std::string code = IssueTransferCode();
  // Kept to play the old device again once the account has moved.
  const Bytes oldDevice = *ReadFile(userFile);
  AccountManager::I()->config.sound.isDeliveryMode = true;
  AccountManager::I()->Save();

  RemoveAccountFiles();
  Launch();
  // One character too many makes the code wrong. The same form is then corrected with a Backspace
  // and sent again.
  FillTransferForm("Joe", code + "x");
  Play(R"(tap "Transfer"; tap "Cancel")");
  AwaitText("名前とコードを確かめてください。");
  Play(R"(tap "OK")");
  Play(R"(tap "TransferCode"; key End; key Backspace; tap "Transfer")");
  EXPECT_EQ(AwaitDoor(), "Joe");

  // The old device returns with an account that has moved. Its file must be set aside under
  // another name with its bytes intact, and the old device's sound setting must be back to false.
  ReplaceFile(userFile, oldDevice);
  Launch();
  AwaitText("この端末のアカウントは使えなくなりました。");
  EXPECT_FALSE(std::filesystem::exists(userFile));
  EXPECT_EQ(ReadFile(userFile.string() + ".refused"), oldDevice);
  EXPECT_FALSE(AccountManager::I()->config.sound.isDeliveryMode);
  // After the refusal a new account can be made on this device.
  RegisterAs("Ann");
}

TEST_F(FirstStartTest, ADamagedFileIsToldOfAndKeptAndALinkBringsTheAccountBack) {
  Play(R"(tap "Start"; tap "Link"; tap "OK"; gone "Account"; tap "OK")");
  SubmitName("Joe");
  ReadGuide();
  AwaitDoor();
  EXPECT_EQ(TimesSeen("linkThirdParty"), 1);

  Bytes half = *ReadFile(userFile);
  // Half of the file cannot be read as an account, yet it is kept for later under the .damaged
  // name, byte for byte.
  half.resize(half.size() / 2);
  ReplaceFile(userFile, half);
  Launch();
  AwaitText("端末のアカウント情報を読み込めません。");
  Play(R"(tap "Start"; tap "Link")");
  AwaitText("Joe");
  Play(R"(tap "UseOld"; await "データ連携が完了しました。"; tap "OK")");
  EXPECT_EQ(AwaitDoor(), "Joe");
  // The link brought the old account back, so no second registration was made.
  EXPECT_EQ(TimesSeen("register"), 1);
  EXPECT_EQ(ReadFile(userFile.string() + ".damaged"), half);
}

TEST_F(FirstStartTest, ARecoveryOutlastsARestartAndIsGivenUpOnlyOnPurpose) {
  Play(R"(tap "Contact"; tap "問い合わせる")");
  AwaitText("データの復旧を受け付けています。");
  const std::string inquiryCode = UserManager::I()->InquiryCode();
  ASSERT_NE(inquiryCode, "");

  Launch();
  AwaitText("データの復旧を受け付けています。");
  EXPECT_THAT(ShownText(), HasSubstr(inquiryCode));
  // Both pages are really fetched from the address the catalog gives, to show that the link leads
  // to a page.
  for (const IdStaticLink link : {IdStaticLink::UrlTermsOfService, IdStaticLink::UrlContactDataRecovery}) {
    const auto address = StaticLinkCatalog::I()->GetUrl(link, true, {{inquiryCode}});
    PlayUntil([&] { return address.IsDone(); });
    const auto page = SendHttp({.url = address.Result()});
    PlayUntil([&] { return page.IsDone(); });
    EXPECT_THAT(page.Result().Text(), StartsWith("<!DOCTYPE html>"));
  }

  // An answer without a code must not replace the one that is there.
  const std::optional<Bytes> recovery = ReadFile(userFile);
  ::Home::Response withoutCode;
  withoutCode.mutable_header();
  withoutCode.mutable_register_();
  server->Inject({.on = "register", .action = Fault::Body{withoutCode.SerializeAsString()}});
  // Backing out at the first question keeps the recovery. Only the second, deliberate choice to
  // start anew goes on to the name.
  Play(R"(tap "Start"; tap "やめる"; tap "Start"; tap "新しく始める"; tap "Later")");
  SubmitName("Joe");
  Play(R"(tap "Close")");
  EXPECT_EQ(ReadFile(userFile), recovery);
  // The faulty answer was used up by the first attempt, so this one gets a proper account.
  Play(R"(tap "Register")");
  ReadGuide();
  EXPECT_EQ(AwaitDoor(), "Joe");
}

TEST_F(FirstStartTest, OnAFullDiskTheNewAccountIsHeldUntilItCanBeStored) {
  Play(R"(tap "Start"; tap "Later")");
  {
    // The disk is full until the end of this block.
    const FullDisk full;
    SubmitName("Joe");
    // The server has registered the name already. Trying to store it again on the full disk fails
    // once more, and the user does not count as registered until it is stored.
    Play(R"(tap "OK"; wait 1)");
    AwaitText("アカウントを端末に保存できません。");
    EXPECT_FALSE(UserManager::I()->UserRegistered());
  }
  Play(R"(tap "OK"; await "Next")");
  Launch();
  EXPECT_EQ(AwaitDoor(), "Joe");
  // The account that was held is the one that got stored; the player did not have to register
  // twice.
  EXPECT_EQ(TimesSeen("register"), 1);
}

TEST_F(FirstStartTest, OnAFullDiskTheDownloadAsksForRoom) {
  RegisterAs("Joe");
  Launch();
  // Without something to remove there would be no download to run out of room.
  ASSERT_GT(std::filesystem::remove_all(Folders::Data() / "ManagedAssetsCache"), 0);
  {
    const FullDisk full;
    AwaitText("ダウンロードしたデータを\n端末に保存できません。");
  }
  Play(R"(tap "OK")");
  // First waits until the lobby has been left, so the door awaited next belongs to the new
  // attempt.
  PlayUntil([] { return !IsIn<StateHomeOnline>(); });
  EXPECT_EQ(AwaitDoor(), "Joe");
}

TEST_F(FirstStartTest, OnAFullDiskATransferCodeIsNotSpent) {
  RegisterAs("Joe");
  const std::string code = IssueTransferCode();
  RemoveAccountFiles();
  Launch();
  FillTransferForm("Joe", code);
  {
    const FullDisk full;
    Play(R"(tap "Transfer")");
    AwaitText("引き継ぎを行いませんでした。");
  }
  // Room is checked before the request is sent. The code is still good, and the same form goes
  // through once the disk has space.
  EXPECT_EQ(TimesSeen("transferAccount"), 0);
  Play(R"(tap "OK"; tap "Transfer")");
  EXPECT_EQ(AwaitDoor(), "Joe");
}

}  // namespace
}  // namespace Qel
