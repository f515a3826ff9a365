/*
 * Offers a button for each entry of a table of acts, and each act plays one dialog, window or
 * effect and returns a short text on how it ended. The view enters a game state, starts the local
 * server, loads the common texts and then copies its button once per act. A press runs the act as
 * a task bound to the view, and its text ends up in the answer label. Acts that need a certain
 * reply from the server inject it before they send or open anything.
 */
#include "engine/app/Screen.h"
#include "engine/base/Log.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/tween/Ease.h"
#include "examples/screens/Backstage.h"
#include "home/vault/VaultIcon.h"
#include "minigame/UIMiniGame.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "online/net/ServerDateTime.h"
#include "proto/home.pb.h"
#include "shell/GameState.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/dialogs/GetItemDialog.h"
#include "ui/framework/dialogs/MasterDataDialog.h"
#include "ui/framework/dialogs/SimpleDialog.h"
#include "ui/framework/dialogs/TextOnlyDialog.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UIScreenWipe.h"
#include "ui/framework/system/UITipsWindow.h"
#include "ui/framework/system/UITransitionFade.h"
#include "ui/framework/web/SimpleWebView.h"
#include "ui/framework/widgets/Captions.h"
#include "ui/framework/widgets/ValueAnimation.h"

namespace Qel {
namespace {

using enum UI::Canvas;
using namespace DialogHelper;
using Said = Task<std::string>;  // what the flow has been answered

std::string Told(bool answer) { return answer ? "true" : "false"; }

Said Confirm() {
  const bool answer = co_await ShowConfirmDialog("このメンバーで出撃する？", "出撃！", "やめる", Modal);
  co_return Told(answer);
}

Said Choose() {
  const SimpleDialogResult answer = co_await ShowDialogExt1("金庫の中身をどうする？", "山分け", "独り占め", Modal);
  co_return std::string(NameOf(answer));
}

Said Fail() {
  const bool answer =
      co_await ShowErrorDialog("アカウントを連携できませんでした。", "時間をおいて、もう一度お試しください。", Modal);
  co_return Told(answer);
}

Said Reward() {
  // Each entry is filled with another kind of reward. The indices below go up to 6, so a further
  // kind needs a larger vector.
  std::vector<::common::Reward> rewards(7);
  rewards[0].set_dollar(250000);
  rewards[1].mutable_cregit()->set_free(300);
  rewards[2].mutable_ticket()->set_id(2);
  rewards[2].mutable_ticket()->set_count(3);
  rewards[3].mutable_vip()->set_days(7);
  rewards[4].mutable_gang()->set_id(1);
  rewards[5].mutable_parts()->set_id(110101);
  rewards[6].mutable_bullet()->set_id(1);
  const bool answer = co_await ShowGetRewardDialog("本日の分け前だ！", rewards, Modal);
  co_return Told(answer);
}

Said BeShortOfMoney() {
  const bool answer = co_await ShowShortOfMoneyDialog("ドルが足りない！", Modal);
  co_return Told(answer);
}

Said Phone() {
  SetSmartphoneMode(true);
  const Task<bool> asking = ShowConfirmDialog("チームから誘いが来ている。", "参加する", "断る", Modal);
  // The mode is switched back before the answer is awaited, so it doesn't stay on for whatever
  // else opens while this dialog waits.
  SetSmartphoneMode(false);
  co_return Told(co_await asking);
}

Said LongText() {
  std::string text;
  for (int rule = 1; rule <= 600; ++rule) text += fmt::format("第{}条　ドルは仲間と山分けだ。\n", rule);
  const bool answer = co_await ShowInformationDialog(text, Modal);
  co_return Told(answer);
}

Said TwoAtOnce() {
  // The first question is kept as a task and not awaited yet, so the second opens while the first
  // is still unanswered. The result names the upper answer first: "true false" is a yes to the
  // second question and a no to the first.
  const Task<bool> lower = ShowConfirmDialog("ひとつめの質問だ。\nこちらは下で待っている。\n\n\n\n準備はいいか？",
                                             "いいぞ", "まだだ", Modal);
  const bool upper = co_await ShowConfirmDialog("ふたつめが割り込んだ！", "はい", "いいえ", Modal);
  const bool below = co_await lower;
  co_return Told(upper) + " " + Told(below);
}

Said Wait() {
  // This dialog isn't the shared one, so closing it here after two seconds leaves other users of
  // the shared instance alone.
  const auto dialog = co_await ShowTextOnlyDialog("仲間を集めています…", Modal, /*isSharedInstance=*/false);
  co_await NextTime(2);
  co_await dialog->CloseView();
  co_return "closed";
}

Said LoseOwner() {
  Own<Object> owner = MakeOwn<Object>();
  const auto asking = UIManagerExtension::Show<SimpleDialogPresenter>(
      Modal, HomeUI::SIMPLE_DIALOG, owner.Get(), {.message = "持ち主は１秒で消える。", .buttonOkText = "OK"});
  co_await NextTime(1);
  owner.Reset();
  // Try turns the cancellation into an empty outcome; a plain co_await would end the act without a
  // text. Whoever presses OK within the first second still gets "answered".
  const auto outcome = co_await Try(asking);
  co_return outcome ? "answered" : "cancelled";
}

Said Celebrate() {
  const auto dialog = co_await UIManager::I()->AddAsync<GetItemDialog>(Common, "UI/Home/UIGetItemDialog", nullptr);
  co_await dialog->ShowGetDollarDialog(1234567, "金庫破り成功！");
  co_await dialog->Close();
  UIManager::I()->RemoveByInstance(dialog->object);
  co_return "taken";
}

Said Request(HomeServer::Fault fault) {
  // The fault has to be in place before the request goes out, or the server would answer it in the
  // ordinary way.
  Backstage::I()->server.Inject(std::move(fault));
  const auto response = co_await HomeRequest::I()->Send<::Home::CheckMaintenance>({});
  co_return response.Succeeded() ? "succeeded" : "failed";
}

Said LoseConnection() { return Request({.delay = std::chrono::seconds(1), .action = HomeServer::Fault::Status{500}}); }

Said BeTooOld() { return Request({.action = HomeServer::Fault::Result{::enm::ERROR_VERSION_APP}}); }

// No load fails here: the dialog is shown directly, with a made-up message and detail.
Said FailMasterData() {
  const auto answer = co_await UIManagerExtension::Show<MasterDataDialogPresenter>(
      System, HomeUI::MASTERDATA_DIALOG, nullptr, {"データの取得に失敗しました。", "BulletData: status 500"});
  co_return Told(answer.result);
}

// Plays a whole loading screen: fade out, open the tips, count up the bytes, close the tips and
// fade in. The tips are opened and closed while the fade covers the screen, so neither change is
// seen.
Said Cover() {
  constexpr int Steps = 40;
  constexpr int64_t BytesPerStep = 314159;
  const Ref<UIManager> manager = UIManager::I();
  co_await manager->uiTransitionFade->BeginAsync({});
  manager->OpenTips();
  while (manager->uiTipsWindow->State() == UITipsWindow::ViewState::LOADING) co_await NextFrame();
  // Both ends are included, so the bar shows 41 values, from 0 to the full 12,566,360 bytes, in
  // about two seconds.
  for (int step = 0; step <= Steps; ++step) {
    manager->uiLoading->SetBytes(step * BytesPerStep, Steps * BytesPerStep);
    co_await NextTime(0.05f);
  }
  manager->CloseTips();
  co_await manager->uiTransitionFade->EndAsync();
  co_return "uncovered";
}

Said Wipe() {
  constexpr float Seconds = 0.6f;
  const auto wipe = co_await UIManager::I()->AddAsync<UIScreenWipe>(System, "UI/System/UIScreenWipe", nullptr);
  const auto target = UIManager::I()->object->FindDeepChild("Boss")->Get<RectTransform>();
  // The screen's diagonal is the longest distance on it, about 1836 pixels at 1600x900, so the
  // size doesn't depend on where the target stands.
  const float wide = glm::length(Vec2(Screen::I()->Size()));
  const float narrow = target->ScreenBounds().width * 0.6f;
  wipe->StartWipeTransition(target, wide, narrow, Seconds);
  // Starting a wipe doesn't wait for it. Of these 1.2 seconds the first 0.6 are the closing, and
  // the rest holds the narrow picture before it opens again.
  co_await NextTime(2 * Seconds);
  wipe->StartWipeTransition(target, narrow, wide, Seconds);
  co_await NextTime(Seconds);
  UIManager::I()->RemoveByInstance(wipe->object);
  co_return "wiped";
}

// Treats all three buttons like the back key, so each of them leaves the menu the same way. The
// prefab must have objects with these names.
class PiecesPresenter final : public UnitPresenter<BaseView> {
  void Setup() override {
    for (const char* button : {"Close", "Back", "Go"}) {
      object->FindDeepChild(button)->Get<Button>()->onClick.Add(this, &PiecesPresenter::OnPressBackKey);
    }
  }
};

Said BrowsePieces() {
  const auto menu = co_await UIManager::I()->AddAsync<PiecesPresenter>(Modal, "Showcase/Pieces", nullptr);
  menu->View()->canvas = Modal;
  co_await menu->Run();
  while (menu->View()->IsVisible()) co_await NextFrame();
  // Being invisible isn't enough for removal: the view may still be moving, and its object has to
  // last until that is over.
  co_await menu->View()->WaitUntilStill();
  UIManager::I()->RemoveByInstance(menu->object);
  co_return "closed";
}

// The box is a screen of the home; its answers are made up here.
Said OpenPresents() {
  ::Home::Response answer;
  answer.mutable_header()->set_result(::enm::SUCCESS);
  auto& box = *answer.mutable_getpresent();
  const int64_t now = ServerDateTime::I()->NowUnixTime();
  // Appends a present and returns its empty reward for the caller to fill. The id is the count
  // after appending, so the ids run from 1; the limit is given in seconds from now.
  const auto add = [&](const char* title, const char* caption, int64_t seconds) -> ::common::Reward& {
    auto& present = *box.add_present();
    present.set_id(box.present_size());
    present.set_title(title);
    present.set_caption(caption);
    present.set_limitdate(now + seconds);
    return *present.mutable_reward();
  };
  // The limits cover the different lengths of time left: about 30 days here, then 1 day 1 hour 1
  // minute 1 second, a little over 2 hours, 20 minutes and 55 seconds.
  add("ようこそ！ 街の仲間より", "はじめての軍資金", 2600000).set_dollar(250000);
  add("運営からのお詫び", "<b>メンテナンス</b>が長引いたため、すべてのプレイヤーにお配りしています", 90061)
      .mutable_cregit()
      ->set_free(300);
  auto& ticket = *add("ランク達成報酬", "シルバー到達おめでとう！", 7300).mutable_ticket();
  ticket.set_id(2);
  ticket.set_count(3);
  add("期間限定キャンペーン「真夜中の大強盗」参加報酬", "VIPライセンス", 1200).mutable_vip()->set_days(7);
  add("新しい仲間", "ギャング", 55).mutable_gang()->set_id(1);
  auto& bonus = *box.mutable_dailyloginbonus();
  bonus.set_changeabledate(now + 30000);
  for (const int dollars : {5000, 8000, 20000}) bonus.add_nextdayreward()->set_dollar(dollars);
  // The made-up answer is bound to getPresent and must be waiting at the server before the screen
  // opens.
  Backstage::I()->server.Inject({.on = "getPresent", .action = HomeServer::Fault::Body{answer.SerializeAsString()}});
  co_await UIManagerExtension::ShowUntilClosed(Modal, HomeUI::PRESENT, nullptr);
  co_return "closed";
}

Said Page() {
  // The page has to be one of those that Backstage copies into its content, which are rules and
  // guide.
  co_await WebViewHelper::ShowSimpleWebView("${BASE_URL}rules");
  co_return "closed";
}

Said Widgets() {
  const Ref<SceneObject> widgets = co_await UIManager::I()->AddAsync(Modal, "Showcase/Widgets", nullptr);
  co_await widgets->Get<BaseView>()->Open();
  // The vault data must be loaded before the icons are set up. With throws set, a failed load ends
  // the act here instead of going on without the data.
  co_await MasterDataHelper::I()->Load({VaultDataCatalog::I()}, {.throws = true});
  const auto vaults = widgets->GetAllInChildren<VaultIcon>();
  vaults[0]->Setup(1, 0, 0);
  // Three of the icons are given a vault or a state of their own, and this one a time as well:
  // 12,345 seconds from now, which is 3 hours 25 minutes 45 seconds.
  vaults[1]->Setup(4, 1, ServerDateTime::I()->NowUnixTime() + 12'345);
  vaults[2]->Setup(0, 2, 0);
  vaults[3]->SetupAsLockedSlot();
  widgets->FindDeepChild("Gauge")->FindDeepChild("Level")->Add<ImageFillAnimation>()->StartAnimation(0, 0.7f, 1);
  co_await NextTime(6);
  UIManager::I()->RemoveByInstance(widgets);
  co_return "gone";
}

Said WaitForMatch() {
  co_await MasterDataHelper::I()->Load(LoadSets::Battle(), {.throws = true});
  // The three card lists belong together by position: card 4 has level 30 and 3 limit breaks. They
  // must keep the same length.
  Battle::UserData player{.characterCustomData = Game::Character(),
                          .cardIds = {1, 2, 3, 4},
                          .cardLevels = {1, 7, 18, 30},
                          .cardLimitBreakCounts = {0, 0, 1, 3}};
  player.characterCustomData->characterId = Game::CharacterId{1};
  // The callback below holds this by reference. It lives in the coroutine's frame, which stays
  // while the act waits for the answer.
  Source<> cancelled(UIManager::I().Get());
  const auto cancel = [&cancelled]() -> Task<> { return cancelled.Set(), Task<>(); };
  UIMiniGame::OpenForMatching(player, ::enm::BATTLE_MODE_RANK, cancel);
  // The act goes on only when the matching is cancelled. It then reuses the same window to run the
  // loading bar from empty to full in two seconds.
  co_await cancelled.Answer();
  const Ref<UIMiniGame> window = FindObjectOfType<UIMiniGame>();
  window->OpenLoading();
  co_await Animate(window.Get(), 2, Ease::Linear, [window](float factor) { window->SetLoadingProgress(factor); });
  UIManager::I()->CloseMiniGame();
  co_return "cancelled";
}

// The name goes to the copied button's object and stands before the answer, while the caption is
// what the button shows. Acts are plain functions without captures, so the table can be constexpr.
struct Act {
  const char* name;
  const char* caption;
  Said (*run)();
};

constexpr Act Acts[] = {
    {"Pieces", "部品", &BrowsePieces},
    {"Presents", "プレゼント", &OpenPresents},
    {"Confirm", "確認", &Confirm},
    {"Choose", "三択", &Choose},
    {"Fail", "エラー", &Fail},
    {"Rewards", "報酬", &Reward},
    {"BeShortOfMoney", "金欠", &BeShortOfMoney},
    {"Phone", "スマホ", &Phone},
    {"LongText", "長文", &LongText},
    {"TwoAtOnce", "同時に２つ", &TwoAtOnce},
    {"Wait", "待機", &Wait},
    {"LoseOwner", "持ち主消失", &LoseOwner},
    {"Celebrate", "アイテム", &Celebrate},
    {"LoseConnection", "通信切断", &LoseConnection},
    {"BeTooOld", "旧バージョン", &BeTooOld},
    {"FailMasterData", "データ取得", &FailMasterData},
    {"Load", "ロード", &Cover},
    {"Wipe", "ワイプ", &Wipe},
    {"Page", "ウェブ", &Page},
    {"Widgets", "部品", &Widgets},
    {"WaitForMatch", "マッチング", &WaitForMatch},
};

}  // namespace

// Stands in for the home, so that the back key asks whether to quit.
class StateShowcase final : public GameState, public IHomeState {};

// A view without a presenter, which StateEditUI opens: a button for each act, and what it was answered.
class Showcase final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override {
    BaseView::Fields(f);
    f("button", button);
    f("answer", answer);
  }

 private:
  void OnCreate() override {
    // The view's opening waits for Begin, and EndWith ties that task to the view, so it doesn't go
    // on using a destroyed one.
    OnViewOpened.Add(this, [](Showcase& self) -> Task<> { return self.Begin().EndWith(&self); });
  }

  Task<> Begin() {
    GameManager::I()->Enter<StateShowcase>();
    // The first access builds the server and redirects the client to it. It must come before the
    // load below, which would otherwise go to another host.
    Backstage::I();
    co_await MasterDataHelper::I()->Load({ParamTextCatalog::I()->GetIParam(TextType::TextUICommon)},
                                         {.showUi = true, .throws = true});
    for (const Act& act : Acts) {
      // The button in the prefab is only the pattern. Each copy joins the pattern's parent and is
      // switched on explicitly, so the pattern itself can stay hidden.
      const Ref<SceneObject> copy = Instantiate(*button->object, button->object->Parent());
      copy->name = act.name;
      copy->SetActive(true);
      CaptionOf(*copy->Get<Button>()).SetText(act.caption);
      copy->Get<Button>()->onClick.Add(this, [this, act] { Perform(act).EndWith(this).Ignore(); });
    }
  }

  // Takes the act by value, so the task has its own copy while it waits. Nothing stops a second
  // act from starting meanwhile; the label shows whichever finished last, and an act that throws
  // leaves it unchanged.
  Task<> Perform(Act act) {
    const std::string said = co_await act.run();
    answer->SetText(fmt::format("{}: {}", act.name, said));
  }

  Ref<Button> button;
  Ref<Text> answer;
};

const Registered<Showcase, PiecesPresenter> registered;

}  // namespace Qel
