/*
 * Checks the dialogs from opening to answer: which one gets the input, what the caller is told,
 * and what is left behind. A test starts a dialog as a task, takes hold of its presenter or view,
 * plays input or calls the buttons directly, and then awaits the answer. Many tests end by looking
 * at the blur or at references to destroyed objects, since a dialog that goes must take its traces
 * with it. The later fixture adds a home server, whose injected faults bring up the network
 * dialogs.
 */
#include "engine/input/Clipboard.h"
#include "engine/platform/Platform.h"
#include "engine/platform/desktop/DesktopBridge.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/scroll/ScrollView.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "tests/online/net/HomeTest.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/dialogs/DialogItemListItem.h"
#include "ui/framework/dialogs/GetItemDialog.h"
#include "ui/framework/dialogs/NetworkDialog.h"
#include "ui/framework/dialogs/SimpleDialog.h"
#include "ui/framework/dialogs/SimpleWaiting.h"
#include "ui/framework/dialogs/TextOnlyDialog.h"
#include "ui/framework/dialogs/UpdateDialog.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UITipsWindow.h"

namespace Qel {
namespace {

using namespace testing;
using namespace DialogHelper;
using DialogTest = ScreensTest;

TEST_F(DialogTest, TwoAtOnceEachGetTheirOwnAnswerFromTheTopDown) {
  const Task<bool> lower = ShowConfirmDialog("lower", "lower yes", "no", Modal);
  const Task<SimpleDialogResult> upper = ShowDialogExt1("upper", "upper yes", "no", Modal);
  const auto dialogs = Shown<SimpleDialogPresenter>(2);
  // Only the top dialog lies on Modal. The one below is moved to Common and comes back once the
  // upper has closed, so the key press reaches the upper alone.
  EXPECT_TRUE(LiesOn(dialogs[0]->object, Common) && LiesOn(dialogs[1]->object, Modal));
  Play("wait 0.5; key Escape");
  EXPECT_EQ(Await(upper), SimpleDialogResult::Close);
  EXPECT_TRUE(!lower.IsDone() && LiesOn(dialogs[0]->object, Modal) && Blur() == 1);
  Play(R"(tap "lower yes")");
  EXPECT_TRUE(Await(lower));
  RunFrames(2);
  // The references turn empty when their objects are destroyed, which takes a few frames after the
  // answer.
  EXPECT_TRUE(!dialogs[0] && !dialogs[1] && Blur() == 0);
}

TEST_F(DialogTest, ADoubleTapDoesNotAnswerTheQuestionThatItAsks) {
  const Task<bool> asking = ShowConfirmDialog("?", "yes", "no", Modal);
  const Ref<SimpleDialog> dialog = Shown<SimpleDialogPresenter>()[0]->View();
  // A quarter of a second in, the dialog can be seen but its buttons do not react yet, so the
  // second tap of a double tap falls on nothing.
  RunFor(0.25);
  EXPECT_TRUE(dialog->IsVisible() && !dialog->btnOK->IsInteractable() && !dialog->btnCancel->IsInteractable());
  Play(R"(tap "yes")");
  EXPECT_TRUE(Await(asking));
}

TEST_F(DialogTest, TwoThatCloseTogetherEndTheBlur) {
  const Task<bool> lower = ShowInformationDialog("lower", Modal), upper = ShowInformationDialog("upper", Modal);
  // Both are clicked without a frame between them, so the two closings overlap.
  for (const auto& dialog : Shown<SimpleDialogPresenter>(2)) dialog->View()->btnOK->Click();
  EXPECT_TRUE(Await(lower) && Await(upper));
  RunFor(0.5);
  EXPECT_EQ(Blur(), 0);
}

TEST_F(DialogTest, ADialogGoesWithACallerThatIsCancelled) {
  const Task<bool> asking = ShowInformationDialog("?", Modal).EndWith(listener.Get());
  const Ref<SimpleDialogPresenter> dialog = Shown<SimpleDialogPresenter>()[0];
  RunFor(0.5);
  // The task is bound to the listener, so dropping the listener cancels it. The dialog, its blur
  // and its hold on the back key must go without any answer.
  listener.Reset();
  RunFrames(3);
  EXPECT_TRUE(asking.IsDone() && !dialog && Blur() == 0 && !manager->IsGuardBackKey());
}

TEST_F(DialogTest, ButtonsShowTheirPictureAWholeNumberOfTimes) {
  const Task<bool> asking = ShowConfirmDialog("?", "OK", "a longer caption", Modal);
  const Ref<SimpleDialog> dialog = Shown<SimpleDialogPresenter>()[0]->View();
  const Ref<SceneObject> button = dialog->btnOK->object;
  // Removed at once and not at the end of the frame, so that the button does not carry two
  // graphics when the new one is added.
  DestroyNow(Ref<Component>(button->Get<Graphic>()));
  const auto picture = BuiltinAssets::I()->LoadNow<Sprite>("UI/Kit/Icons/Back.svg");
  button->Add<SpriteImage>()->SetSprite(picture);
  // Filling it again works out the button's width anew, now with the new picture.
  Await(dialog->Fill({.message = "?", .buttonOkText = "OK", .buttonCancelText = "a longer caption"}));
  // With a picture 40 wide, a button of 120 gives 3 repeats, which is fine, while 130 would give
  // 3.25 and cut a picture off.
  const float repeats = button->Get<LayoutElement>()->Preferred().x / picture->Size().x;
  EXPECT_GE(repeats, 2);
  EXPECT_FLOAT_EQ(repeats, std::round(repeats));
}

TEST_F(DialogTest, ADialogThatFailsToOpenNeverSaysOk) {
  // These prefabs have a view and a presenter but none of the parts inside, so opening them fails.
  AddAsset("UI/Home/UISimpleDialog.prefab", R"({"components": {"SimpleDialog": {}, "SimpleDialogPresenter": {}}})");
  AddAsset("UI/Home/UITextOnlyDialog.prefab",
           R"({"components": {"TextOnlyDialog": {}, "TextOnlyDialogPresenter": {}}})");
  // Each kind of dialog has to answer with its form of no: Close, false or an empty reference. Ok
  // could make a caller act on a question nobody saw.
  EXPECT_EQ(Await(ShowDialogExt1("?", "yes", "no", Modal)), SimpleDialogResult::Close);
  EXPECT_FALSE(Await(ShowShortOfMoneyDialog("?", Modal)));
  EXPECT_FALSE(Await(ShowTextOnlyDialog("...", Modal, true)));
  EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
  EXPECT_FALSE(FindObjectOfType<Presenter>());
}

// Stands in for the shop with the least that can be opened and closed: the back key ends it
// without a result.
struct TestShop : AwaitUnitPresenter<BaseView> {
  void OnPressBackKey() override { CloseWith(); }
};
// The prefab in the next test names TestShop as a component, so the type must be registered before
// that test runs.
const Registered<TestShop> registered;

TEST_F(DialogTest, ShortOfMoneyAnswersWhenTheShopHasClosed) {
  AddAsset("UI/Home/UIShop.prefab",
           R"({"template": "@UI/Kit/Screen.prefab", "components": {"BaseView": {}, "TestShop": {}}})");
  const Task<bool> asking = ShowShortOfMoneyDialog("?", Modal);
  // Called directly, so the test need not wait until the button takes touches.
  Shown<SimpleDialogPresenter>()[0]->View()->btnOK->onClick();
  const Ref<TestShop> shop = Shown<TestShop>()[0];
  RunFor(0.5);
  // The question has been answered, but its caller waits on until the shop is closed too.
  EXPECT_FALSE(asking.IsDone());
  Play("key Escape");
  EXPECT_TRUE(Await(asking));
  EXPECT_FALSE(shop);
}

TEST_F(DialogTest, AShopThatIsMissingIsToldAndTheCallerGoesOn) {
  // An empty prefab loads but holds no shop to show.
  AddAsset("UI/Home/UIShop.prefab", "{}");
  const Task<bool> asking = ShowShortOfMoneyDialog("?", Modal);
  Shown<SimpleDialogPresenter>()[0]->View()->btnOK->onClick();
  Play(R"(await "ショップを開けませんでした。"; tap "OK")");
  // The answer is still yes: the player did choose the shop, and the caller must not be left
  // waiting.
  EXPECT_TRUE(Await(asking));
  RunFrames(2);
  EXPECT_TRUE(Blur() == 0 && !manager->Find(HomeUIExt::Path(HomeUI::SHOP), nullptr));
}

TEST_F(DialogTest, TenThousandCharactersScrollAndLeaveTheButtonsInTheSafeArea) {
  std::string text;
  // Ten characters a thousand times make the ten thousand.
  for (int i = 0; i < 1000; ++i) text += "あいうえおかきくけこ";
  const Task<bool> asking = ShowConfirmDialog(text, text, "no", Modal);
  const Ref<SimpleDialogPresenter> dialog = Shown<SimpleDialogPresenter>()[0];
  // Each entry is a screen and its safe area, one lying and one upright. The second also tests
  // that an open dialog adapts when the screen changes.
  const std::pair<Vec2Int, Rect> screens[] = {{{1080, 540}, {90, 40, 900, 500}}, {{540, 1080}, {0, 120, 540, 900}}};
  for (const auto& [size, safe] : screens) {
    Screen::I()->Reshape(size, safe);
    RunFor(0.4);
    const Rect button = dialog->View()->btnOK->Rectangle().ScreenBounds();
    EXPECT_TRUE(safe.Contains(button.Min()) && safe.Contains(button.Max()));
    // The window has a fixed width for each orientation, 1200 when the screen is wider than high
    // and 940 otherwise.
    EXPECT_EQ(RectTransform::Of(*dialog->object->FindDeepChild("Window")).Size().x, size.x > size.y ? 1200 : 940);
    EXPECT_GT(dialog->object->GetInChildren<ScrollView>()->Range(1), 10000);
  }
  Play(R"(tap "OK")");
  EXPECT_TRUE(Await(asking));
}

TEST_F(DialogTest, ADraggedDialogIsBackInItsPlaceWhenItReopensOrTheScreenTurns) {
  // Registered and not just shown, so that the same dialog can be run twice.
  const auto dialog = Await(UIManagerExtension::Register<SimpleDialogPresenter>(Modal, HomeUI::SIMPLE_DIALOG, nullptr));
  const auto place = [&] { return dialog->View()->message->Rectangle().ScreenBounds().Center(); };
  const auto asking = dialog->SetParameter({.message = "?"}).Run();
  RunFor(0.5);
  const Vec2 home = place();
  Play(R"(drag "Heading" ~0.1,0.1)");
  // The drag is a share of the screen. At 540 by 1080, a tenth each way makes 54 and 108 pixels.
  EXPECT_NEAR(glm::distance(place(), home + Vec2(54, 108)), 0, 1);
  Play("key Escape");
  Await(asking);
  dialog->Run().Ignore();
  RunFor(0.5);
  EXPECT_NEAR(glm::distance(place(), home), 0, 0.1);

  // This moves the dialog by 0.55 of 1080, or 594 pixels, which is more than the whole height of
  // 540 after the turn.
  Play(R"(drag "Heading" ~0,-0.55)");
  Screen::I()->Reshape({1080, 540}, {0, 0, 1080, 540});
  RunFrames(3);
  EXPECT_TRUE(Screen::I()->SafeArea().Contains(place())) << "turning the phone has put it out of reach";
}

TEST_F(DialogTest, TheTextOnlyDialogComesOpenAndRefusesTheBackKey) {
  // The await ends with the open dialog itself and not with an answer, so it is up to the caller
  // to close it.
  const Ref<TextOnlyDialogPresenter> dialog = Await(ShowTextOnlyDialog("wait", Modal, false));
  Play("key Escape; wait 1");
  EXPECT_EQ(dialog->View()->State(), BaseView::ViewState::OPENED);
  Await(dialog->CloseView());
  EXPECT_FALSE(dialog);
}

TEST_F(DialogTest, TheSharedTextOnlyDialogCanBeAskedForWhileItCloses) {
  // The closing is started but not awaited, so the second request comes in the middle of it.
  Await(ShowTextOnlyDialog("first", Modal, true))->CloseView().Ignore();
  const Ref<TextOnlyDialogPresenter> second = Await(ShowTextOnlyDialog("second", Modal, true));
  // Long enough for the first closing to run out, which must not take the second text with it.
  RunFor(0.5);
  EXPECT_TRUE(second && second->View()->IsVisible() && second->View()->message->GetText() == "second");
}

TEST_F(DialogTest, AWaitingScreenGivesWhatItsTaskReturnsAndItsButtonCancelsThat) {
  // Shows the waiting screen for a task. The first argument decides whether the player may cancel
  // it.
  const auto wait = [this](bool cancelable, Task<std::any> process) {
    return UIManagerExtension::Show<SimpleWaitingPresenter>(Modal, HomeUI::SIMPLE_WAITING, listener.Get(),
                                                            {cancelable, "wait", std::move(process)});
  };
  Source<std::any> process(listener.Get());
  const auto waiting = wait(false, process.Answer());
  // Without leave to cancel, the back key does nothing and the screen waits for its task.
  Play(R"(await "wait"; wait 0.5; key Escape; wait 0.5)");
  EXPECT_FALSE(waiting.IsDone());
  process.Set(7);
  EXPECT_EQ(std::any_cast<int>(Await(waiting).result), 7);

  // Never given a value, so only the button can end this wait.
  Source<std::any> endless(listener.Get());
  const auto cancelled = wait(true, endless.Answer());
  Play(R"(tap "Cancel")");
  EXPECT_FALSE(Await(cancelled).result.has_value());
  // An empty task could never finish, so the screen reports failure and does not wait.
  EXPECT_FALSE(Await(wait(false, {})).succeeded) << "there is no task";
}

// With a home server, and the real dialogs in place of the fixture's.
using ConnectedDialogTest = WithScreens<HomeTest>;

TEST_F(ConnectedDialogTest, RetrySendsAgainAndTheBlockLiftsMeanwhile) {
  LogIn();
  // No request is named and the fault strikes once, so the first request fails and the retry gets
  // through.
  server->Inject({.action = Fault::Status{500}});
  const auto request = HomeRequest::I()->Send<::Home::GetGang>({});
  EXPECT_FALSE(Shown<NetworkDialogPresenter>()[0]->View()->Interactable()) << "it comes unasked";
  // The loading screen must let go of the input while the dialog is up, or the retry button could
  // not be tapped.
  EXPECT_FALSE(manager->uiLoading->BlocksInput());
  Play(R"(tap "リトライ")");
  EXPECT_TRUE(Await(request).Succeeded());
}

TEST_F(ConnectedDialogTest, TheReportIsCopiedOrSentAndThenTheDialogAnswersNo) {
  const NetworkDialogContent content{NetworkButtonMode::CLOSE, ::enm::ERROR_TIMEOUT, "web-042", "words", "stack"};
  const Task<bool> offline = HomeRequest::I()->dialogs->RunNetworkDialog(content);
  // Nobody is logged in yet, so the report is refused, and copying is the way left. Neither tap
  // closes the dialog, but the copy ends it with a no.
  Play(
      R"(tap "Report"; await "サーバと接続していないため報告できません"; tap "OK"; tap "Copy"; await "コピーしました"; tap "OK")");
  EXPECT_FALSE(Await(offline));
  // The 0 on the first line stands where the user's id goes, as there is no user before the login.
  // The date and the fields of the content follow, one to a line.
  EXPECT_THAT(Clipboard::Get(), MatchesRegex("0\n[0-9]{4}/[0-9]{2}/[0-9]{2}\nweb-042\nErrorTimeout\nwords\nstack\n"));

  LogIn();
  const Task<bool> online = HomeRequest::I()->dialogs->RunNetworkDialog(content);
  Play(R"(await "エラーコード：12.042"; tap "Report"; await "報告しました"; tap "OK")");
  EXPECT_FALSE(Await(online));
  // The report may reach the server's list a little after the dialog has answered.
  RunUntil([&] { return !server->BugReports().empty(); });
  EXPECT_THAT(server->BugReports()[0], StartsWith(fmt::format("{}\n", user.profile().userid())));
}

TEST_F(ConnectedDialogTest, WithoutAServerTheBuiltInTextsServe) {
  // With the server gone no texts can be fetched, so the message has to come from the game itself.
  server.reset();
  const Task<bool> asking = HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::RETRY, "");
  Play(R"(await "接続に失敗しました"; wait 0.5; key Escape)");
  EXPECT_FALSE(Await(asking));
}

struct BridgeWithoutBrowser : DesktopBridge {
  // Notes the address and reports success, so the test sees what would be opened without starting
  // a browser.
  bool OpenAddress(const std::string& address, const std::string&) override {
    opened.push_back(address);
    return true;
  }
  std::vector<std::string> opened;
};

TEST_F(ConnectedDialogTest, TheUpdateDialogOpensWithoutItsLinksAndFetchesThemForTheStoreButton) {
  Platform::I()->device = MakeOwn<BridgeWithoutBrowser>();
  // Points into the bridge that the platform now owns, so it is good only until the device is
  // replaced.
  const auto& opened = static_cast<BridgeWithoutBrowser&>(*Platform::I()->device).opened;
  LogIn();
  server->Inject({.on = "getGang", .action = Fault::Result{::enm::ERROR_VERSION_APP}});
  // This fault stays until it is cleared, so the dialog has to open without the links that come
  // with the master data.
  server->Inject({.on = "masterData", .times = Fault::Always, .action = Fault::Status{500}});
  const auto request = HomeRequest::I()->Send<::Home::GetGang>({});
  const Ref<UpdateDialogPresenter> dialog = Shown<UpdateDialogPresenter>()[0];
  EXPECT_FALSE(manager->uiLoading->BlocksInput());

  // From here on the master data can be had, and the press on the store button fetches it before
  // it opens the address.
  server->ClearFaults();
  dialog->View()->btnStore->onClick();
  RunUntil([&] { return !opened.empty(); });
  EXPECT_THAT(opened, ElementsAre("https://jyrn.example/store/1"));
  Play("wait 0.5; key Escape");
  // Closing the update dialog does not repeat the request, so its sender gets a failure.
  EXPECT_FALSE(Await(request).Succeeded());
}

TEST_F(ConnectedDialogTest, ARewardWithoutAPictureShowsItsKindAndNoEmptyCount) {
  std::vector<::common::Reward> rewards(3);
  // The rewards carry an id but no count, so each row must hide its Count and not show an empty
  // one.
  rewards[0].mutable_gang()->set_id(1);
  rewards[1].mutable_parts()->set_id(110101);
  rewards[2].mutable_bullet()->set_id(1);
  const Task<bool> asking = ShowGetRewardDialog("!", rewards, Modal);
  std::vector<std::string> pictures;
  for (const auto& row : Shown<SimpleDialogPresenter>()[0]->object->GetAllInChildren<DialogItemListItem>()) {
    pictures.emplace_back(row->object->GetInChildren<SpriteImage>()->GetSprite()->Name());
    EXPECT_FALSE(row->object->FindChild("Count")->IsActive());
  }
  EXPECT_THAT(pictures, ElementsAre("Gang", "Clothes", "Bullet"));
}

TEST_F(ConnectedDialogTest, RewardsAskForTheirIconsAndAnUnknownOneIsLeftOut) {
  Await(ParamTextCatalog::I()->Load(TextType::TextUICommon, /*useCache=*/false));
  std::vector<::common::Reward> rewards(2);
  rewards[0].mutable_ticket()->set_id(2);
  // No ticket has this id, so its row is dropped and the list holds one row instead of two.
  rewards[1].mutable_ticket()->set_id(999);
  const Task<bool> asking = ShowGetRewardDialog("!", rewards, Modal);
  EXPECT_THAT(Shown<SimpleDialogPresenter>()[0]->object->GetAllInChildren<DialogItemListItem>(), SizeIs(1));
  Await(UISpriteManager::LoadCreditWithGoldIconSprite(3, false));
  // The log shows which pictures were asked for. Ticket 2 leads to Ticket02 and the credit icon
  // for 3 to L03.
  EXPECT_THAT(LogText(), AllOf(HasSubstr("UI/Icon/ui_Icon_Ticket02_S.png"), HasSubstr("UI/Icon/ui_Icon_Gc_L03.png")));
}

TEST_F(ConnectedDialogTest, TipsThatAreClosedWhileTheyLoadNeverShow) {
  manager->OpenTips();
  manager->CloseTips();
  // Waits until loading has really begun. The further second gives a late answer time to open the
  // window by mistake.
  RunUntil([&] { return TimesSeen("masterData") > 0; });
  RunFor(1);
  EXPECT_EQ(manager->uiTipsWindow->State(), UITipsWindow::ViewState::CLOSED);
  manager->OpenTips();
  RunUntil([&] { return manager->uiTipsWindow->IsVisible(); });
  EXPECT_THAT(manager->uiTipsWindow->object->FindDeepChild("Message")->Get<Text>()->GetText(), Not(IsEmpty()));
}

TEST_F(DialogTest, ASecondItemEndsTheWaitForTheFirst) {
  const auto dialog = Await(manager->AddAsync<GetItemDialog>(Common, "UI/Home/UIGetItemDialog", nullptr));
  const Task<> dollars = dialog->ShowGetDollarDialog(1234567, "well done");
  // Dollars are written with separators, and the credits below without them. The text can already
  // be read while the dialog opens, but the key is not taken yet.
  Play(R"(await "1,234,567"; await "well done"; key Escape; wait 1)");
  EXPECT_FALSE(dollars.IsDone()) << "the key came while it opened";
  // There is one dialog for both, so a new item ends the first wait at once, without a frame.
  const Task<> credits = dialog->ShowGetCreditDialog(1234567, "");
  EXPECT_TRUE(dollars.IsDone());
  // The key counts only after the opening scene has gone, so the script waits for that first.
  Play(R"(await "1234567"; gone "CutIn"; wait 1; key Escape)");
  EXPECT_TRUE(credits.IsDone());
  Await(dialog->Close());
  Play(R"(gone "Prize")");
}

// Does what a caller does who shows one item and then closes. If another item has taken over
// meanwhile, this Close must not take it away.
Task<> ShowAndClose(Ref<GetItemDialog> dialog, int64_t credits) {
  co_await dialog->ShowGetCreditDialog(credits, "");
  co_await dialog->Close();
}

TEST_F(DialogTest, ASecondItemStaysThoughTheFirstCallerCloses) {
  const auto dialog = Await(manager->AddAsync<GetItemDialog>(Common, "UI/Home/UIGetItemDialog", nullptr));
  // The second item comes once while the first is still opening and once when it is fully open.
  for (const char* untilTheSecond : {R"(await "111")", R"(await "111"; wait 1)"}) {  // opening, and open
    const Task<> first = ShowAndClose(dialog, 111);
    Play(untilTheSecond);
    const Task<> second = ShowAndClose(dialog, 222);
    Play(R"(await "222"; wait 1.5)");
    // The first caller has long asked for the closing by now, yet the second item must still be
    // waiting for its tap.
    ASSERT_TRUE(first.IsDone() && !second.IsDone());
    Play(R"(tap "受け取る"; gone "Prize")");
    // The dialog is used again in the next round, so the second caller has to be through with
    // closing it.
    Await(second);
  }
}

}  // namespace

}  // namespace Qel
