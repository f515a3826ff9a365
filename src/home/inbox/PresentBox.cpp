/*
 * Fills a list of waiting presents and one of past presents, and carries out what the player
 * receives or changes. Prepare loads the first list and puts the next day's login bonus, if there
 * is one, into its last row. ShowHistory loads the second when its tab is selected. Both lists
 * share one row type, where the alternative held by the variant decides the texts and what the
 * button does. ReceivePresents ties the parts together: it removes rows, makes the history load
 * again and has CloseBox ask for new badges.
 */
#include "home/inbox/PresentBox.h"

#include <variant>

#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/inbox/DailyLoginBonusChoice.h"
#include "home/inbox/DailyLoginBonusChooseDialog.h"
#include "home/lobby/HomeBadgeManager.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserData.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/widgets/RewardIcon.h"
#include "ui/framework/widgets/TabPanels.h"
#include "ui/framework/widgets/TimeLeft.h"

namespace Qel {

using Present = ::Home::GetPresent_Present;
using PastPresent = ::Home::GetPresentHistory_Present;
using LoginBonus = ::common::DailyLoginBonus;
using PresentRow = std::variant<Present, LoginBonus, PastPresent>;

// A row of either list. That of the history has no button.
class PresentListItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("nameText", nameText);
    f("detailText", detailText);
    f("rewardIconImage", rewardIconImage);
    f("rewardCountText", rewardCountText);
    f("timeText", timeText);
    f("receiveButton", receiveButton);
    f("receiveText", receiveText);
    f("backColorImage", backColorImage);
  }

  void Show(const PresentRow& row) {
    // Kept for the button, whose handler asks only when pressed what kind of content the row has.
    shown = row;
    // A row may come without this image, hence the test.
    if (backColorImage) backColorImage->SetActive(std::holds_alternative<LoginBonus>(row));
    // The overload of Setup is chosen by the alternative that the row holds. A further alternative
    // in PresentRow needs an overload of its own, or this does not compile.
    std::visit([this](const auto& content) { Setup(content); }, row);
  }
  const PresentRow& Shown() const { return shown; }

  Ref<Button> receiveButton;

 private:
  void Setup(const Present& present) const {
    ShowReward(present.title(), present.caption(), present.reward());
    timeText->SetText(TextOf(TextUIPresent::RECEIVE_PRESENT_LIMIT_TIME, TimeLeft(present.limitdate(), Units)));
    receiveText->SetText(TextOf(TextUIPresent::RECEIVE_BUTTON_DISP));
  }
  void Setup(const LoginBonus& bonus) const {
    // The index has to be valid here. Prepare sees to that by adding a row only for a bonus whose
    // index lies within its rewards.
    const ::common::Reward& reward = bonus.nextdayreward(bonus.nextdayrewardidx());
    ShowReward(TextOf(TextUIPresent::TOMMOROW_LOGIN_BONUS), reward.caption(), reward);
    timeText->SetText(
        TextOf(TextUIPresent::TOMMOROW_LOGIN_BONUS_CHANGE_LIMIT_TIME, TimeLeft(bonus.changeabledate(), Units)));
    receiveText->SetText(TextOf(TextUIPresent::TOMMOROW_LOGIN_BONUS_CHANGE_BUTTON_DISP));
  }
  // Leaves receiveText untouched, which belongs to the button that these rows do not have.
  void Setup(const PastPresent& present) const {
    ShowReward(present.title(), present.caption(), present.reward());
    const std::string date = ServerDateTime::FromUnixTimeToString(present.recieveddate());
    timeText->SetText(TextOf(TextUIPresent::PRESENT_HISTORY_RECEIVE_TIME, date));
  }
  void ShowReward(const std::string& name, const std::string& detail, const ::common::Reward& reward) const {
    nameText->SetText(name);
    detailText->SetText(detail);
    rewardIconImage->Show(reward);
    rewardCountText->SetText(ProtocolEx::CountString(reward));
    rewardCountText->object->Parent()->SetActive(!rewardCountText->GetText().empty());  // its plate
  }

  static constexpr std::array Units = {
      TextUIPresent::PRESENT_RECEIVE_LIMIT_DAY, TextUIPresent::PRESENT_RECEIVE_LIMIT_HOUR,
      TextUIPresent::PRESENT_RECEIVE_LIMIT_MINUTE, TextUIPresent::PRESENT_RECEIVE_LIMIT_SECOND};

  Ref<Text> nameText;
  Ref<Text> detailText;
  Ref<RewardIcon> rewardIconImage;
  Ref<Text> rewardCountText;
  Ref<Text> timeText;  // until when it can be received or changed, or when it was received
  Ref<Text> receiveText;
  Ref<SceneObject> backColorImage;  // marks the login bonus

  // Holds an empty Present, the first alternative, until Show is called.
  PresentRow shown;
};

class PresentList final : public RowList<PresentRow, PresentListItem> {};

namespace {

const Registered<PresentListItem, PresentList, PresentBoxView, PresentBoxPresenter> registered;

constexpr int HistoryTab = 1;
// Limits only what the dialog shows, not how many presents are received.
constexpr size_t MostRewardsShown = 15;

// Returns the ids that were received, or nothing if the call has failed.
Task<std::optional<std::vector<int64_t>>> OpenPresents(::Home::OpenPresent::Req request) {
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::OpenPresent>(HomeRequestOption::Cancellation(), std::move(request));
  // A failed call and a call that received nothing are told apart: the first gives no value, the
  // second an empty vector. The server may also receive fewer presents than it was asked to, so
  // the caller has to go by the ids.
  if (answer.Failed()) co_return std::nullopt;
  UserData::I()->UpdateAssetByReward(answer.Body().reward());
  const auto& received = answer.Body().receivedid();
  co_return std::vector<int64_t>(received.begin(), received.end());
}

// Passes over the login bonus, which cannot be received. The presents are copied, so
// ReceivePresents can remove rows while it goes through them.
std::vector<Present> PresentsIn(const PresentList& list) {
  std::vector<Present> presents;
  for (const auto& row : list.Data().Items()) {
    if (const auto* present = std::get_if<Present>(&row.value)) presents.push_back(*present);
  }
  return presents;
}

}  // namespace

void PresentBoxView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("tabs", tabs);
  f("presentList", presentList);
  f("historyList", historyList);
  f("receiveAllButton", receiveAllButton);
  f("closeButton", closeButton);
  f("dailyBonusChooseDialog", dailyBonusChooseDialog);
}

LoadSet PresentBoxPresenter::RequiredMasterData() const { return LoadSets::Rewards(TextType::TextUIPresent); }

void PresentBoxPresenter::Setup() {
  view->closeButton->onClick.Add(this, &PresentBoxPresenter::OnPressBackKey);
  // The presents are gathered at the press, so those received in the meantime are not asked for
  // again.
  view->receiveAllButton->onClick.Add(this,
                                      [this] { WhileBusy(*view, ReceivePresents(PresentsIn(*view->presentList))); });
  view->presentList->onRowMade.Add(this, [this](PresentListItem& row) {
    row.receiveButton->onClick.Add(&row, [this, &row] {
      if (const auto* present = std::get_if<Present>(&row.Shown())) WhileBusy(*view, ReceivePresents({*present}));
      // Choosing waits for the player, so it runs outside WhileBusy. ChooseLoginBonus enters that
      // only once there is a choice to send.
      if (const auto* bonus = std::get_if<LoginBonus>(&row.Shown())) ChooseLoginBonus(*bonus).EndWith(this).Ignore();
    });
  });
  view->tabs->onSelected.Add(this, [this](int tab) {
    view->receiveAllButton->object->SetActive(tab != HistoryTab);
    // The history is loaded when first looked at, and again after presents were received, since
    // that resets the flag. A failed call leaves the flag unset, and the next selection of the tab
    // tries again.
    if (tab == HistoryTab && !isHistoryLoaded) WhileBusy(*view, ShowHistory());
  });
}

Task<> PresentBoxPresenter::Prepare() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetPresent>(HomeRequestOption::Cancellation(), {});
  if (answer.Failed()) throw OpenViewCancelledException();
  const auto& presents = answer.Body().present();
  std::vector<PresentRow> rows(presents.begin(), presents.end());
  const LoginBonus& bonus = answer.Body().dailyloginbonus();
  const int choice = bonus.nextdayrewardidx();
  // An index outside the rewards means that there is no bonus to show: of 3 rewards, 0 to 2 are
  // accepted, -1 and 3 are not. The bonus has to be added after the presents, because
  // SetLoginBonus finds it by its place at the end.
  if (choice >= 0 && choice < bonus.nextdayreward_size()) rows.emplace_back(bonus);
  view->presentList->SetRows(std::move(rows));
  // Has to follow SetRows, as it looks at the rows of the list.
  ShowReceiveAll();
}

void PresentBoxPresenter::ShowReceiveAll() const {
  // A list that holds nothing but the login bonus disables the button too.
  view->receiveAllButton->SetInteractable(!PresentsIn(*view->presentList).empty());
}

Task<> PresentBoxPresenter::ReceivePresents(std::vector<Present> presents) {
  ::Home::OpenPresent::Req request;
  for (const Present& present : presents) request.add_presentid(present.id());
  const auto received = co_await UserData::I()->Keep(OpenPresents(request));
  // After a failed call the rows and both flags stay as they were.
  if (!received) co_return;

  std::vector<::common::Reward> rewards;
  for (const Present& present : presents) {
    // Presents that the server did not confirm keep their rows and can be tried again.
    if (std::ranges::find(*received, present.id()) == received->end()) continue;
    // The limit holds back only the reward, and the row is removed all the same. Of 20 received
    // presents, 15 appear in the dialog, 20 rows go, and the message gets the addition about
    // presents not shown.
    if (rewards.size() < MostRewardsShown) rewards.push_back(present.reward());
    RemoveOne(view->presentList->Data(), [&present](const auto& row) {
      // Null for the login bonus, so its row is never taken for a present.
      const auto* shown = std::get_if<Present>(&row.value);
      return shown && shown->id() == present.id();
    });
  }
  ShowReceiveAll();
  // What was just received belongs to the history now, so a list loaded earlier is out of date.
  isHistoryLoaded = false;
  // Adds to the flag instead of setting it, so a call that received nothing does not wipe out an
  // earlier success.
  hasReceived |= !received->empty();

  // Compares what was received with what was asked for: 3 out of 5 gives the text for a part.
  std::string message = TextOf(received->size() == presents.size() ? TextUIPresent::RECEIVE_ALL_PRESENT_SUCCESS
                                                                   : TextUIPresent::RECEIVE_PART_OF_PRESENTS_SUCCESS);
  if (received->size() > MostRewardsShown) message += TextOf(TextUIPresent::SOME_PRESENT_NOT_SHOW);
  co_await DialogHelper::ShowGetRewardDialog(message, rewards, UI::Canvas::Modal);
}

// Whoever shows how many presents wait has to hear of it.
Task<> PresentBoxPresenter::CloseBox() {
  // Without a received present the badges are still right, and the request is saved.
  if (std::exchange(hasReceived, false)) co_await HomeBadgeManager::I()->GetAndPublish(HomeRequestOption::Default());
  co_await CloseView();
}

Task<> PresentBoxPresenter::ShowHistory() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetPresentHistory>(HomeRequestOption::Cancellation(), {});
  if (answer.Failed()) co_return;
  const auto& presents = answer.Body().present();
  view->historyList->SetRows({presents.begin(), presents.end()});
  isHistoryLoaded = true;
}

// Takes the bonus by value, since it is needed again after the wait for the player. Without a
// choice nothing is sent.
Task<> PresentBoxPresenter::ChooseLoginBonus(LoginBonus bonus) {
  const std::optional<int> choice = co_await view->dailyBonusChooseDialog->Choose(bonus);
  if (choice) WhileBusy(*view, SetLoginBonus(bonus, *choice));
}

Task<> PresentBoxPresenter::SetLoginBonus(LoginBonus bonus, int rewardIndex) {
  // On failure the row keeps showing the old choice.
  if (!co_await SetNextDayLoginBonus(bonus.dailyloginbonusid(), rewardIndex)) co_return;
  // The copy is brought in line with what the server has accepted, which spares loading the whole
  // list again.
  bonus.set_nextdayrewardidx(rewardIndex);
  // The login bonus is the last row.
  view->presentList->Data()[view->presentList->ItemCount() - 1].value = bonus;
  view->presentList->Refresh();
}

}  // namespace Qel
