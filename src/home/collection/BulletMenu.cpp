/*
 * Runs the card menu, where the player arranges magazines, filters the list of cards, boosts cards
 * for dollars and starts a trial battle. Edits change only the presenter's own copy of the shown
 * magazine; it goes to the server when the player picks another tab, leaves or starts a trial. The
 * helpers at the top send the requests and change the local user data only after the server has
 * agreed. Prepare loads the cards and magazines, Setup connects the events, and Fill puts the data
 * on the screen once the view opens.
 */
#include "home/collection/BulletMenu.h"

#include "battle/hud/deck/BulletIcon.h"
#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/collection/BulletBoostWindow.h"
#include "home/collection/BulletIconList.h"
#include "home/lobby/HomeBadgeManager.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/GangLicense.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/ButtonToggle.h"

namespace Qel {
namespace {

const Registered<BulletMenuView, BulletMenuPresenter> registered;

constexpr int SlotCount = 4;

// One parameter for each slot, so the result has SlotCount entries, as a complete stored magazine
// must.
std::vector<int32_t> DefaultMagazine() {
  const auto& row = ParamAllCatalog::I()->GetByKey("DEFAULT_MAGAZINE");
  return {int32_t(row.param01()), int32_t(row.param02()), int32_t(row.param03()), int32_t(row.param04())};
}

// Empty if the server has none, or one that is not complete.
std::vector<int32_t> StoredMagazine(int index) {
  const auto stored = UserData::I()->Magazine->Get(index);
  // Three loaded cards instead of four already give the empty result, so callers need to test only
  // for empty.
  return stored && stored->loadedbullet_size() == SlotCount ? ProtocolEx::GetBulletIds(*stored)
                                                            : std::vector<int32_t>();
}

// The user's mainbullet list holds copies of the owned cards, so it has to be rebuilt whenever the
// main magazine or its index changes. Without a complete magazine the old copies stay. A card that
// the player doesn't own is left out, so the list may end up shorter than the magazine.
void RebuildMainBullets() {
  ::common::User& user = UserManager::I()->User();
  const std::vector<int32_t> ids = StoredMagazine(user.mainmagazineidx());
  if (ids.empty()) return;
  user.clear_mainbullet();
  for (const int32_t id : ids) {
    if (const auto owned = UserData::I()->Bullet->Get(id)) *user.add_mainbullet() = ProtocolEx::ToBattle(*owned);
  }
  UserManager::I()->PublishUser();
}

// Asks the server only if the magazine differs from what it has. Returns whether the server has it now.
Task<bool> SetMagazine(int index, std::vector<int32_t> bulletIds) {
  // A default magazine that is shown for want of a stored one differs from the empty vector, so it
  // is sent even if the player has changed nothing.
  if (StoredMagazine(index) == bulletIds) co_return true;
  ::Home::SetMagazine::Req request;
  ::common::Magazine& sent = *request.add_magazine();
  sent.set_idx(index);
  for (const int32_t id : bulletIds) {
    auto& loaded = *sent.add_loadedbullet();
    // The new entry is already counted, so the first card gets position 0 and the fourth gets 3.
    loaded.set_position(sent.loadedbullet_size() - 1);
    loaded.set_bulletid(id);
  }
  // The request is not moved here, unlike in the other helpers, because `sent` refers into it and
  // is read again after the answer.
  const auto answer = co_await HomeRequest::I()->Send<::Home::SetMagazine>(HomeRequestOption::Cancellation(), request);
  if (answer.Failed()) co_return false;
  UserData::I()->Magazine->Overwrite(sent);
  // The user's copies come from the main magazine, so saving another one leaves them valid.
  if (index == UserManager::I()->User().mainmagazineidx()) RebuildMainBullets();
  co_return true;
}

Task<> SetMainMagazine(int index) {
  if (index == UserManager::I()->User().mainmagazineidx()) co_return;
  ::Home::SetMainMagazine::Req request;
  request.set_magazineidx(index);
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::SetMainMagazine>(HomeRequestOption::Cancellation(), std::move(request));
  if (answer.Failed()) co_return;
  // The index must be set before the rebuild, which reads it to find the magazine.
  UserManager::I()->User().set_mainmagazineidx(index);
  RebuildMainBullets();
}

// Makes this the main magazine, even if its cards couldn't be saved.
Task<> SaveAsMain(int index, std::vector<int32_t> bulletIds) {
  co_await SetMagazine(index, std::move(bulletIds));
  co_await SetMainMagazine(index);
}

Task<> OpenHelp() { co_await StaticLinkCatalog::I()->Open(IdStaticLink::UrlHelpBullet, /*load=*/true); }

Task<bool> BoostBullet(int32_t bulletId, int64_t toExp) {
  const auto owned = UserData::I()->Bullet->Get(bulletId);
  ::common::User& user = UserManager::I()->User();
  // Experience can only rise. A target at or below the present value, or a card that the player
  // doesn't own, ends here without a request.
  if (!owned || toExp <= owned->exp()) co_return false;
  ::Home::BoostBullet::Req request;
  request.set_bulletid(bulletId);
  request.set_fromexp(owned->exp());
  request.set_toexp(toExp);
  request.set_currentdollar(user.dollar());
  // One dollar buys one point of experience: going from 300 to 1000 costs 700, so 5000 dollars
  // become 4300. This is worked out before set_exp below, after which the difference would be
  // zero.
  const int64_t dollarsLeft = user.dollar() - (toExp - owned->exp());
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::BoostBullet>(HomeRequestOption::Cancellation(), std::move(request));
  if (answer.Failed()) co_return false;
  owned->set_exp(toExp);
  user.set_dollar(dollarsLeft);
  // The cards in mainbullet are copies, so the new experience must be written there as well as
  // into the owned card.
  for (auto& bullet : *user.mutable_mainbullet()) {
    if (bullet.bulletid() == bulletId) bullet.set_exp(toExp);
  }
  UserManager::I()->PublishUser();
  HomeBadgeManager::I()->GetAndPublish().Ignore();  // it may complete a mission
  co_return true;
}

}  // namespace

void BulletMenuView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("magazineTabs", magazineTabs);
  f("slots", slots);
  f("paramToggles", paramToggles);
  f("categoryToggles", categoryToggles);
  f("bulletIconList", bulletIconList);
  f("boostWindow", boostWindow);
  f("dollarText", dollarText);
  f("tryButton", tryButton);
  f("helpButton", helpButton);
  f("closeButton", closeButton);
}

LoadSet BulletMenuPresenter::RequiredMasterData() const {
  return {BulletDataCatalog::I(),      BulletExpCatalog::I(),       BulletLimitBreakCatalog::I(),
          BulletSkillCatalog::I(),     BattleRankCatalog::I(),      GangLicenseCatalog::I(),
          ParamAllCatalog::I(),        Texts(TextType::TextBullet), Texts(TextType::TextUIBullet),
          Texts(TextType::TextAccount)};
}

void BulletMenuPresenter::Setup() {
  view->OnViewOpen.Add(this, &BulletMenuPresenter::Fill);
  for (int i = 0; i < std::ssize(view->magazineTabs); ++i) {
    view->magazineTabs[i]->OnToggleOn.Add(this, [this, i] { WhileBusy(*view, SelectMagazine(i)); });
  }
  // The handlers keep a reference to this field of `saved`. Fill assigns to `saved` as a whole,
  // which keeps the object in place and the reference valid.
  ListenToFilter(view->paramToggles, saved.filtering.paramType);
  ListenToFilter(view->categoryToggles, saved.filtering.category);
  for (size_t i = 0; i < view->slots.size(); ++i) {
    const Ref<BulletIconSlot>& slot = view->slots[i];
    slot->OnReplaceBullet = [this, i](const BulletIcon& dropped, const BulletIcon&) {
      Exchange(dropped.BulletId(), i);
    };
    slot->icon->OnClickIcon = [this, slot] {
      // ShowSlots gives id 0 to the place of a card that the table lacks, and a tap there opens
      // nothing.
      if (slot->icon->BulletId() != 0) view->boostWindow->Show(slot->icon->BulletId());
    };
  }
  // The handler reads the id at the tap, not when the row is made, so it opens the card that the
  // icon shows at that moment.
  view->bulletIconList->onRowMade.Add(this, [this](const BulletIconRow& row) {
    for (const Ref<BulletIcon>& icon : row.icons)
      icon->OnClickIcon = [this, icon] { view->boostWindow->Show(icon->BulletId()); };
  });
  view->boostWindow->onBoost.Add(
      this, [this](int64_t toExp) { WhileBusy(*view, Boost(view->boostWindow->BulletId(), toExp)); });
  view->boostWindow->onBoostToLimit.Add(
      this, [this](int64_t toExp) { WhileBusy(*view, BoostToLimit(view->boostWindow->BulletId(), toExp)); });
  view->tryButton->onClick.Add(this, [this] { WhileBusy(*view, Try()); });
  view->helpButton->onClick.Add(this, [this] { WhileBusy(*view, OpenHelp()); });
  view->closeButton->onClick.Add(this, &BulletMenuPresenter::OnPressBackKey);
  // Keeps the amount current while the menu is open; Fill sets the first value.
  UserManager::I()->ReactiveUser.ValueChanged.Add(this, [this](const auto& user) {
    if (user) view->dollarText->SetText(FormatValue(user->dollar(), "#,0"));
  });
}

void BulletMenuPresenter::ListenToFilter(const std::vector<Ref<ButtonToggle>>& toggles, int32_t& part) {
  for (int i = 0; i < std::ssize(toggles); ++i) {
    toggles[i]->OnToggle.Add(this, [this, i, &part](bool isOn) {
      // Toggle i stands for the value i + 1, since 0 means no filter. Switching the third toggle
      // on stores 3, and switching it off stores 0.
      part = isOn ? i + 1 : 0;
      view->bulletIconList->ShowCollection(saved);
      view->bulletIconList->ScrollTo(0);
    });
  }
}

Task<> BulletMenuPresenter::Prepare() {
  const Ref<UserData> data = UserData::I();
  // The magazines are asked for only once the cards have loaded. If either fails, the menu doesn't
  // open, because the slots and the list read both without loading them.
  if (!co_await data->Bullet->Load(/*forceReload=*/false) || !co_await data->Magazine->Load(/*forceReload=*/false))
    throw OpenViewCancelledException();
}

// Call it when the view is active: its toggles and icons have to be awake.
void BulletMenuPresenter::Fill() {
  const ::common::User& user = UserManager::I()->User();
  view->dollarText->SetText(FormatValue(user.dollar(), "#,0"));

  const auto* license = GangLicenseCatalog::I()->Get(UserManager::I()->IsVipUser());
  // Without a row for the player's licence, one magazine remains.
  const int deckCount = license ? license->deckcount() : 1;
  for (int i = 0; i < std::ssize(view->magazineTabs); ++i) view->magazineTabs[i]->object->SetActive(i < deckCount);
  // A main index beyond the licence's count falls back to the first magazine: with index 3 and two
  // decks, magazine 0 is shown. Leaving then makes that one the main magazine.
  ShowMagazine(user.mainmagazineidx() < deckCount ? user.mainmagazineidx() : 0);

  saved = BulletMenuSaveData::Load();
  // The toggles' handlers write into saved.filtering, so the loops compare with a copy. A stored 0
  // matches no toggle, as i + 1 starts at 1.
  const auto [paramType, category] = saved.filtering;
  for (int i = 0; i < std::ssize(view->paramToggles); ++i) view->paramToggles[i]->Toggle(i + 1 == paramType);
  for (int i = 0; i < std::ssize(view->categoryToggles); ++i) view->categoryToggles[i]->Toggle(i + 1 == category);
  view->bulletIconList->ShowCollection(saved);
}

void BulletMenuPresenter::ShowMagazine(int index) {
  magazineIndex = index;
  magazine = StoredMagazine(index);
  if (magazine.empty()) magazine = DefaultMagazine();
  ShowTabs();
  ShowSlots();
}

void BulletMenuPresenter::ShowTabs() const {
  for (int i = 0; i < std::ssize(view->magazineTabs); ++i) view->magazineTabs[i]->Toggle(i == magazineIndex);
}

// The place of a card that the table doesn't have any more is empty.
void BulletMenuPresenter::ShowSlots() const {
  for (size_t i = 0; i < view->slots.size(); ++i) {
    // The view must not have more slots than the magazine has cards, since at() throws beyond the
    // end.
    const auto* row = BulletDataCatalog::I()->FindById(magazine.at(i));
    const ::BulletData::Item& bullet = row ? *row : ::BulletData::Item::default_instance();
    view->slots[i]->icon->Setup(bullet, UserData::I()->Bullet->Get(bullet.id()).get(), /*isNew=*/false);
  }
}

// The card that was there goes to the other's place, if that is in the magazine too.
void BulletMenuPresenter::Exchange(int32_t bulletId, size_t place) {
  // With cards 11, 12, 13, 14 and card 13 dropped on place 0, this line gives 11, 12, 11, 14 and
  // the next one 13, 12, 11, 14. A card from outside the magazine matches nothing here, so only
  // its new place changes. A card dropped on its own place changes nothing.
  std::ranges::replace(magazine, bulletId, int32_t(magazine.at(place)));
  magazine.at(place) = bulletId;
  ShowSlots();
}

Task<> BulletMenuPresenter::SelectMagazine(int index) {
  // Until the save has ended, magazineIndex and magazine still describe the tab that is being
  // left. If it fails, ShowTabs switches the toggles back to that tab and the edited cards stay in
  // the slots.
  const bool isSaved = co_await UserData::I()->Keep(SetMagazine(magazineIndex, magazine));
  isSaved ? ShowMagazine(index) : ShowTabs();
}

Task<> BulletMenuPresenter::Leave() {
  // The result is not checked, so a refused save doesn't keep the menu open.
  co_await UserData::I()->Keep(SaveAsMain(magazineIndex, magazine));
  // The list is rebuilt from the cards owned now, so a card that the player gets later is not in
  // it. The same Save also stores the filter.
  saved.displayedBulletIdList.clear();
  for (const auto& bullet : UserData::I()->Bullet->List()) saved.displayedBulletIdList.push_back(bullet->bulletid());
  saved.Save();
  co_await FinishClosing();
}

void BulletMenuPresenter::OnPressBackKey() {
  FooterView::ResetToggleByBackKey();
  WhileBusy(*view, Leave());
}

void BulletMenuPresenter::OnFooterButtonOff(FooterButtonType type) {
  if (type == FooterButtonType::Bullet) WhileBusy(*view, Leave());
}

Task<> BulletMenuPresenter::Try() {
  // The shown magazine becomes the main one first, so that the battle starts with the cards on the
  // screen. If the master data can't be loaded after that, the menu simply stays open.
  co_await UserData::I()->Keep(SaveAsMain(magazineIndex, magazine));
  if (!co_await MasterDataHelper::I()->LoadOnStartBattle({.showUi = true})) co_return;
  if (const auto home = StateHomeOnline::Running()) home->GoTrialBattle();
}

Task<> BulletMenuPresenter::Boost(int32_t bulletId, int64_t toExp) {
  co_await UserData::I()->Keep(BoostBullet(bulletId, toExp));
  // The slots and the list are redrawn after a failed boost too, which then shows the unchanged
  // values.
  ShowSlots();
  view->bulletIconList->Refresh();
  // The player may have closed the window while the server was answering, and Show would open it
  // again.
  if (view->boostWindow->object->IsActive()) view->boostWindow->Show(bulletId);
}

Task<> BulletMenuPresenter::BoostToLimit(int32_t bulletId, int64_t toExp) {
  const auto owned = UserData::I()->Bullet->Get(bulletId);
  // The price shown follows the same rule as in BoostBullet, one dollar a point. A card that isn't
  // owned counts from 0 here, but BoostBullet turns it down.
  const std::string question =
      TextOf(TextUIBullet::BULLET_BOOST_WINDOW_ASK_UPGRADE_TO_MAX) + "\n" +
      TextOf(TextUIBullet::BULLET_BOOST_WINDOW_PRICE, FormatValue(toExp - (owned ? owned->exp() : 0), "#,0"),
             FormatValue(UserManager::I()->User().dollar(), "#,0"));
  if (co_await DialogHelper::ShowConfirmDialog(question, TextOf(TextUICommon::TX_HOME_COMMON_YES),
                                               TextOf(TextUICommon::TX_HOME_COMMON_NO), UI::Canvas::Modal)) {
    co_await Boost(bulletId, toExp);
  }
}

}  // namespace Qel
