/*
 * Asks the server for the missions, turns them into rows grouped under category headers, and keeps
 * that list in step with what the player does. Prepare builds all rows at once. The buttons wired
 * in Setup then lead to ClaimReward, Randomize or OpenInfo, each run under WhileBusy with the
 * mission its row shows at that moment. The first two change the list only after the server has
 * agreed, and find the row again by the numbers of its mission. Two fields outlast these calls:
 * changeCount decides whether the exchange buttons can be pressed, and hasReceived whether closing
 * asks for new badges.
 */
#include "home/inbox/MissionList.h"

#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "home/lobby/HomeBadgeManager.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "online/web/WebUtility.h"
#include "proto/home.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/web/SimpleWebView.h"
#include "ui/framework/widgets/RewardIcon.h"
#include "ui/framework/widgets/TimeLeft.h"

namespace Qel {

using ::common::Mission;

struct MissionRow {
  Mission mission;  // for a header, only its category counts
  bool isHeader = false;
  // The same for all rows of the list, since exchanges are counted over all random missions
  // together. Randomize therefore renews it in each row.
  bool canRandomize = false;
  AssetRef<Sprite> banner;  // may be null
};

// A row of the list, of either kind.
class MissionListRow : public Component {
 public:
  virtual void Show(const MissionRow& row) = 0;
};

// The header of a category.
class MissionCategoryItem final : public MissionListRow {
 public:
  void Fields(FieldVisitor& f) override {
    f("titleText", titleText);
    f("icons", icons);
  }

  void Show(const MissionRow& row) override {
    // The list type serves as the index, so the titles have to stand in the order of its numbers,
    // and a type has to lie from 0 to 3. Type 2 gives the weekly title and leaves only icons[2]
    // active.
    constexpr std::array Titles = {TextUIMission::TITLE_EVENT_MISSION, TextUIMission::TITLE_TUTORIAL_MISSION,
                                   TextUIMission::TITLE_WEEKLY_MISSION, TextUIMission::TITLE_DAILY_MISSION};
    const int category = row.mission.listtype();
    titleText->SetText(TextOf(Titles[category]));
    for (int i = 0; i < std::ssize(icons); ++i) icons[i]->SetActive(i == category);
  }

 private:
  Ref<Text> titleText;
  std::vector<Ref<SceneObject>> icons;  // by the number of their category
};

// One mission.
class MissionListItem final : public MissionListRow {
 public:
  void Fields(FieldVisitor& f) override {
    f("nameText", nameText);
    f("captionText", captionText);
    f("timeLeftText", timeLeftText);
    f("rewardIconImage", rewardIconImage);
    f("rewardCountText", rewardCountText);
    f("progressText", progressText);
    f("progressGaugeImage", progressGaugeImage);
    f("progressGaugeRoot", progressGaugeRoot);
    f("bannerRoot", bannerRoot);
    f("bannerImage", bannerImage);
    f("bannerButton", bannerButton);
    f("bannerDetail", bannerDetail);
    f("newImage", newImage);
    f("vipOnlyRoot", vipOnlyRoot);
    f("completeRoot", completeRoot);
    f("claimRewardButton", claimRewardButton);
    f("randomButton", randomButton);
  }

  void Show(const MissionRow& row) override {
    // The presenter's button handlers read this copy when they are pressed, so it has to follow
    // whatever the row shows.
    mission = row.mission;
    constexpr std::array Units = {TextUIMission::TIME_LIMIT_FORMAT_DAY, TextUIMission::TIME_LIMIT_FORMAT_HOUR,
                                  TextUIMission::TIME_LIMIT_FORMAT_MINUTE, TextUIMission::TIME_LIMIT_FORMAT_SECOND};
    nameText->SetText(mission.title());
    captionText->SetText(mission.caption());
    // Without a date to display the text is emptied, so that nothing of an earlier mission stays
    // in the row.
    timeLeftText->SetText(mission.displayenddate() ? TimeLeft(mission.enddate(), Units) : "");
    rewardIconImage->Show(mission.reward());
    const std::string count = ProtocolEx::CountString(mission.reward());
    rewardCountText->SetText(count);
    rewardCountText->object->Parent()->SetActive(!count.empty());  // its plate
    bannerRoot->SetActive(bool(row.banner));
    bannerImage->SetSprite(row.banner);
    bannerDetail->SetActive(!mission.infourl().empty());

    const bool isComplete = mission.state() == Mission::COMPLETE;
    completeRoot->SetActive(isComplete);
    claimRewardButton->object->SetActive(isComplete);
    progressGaugeRoot->SetActive(!isComplete && mission.displaycount());
    progressText->SetText(fmt::format("{}/{}", mission.currentvalue(), mission.targetvalue()));
    // A mission at 3 of 10 fills the gauge to 0.3, while the text beside it says 3/10.
    progressGaugeImage->SetFillAmount(InverseLerp(0, float(mission.targetvalue()), float(mission.currentvalue())));
    // Two questions are kept apart here: whether this mission can be exchanged at all decides if
    // the button is seen, and whether exchanges are left decides if it can be pressed. A player
    // without any left still sees the button.
    const bool isRandom = mission.datatype() == Mission::DATA_RANDOM && mission.buttonchangerandom();
    randomButton->object->SetActive(!isComplete && isRandom);
    randomButton->SetInteractable(row.canRandomize);
    // Shown only to players without a membership. ClaimReward makes the same test before it asks
    // the server for the reward.
    vipOnlyRoot->SetActive(mission.onlyvip() && !UserManager::I()->IsVipUser());
    newImage->SetActive(mission.isnew());
  }

  Mission mission;
  Ref<Button> claimRewardButton;
  Ref<Button> randomButton;
  Ref<Button> bannerButton;

 private:
  Ref<Text> nameText;
  Ref<Text> captionText;
  Ref<Text> timeLeftText;
  Ref<RewardIcon> rewardIconImage;
  Ref<Text> rewardCountText;
  Ref<Text> progressText;
  Ref<FillableGraphic> progressGaugeImage;
  Ref<SceneObject> progressGaugeRoot;
  Ref<SceneObject> bannerRoot;
  Ref<SpriteImage> bannerImage;
  Ref<SceneObject> bannerDetail;  // tells that the banner leads to a page
  Ref<SceneObject> newImage;
  Ref<SceneObject> vipOnlyRoot;
  Ref<SceneObject> completeRoot;  // the ground of a completed mission
};

// The rows are in the order of their categories, each below its header.
class MissionRows final : public RowList<MissionRow, MissionListRow> {
 public:
  // Gives an index into all rows, headers counted, as RemoveItem and Data() take it, or -1. Both
  // numbers of the mission have to agree. Headers are passed over, because nothing but the
  // category is set in their mission.
  int FindMission(const Mission& mission) const {
    const auto& rows = Data().Items();
    const auto found = std::ranges::find_if(rows, [&mission](const auto& row) {
      return !row.value.isHeader && row.value.mission.sequencenum() == mission.sequencenum() &&
             row.value.mission.missionid() == mission.missionid();
    });
    return found == rows.end() ? -1 : int(found - rows.begin());
  }
  // Inserts the row into its category, in display order. A category without a header shows it only at the next visit.
  void Add(MissionRow added) {
    // The last row that fits decides the place, which relies on ascending display numbers within a
    // category. With the header at 4 and missions of display 10, 20 and 30 at 5 to 7, a new one of
    // 20 goes to 7, behind its equal. A header whose missions are all gone still fits, and the new
    // row goes right below it.
    int place = -1;
    for (int i = 0; i < Data().Count(); ++i) {
      const MissionRow& row = Data()[i].value;
      if (row.mission.listtype() != added.mission.listtype()) continue;
      if (row.isHeader || row.mission.display() <= added.mission.display()) place = i + 1;
    }
    if (place >= 0) Data().Insert(place, {{.value = std::move(added)}});
  }

 private:
  int KindOf(const MissionRow& row) const override { return row.isHeader ? 0 : 1; }
};

namespace {

const Registered<MissionCategoryItem, MissionListItem, MissionRows, MissionListView, MissionListPresenter> registered;

using RewardAnswer = HomeResponse<::Home::GetMissionReward::Res>;

Task<RewardAnswer> GetReward(::Home::GetMissionReward::Req request) {
  // A full vault is excepted from the usual error handling, because ClaimReward has a message of
  // its own for it.
  const RewardAnswer answer = co_await HomeRequest::I()->Send<::Home::GetMissionReward>(
      HomeRequestOption::Cancellation().AddIgnoreError(::enm::ERROR_VAULT_SLOT_FULL), std::move(request));
  // The reward is added to the player's data before the caller gets the answer, so it is already
  // counted when the dialog shows it.
  if (answer.Succeeded()) UserData::I()->UpdateAssetByReward(answer.Body().reward());
  co_return answer;
}

bool CanRandomize(int changeCount) {
  // The limit itself is excluded: with a param01 of 3, counts of 0 to 2 allow another exchange and
  // 3 does not.
  return ParamAllCatalog::I()->GetByKey("MISSION_01").param01() > float(changeCount);
}

// Also loads the banners of event missions.
Task<std::vector<MissionRow>> RowsOf(std::vector<Mission> missions, bool canRandomize) {
  // Any mission but an event mission counts as having no banner, even if the server sent an
  // address for it.
  const auto bannerOf = [](const Mission& mission) {
    return mission.datatype() == Mission::DATA_EVENT ? mission.bannerurl() : std::string();
  };
  std::vector<std::string> urls;
  for (const Mission& mission : missions) {
    if (!bannerOf(mission).empty()) urls.push_back(bannerOf(mission));
  }
  // All banners are loaded in one call, and no row is made before they are there. The missions are
  // read again after this wait, so the coroutine needs its own copy of them.
  auto banners = co_await WebUtility::LoadSprites(std::move(urls));
  std::vector<MissionRow> rows;
  for (const Mission& mission : missions)
    rows.push_back({.mission = mission, .canRandomize = canRandomize, .banner = banners[bannerOf(mission)]});
  co_return rows;
}

}  // namespace

void MissionListView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("listView", listView);
  f("closeButton", closeButton);
}

LoadSet MissionListPresenter::RequiredMasterData() const {
  LoadSet tables = LoadSets::Rewards(TextType::TextUIMission);
  // CanRandomize reads its limit from this table, and Randomize takes its message about a passed
  // date from the network texts below.
  tables.push_back(ParamAllCatalog::I());
  tables.push_back(Texts(TextType::TextNetworkError));
  return tables;
}

void MissionListPresenter::Setup() {
  view->closeButton->onClick.Add(this, &MissionListPresenter::OnPressBackKey);
  // Rows are made by the list, so their buttons can only be wired once a row exists. Headers come
  // through here as well, but have no MissionListItem and are left alone.
  view->listView->onRowMade.Add(this, [this](MissionListRow& row) {
    const Ref<MissionListItem> item = row.object->Get<MissionListItem>();
    if (!item) return;
    // The handlers hold the item and not its mission, so a press acts on what the row shows by
    // then, such as the mission that came by an exchange.
    item->claimRewardButton->onClick.Add(&row, [this, item] { WhileBusy(*view, ClaimReward(item->mission)); });
    item->randomButton->onClick.Add(&row, [this, item] { WhileBusy(*view, Randomize(item->mission)); });
    item->bannerButton->onClick.Add(&row, [this, item] { WhileBusy(*view, OpenInfo(item->mission.infourl())); });
  });
}

Task<> MissionListPresenter::Prepare() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetMission>(HomeRequestOption::Cancellation(), {});
  if (answer.Failed()) throw OpenViewCancelledException();
  // Has to be set before the rows are made, since CanRandomize gets it in the next step.
  changeCount = answer.Body().randominfo().changecount();
  const auto& missions = answer.Body().mission();
  std::vector<MissionRow> sorted = co_await RowsOf({missions.begin(), missions.end()}, CanRandomize(changeCount));
  // Being stable, the sort leaves missions with equal display numbers in the order the server sent
  // them. MissionRows::Add counts on this order when it looks for a place.
  std::ranges::stable_sort(sorted, {}, [](const MissionRow& row) { return row.mission.display(); });

  std::vector<MissionRow> rows;
  // The order here is the order on the screen, and a mission of a type that is not named here gets
  // no row. Each header is added first and taken back if nothing followed it: with a start of 5
  // the header makes the size 6, and a size that is still 6 means an empty category.
  for (const auto category : {Mission::LIST_EVENT, Mission::LIST_TUTORIAL, Mission::LIST_WEEKLY, Mission::LIST_DAILY}) {
    MissionRow header{.isHeader = true};
    header.mission.set_listtype(category);
    const size_t start = rows.size();
    rows.push_back(std::move(header));
    std::ranges::copy_if(sorted, std::back_inserter(rows),
                         [category](const MissionRow& row) { return row.mission.listtype() == category; });
    if (rows.size() == start + 1) rows.pop_back();
  }
  view->listView->SetRows(std::move(rows));
}

// Works on a copy of the mission, because the row it came from can change or go away during the
// waits.
Task<> MissionListPresenter::ClaimReward(Mission mission) {
  // Without a membership the server is not asked at all, and the mission stays in the list for
  // later.
  if (mission.onlyvip() && !UserManager::I()->IsVipUser()) {
    co_await OfferMembership();
    co_return;
  }
  ::Home::GetMissionReward::Req request;
  request.set_missionid(mission.missionid());
  request.set_missionseqnum(mission.sequencenum());
  const RewardAnswer answer = co_await UserData::I()->Keep(GetReward(request));
  // This only adds a message. Leaving is up to the general test below, and the row stays, so the
  // player can try again after making room.
  if (answer.Result() == ::enm::ERROR_VAULT_SLOT_FULL) {
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUIMission::RECEIVE_MISSOIN_REWARD_ERROR_VAULT_SLOT_FULL),
                                                 UI::Canvas::Modal);
  }
  if (answer.Failed()) co_return;
  hasReceived = true;
  co_await DialogHelper::ShowGetRewardDialog(TextOf(TextUIMission::RECEIVE_MISSION_REWARD_MSG), {mission.reward()},
                                             UI::Canvas::Modal);
  // The place is looked up only now, after the waits, since an index taken earlier could point to
  // another row. With -1 the row is already gone.
  if (const int place = view->listView->FindMission(mission); place >= 0) view->listView->RemoveItem(place);
  const auto& next = answer.Body().mission();
  // Missions that the server sends in return are put into their categories one by one. Claiming
  // does not use up an exchange, so changeCount stays as it is.
  for (MissionRow& row : co_await RowsOf({next.begin(), next.end()}, CanRandomize(changeCount)))
    view->listView->Add(std::move(row));
}

Task<> MissionListPresenter::OfferMembership() {
  const bool accepts = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUIMission::VIP_ONLY_MISSION_BECOME_VIP_MSG), TextOf(TextUIMission::VIP_ONLY_MISSION_BECOME_VIP_MSG_OK),
      TextOf(TextUIMission::VIP_ONLY_MISSION_BECOME_VIP_MSG_CANCEL), UI::Canvas::Modal);
  // Waits until the shop is closed again. The claim is not repeated afterwards, so a new member
  // has to press the button once more.
  if (accepts) co_await UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::SHOP, this);
}

Task<> MissionListPresenter::Randomize(Mission mission) {
  ::Home::ChangeRandomMission::Req request;
  request.set_missionid(mission.missionid());
  request.set_missionseqnum(mission.sequencenum());
  const auto answer = co_await HomeRequest::I()->Send<::Home::ChangeRandomMission>(
      HomeRequestOption::Cancellation().AddIgnoreError(::enm::ERROR_PASSED_DATE), request);
  if (answer.Result() == ::enm::ERROR_PASSED_DATE) {
    co_await DialogHelper::ShowInformationDialog(TextOf(TextType::TextNetworkError, KeyHash("ERROR_PASSED_DATE")),
                                                 UI::Canvas::Modal);
    // Prepare replaces all rows and takes over the server's count, so nothing of the old day has
    // to be cleaned up here.
    co_return co_await Prepare();  // with the missions of the new day
  }
  if (answer.Failed()) co_return;
  // Counted along with the server until the next Prepare, and before CanRandomize is asked below.
  ++changeCount;
  auto& rows = view->listView->Data();
  // The new mission takes over the row of the old one, whatever its own display number is.
  if (const int place = view->listView->FindMission(mission); place >= 0)
    rows[place].value.mission = answer.Body().mission();
  // Every row is renewed, not just the exchanged one: with a limit of 3, the third exchange makes
  // the count 3 and disables all exchange buttons at once.
  for (int i = 0; i < rows.Count(); ++i) rows[i].value.canRandomize = CanRandomize(changeCount);
  view->listView->Refresh();
}

Task<> MissionListPresenter::OpenInfo(std::string url) const {
  return WebViewHelper::ShowSimpleWebView(std::move(url), this);
}

// Whoever shows how many rewards wait has to hear of it.
Task<> MissionListPresenter::CloseMissions() {
  // The flag is cleared before the wait, so a second call would not ask for the badges again. They
  // come before the view closes.
  if (std::exchange(hasReceived, false)) co_await HomeBadgeManager::I()->GetAndPublish(HomeRequestOption::Default());
  co_await CloseView();
}

// The close button is wired to this too, so both ways out pass through CloseMissions and its
// badges.
void MissionListPresenter::OnPressBackKey() { WhileBusy(*view, CloseMissions()); }

}  // namespace Qel
