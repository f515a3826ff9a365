/*
 * Shows the phone with its apps, vaults and badges, and turns presses on apps and vault icons into
 * flows during which the view is switched off. Prepare fills icons and badges, and the events
 * subscribed to in Setup keep them current. An app opens a web page, or a screen for which the
 * phone steps aside. Unlocking a vault goes from the price through the balance check and the
 * server call to the result, and local data changes only after the server has agreed.
 */
#include "home/phone/PhoneMenu.h"

#include <algorithm>

#include "core/OpenViewCancelledException.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "home/inbox/AnnounceSaveData.h"
#include "home/lobby/HomeBadgeManager.h"
#include "home/vault/VaultIcon.h"
#include "home/vault/VaultUnlockDialog.h"
#include "home/vault/VaultUnlockResult.h"
#include "home/vault/VaultUtility.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeRequestHelper.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/VaultData.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/Paging.h"

namespace Qel {

// An app's button. It opens either a screen or a web page.
class PhoneApp final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("screen", screen);
    f("lesson", lesson);
    f("lessonId", lessonId);
    f("link", link);
    f("mission", mission);
  }

  // If this is empty, link has to be set, because Open then reads link without a check.
  std::optional<HomeUI> screen;
  std::optional<TutorialTrigger> lesson;  // explains the screen
  int32_t lessonId = 0;
  std::optional<IdStaticLink> link;
  std::optional<IdMission> mission;  // counts visits of the page
};

namespace {

const Registered<PhoneApp, PhoneMenuView, PhoneMenuPresenter> registered;

using OpenVaultAnswer = std::shared_ptr<const ::Home::OpenVault_Res>;

// Null if the call has failed.
Task<OpenVaultAnswer> OpenVault(int index, int64_t price) {
  const Ref<UserData> data = UserData::I();
  // A vault whose time has come has price 0 and is billed as Free. One opened early for 50 is
  // billed as Credit.
  const ::common::Bill bill = data->CreateBillData(price > 0 ? PaymentType::Credit : PaymentType::Free, price, 0);
  ::Home::OpenVault::Req request;
  request.set_vaultindex(index);
  *request.mutable_bill() = bill;
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::OpenVault>(HomeRequestOption::Cancellation(), std::move(request));
  // Nothing local has changed up to here, so a failed call leaves money and vaults as they were.
  if (answer.Failed()) co_return nullptr;

  ::common::User& user = UserManager::I()->User();
  // The very bill that was sent is deducted from the local user, so the balance follows the
  // server's without another load.
  data->ConsumeAssets(user, bill);
  // The answer has no total of the dollars for cards that can't be kept.
  for (const auto& effect : answer.Body().bulleteffect())
    user.set_dollar(user.dollar() + effect.goldendollar() + effect.limitdollar());
  for (const ::common::Bullet& bullet : answer.Body().bulletoverwrite()) data->Bullet->Overwrite(bullet);
  data->Vault->Remove(index);
  // Published last, so that listeners find money, cards and vaults already up to date.
  UserManager::I()->PublishUser();
  // The body is copied into shared ownership, since the result screen needs it after this call's
  // answer is gone.
  co_return std::make_shared<const ::Home::OpenVault_Res>(answer.Body());
}

}  // namespace

void PhoneMenuView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("backToGameButton", backToGameButton);
  f("vaultIconList", vaultIconList);
  f("announceBadge", announceBadge);
  f("missionBadge", missionBadge);
  f("presentBadge", presentBadge);
  f("communityBadge", communityBadge);
  f("pageScrollView", pageScrollView);
  f("pages", pages);
  f("pageControl", pageControl);
  f("body", body);
  f("timelineController", timelineController);
}

// NotificationPresenter tests this mode for every push, so notices are taken in only between this
// call and OnDestroy.
void PhoneMenuView::OnCreate() { DialogHelper::SetSmartphoneMode(true); }

void PhoneMenuView::OnDestroy() { DialogHelper::SetSmartphoneMode(false); }

void PhoneMenuView::OnStart() {
  pageControl->SetPageCount(int(pages.size()));
  // The first page is selected before the handlers are added, so this doesn't scroll the view.
  pageControl->SelectPage(0);
  pageControl->OnSelectPage.Add(this, [this](int page) { pageScrollView->Select(page); });
  // The page number is the object's place among its siblings, so the pages have to come first
  // under their parent, in the control's order.
  pageScrollView->OnChangeSelection.Add(
      this, [this](const RectTransform& page) { pageControl->SelectPage(int(page.object->SiblingIndex())); });
}

void PhoneMenuView::SetupVaults() const {
  const int slotCount = VaultUtility::SlotCount();
  for (int slot = 0; slot < int(vaultIconList.size()); ++slot) {
    VaultIcon& icon = *vaultIconList[slot];
    const auto vault = UserData::I()->Vault->Get(slot);
    // With 4 icons, 3 slots and one vault in slot 0, icon 0 shows the vault, 1 and 2 are empty and
    // 3 is locked. The vault is tested before the slot count, so one beyond the count still shows.
    // A vault whose id is in no table is treated as absent.
    if (vault && VaultDataCatalog::I()->FindById(vault->vaultid())) {
      icon.Setup(vault->vaultid(), slot, vault->dateopen());
    } else if (slot < slotCount) {
      icon.Setup(0, slot, 0);
    } else {
      icon.SetupAsLockedSlot();
    }
  }
}

void PhoneMenuView::UpdateBadge(const ::Home::GetBadge_Res& badge) const {
  missionBadge->SetActive(badge.missionrewardcount() > 0);
  presentBadge->SetActive(badge.presentcount() > 0);
  communityBadge->SetActive(!badge.timelinemessage().empty());
}

void PhoneMenuView::UpdateNewsBadge() const {
  const auto information = UserData::I()->GetInformation();
  const AnnounceSaveData seen = AnnounceSaveData::Load();
  // Without information the badge is off. What has been seen comes from local save data, not from
  // the server's badge counts, so this badge is updated separately.
  announceBadge->SetActive(information && std::ranges::any_of(information->news(), [&seen](const auto& news) {
                             return !seen.HasSeen(news.id());
                           }));
}

Task<> PhoneMenuView::Slide(bool in) {
  // Asking for the state that the phone is in, or is moving to, plays nothing. If Slide(true)
  // comes while Slide(false) is playing, the earlier call finds isShown true at its end and leaves
  // the body active.
  if (std::exchange(isShown, in) == in) co_return;
  body->SetActive(true);
  // The timeline describes the way out, so the way in plays it backwards.
  co_await timelineController->PlayThrough(/*backwards=*/in);
  body->SetActive(isShown);  // it may have been called back meanwhile
}

LoadSet PhoneMenuPresenter::RequiredMasterData() const {
  return {VaultDataCatalog::I(), GangLicenseCatalog::I(), Texts(TextType::TextVault), Texts(TextType::TextUIVault)};
}

void PhoneMenuPresenter::Setup() {
  view->backToGameButton->onClick.Add(this, &PhoneMenuPresenter::OnPressBackKey);
  // Inactive apps are included, or a button that is switched on later would have no handler.
  for (const Ref<PhoneApp>& app : object->GetAllInChildren<PhoneApp>(Inactive::Include)) {
    app->object->Get<Button>()->onClick.Add(this, [this, app] { WhileBusy(*view, Open(app)); });
  }
  for (const Ref<VaultIcon>& icon : view->vaultIconList) {
    icon->OnPressIcon.Add(this, [this](const ::VaultData::Item& vault, int index, int64_t timeOpen) {
      WhileBusy(*view, UnlockVault(vault.id(), index, timeOpen));
    });
  }
  UserData::I()->Vault->OnOverwrite.Add(this, [this] { view->SetupVaults(); });
  UserData::I()->Vault->OnRemove.Add(this, [this] { view->SetupVaults(); });
  HomeBadgeManager::I()->ReactiveBadge.ValueChanged.Add(this, [this](const auto& badge) {
    if (badge) view->UpdateBadge(*badge);
  });
}

Task<> PhoneMenuPresenter::Prepare() {
  // Without the list of vaults the phone doesn't open at all.
  if (!co_await UserData::I()->Vault->Load(/*forceReload=*/false)) throw OpenViewCancelledException();
  view->SetupVaults();
  view->UpdateNewsBadge();
  if (const auto badge = HomeBadgeManager::I()->ReactiveBadge.Value()) {
    view->UpdateBadge(*badge);
  } else {
    // Not awaited, so the phone opens without its counts. They arrive through the ValueChanged
    // handler added in Setup.
    HomeBadgeManager::I()->GetAndPublish().Ignore();
  }
}

// A lesson may have switched the button off.
void PhoneMenuPresenter::OnPressBackKey() {
  if (view->backToGameButton->IsInteractableSelf()) CloseView().Ignore();
}

Task<> PhoneMenuPresenter::Open(Ref<PhoneApp> app) {
  if (app->screen) {
    co_await OpenScreen(app);
  } else {
    // The visit is counted alongside, so a slow or failed request doesn't keep the page from
    // opening.
    if (app->mission) HomeRequestHelper::Request(*app->mission).Ignore();
    co_await StaticLinkCatalog::I()->Open(*app->link, /*load=*/true);
  }
}

Task<> PhoneMenuPresenter::OpenScreen(Ref<PhoneApp> app) {
  // Brings the phone back even if the screen was destroyed without closing.
  const Finally comeBack([view = view] {
    if (view && !view->IsPendingDestroy()) view->Show().Ignore();
  });
  co_await UIManagerExtension::ShowUntilClosed<Presenter>(
      UI::Canvas::Modal, *app->screen, view->owner, [this, app](const Presenter& presenter) {
        BaseView& screen = *presenter.View();
        screen.OnViewOpen.Add(this, [this] { view->Hide().Ignore(); });
        // The lesson waits until the screen is fully open, whereas the phone already leaves when
        // the opening begins.
        screen.OnViewOpened.Add(this, [app] {
          if (app->lesson) TutorialManager::PlayUnlessCleared(app->lessonId, *app->lesson);
        });
        screen.OnViewClose.Add(this, [this] {
          view->Show().Ignore();
          // The player may have read news on the screen that is closing.
          view->UpdateNewsBadge();
        });
      });
}

Task<> PhoneMenuPresenter::UnlockVault(int vaultId, int index, int64_t timeOpen) {
  int64_t price = 0;
  // With timeOpen 1000, a press at 900 asks for a price, while one at 1000 skips the dialog and
  // leaves the price at 0.
  if (ServerDateTime::I()->NowUnixTime() < timeOpen) {
    const auto answer = co_await UIManagerExtension::Show<VaultUnlockDialogPresenter>(
        UI::Canvas::Modal, HomeUI::VAULT_UNLOCK_BOOST_DIALOG, nullptr, {vaultId, timeOpen});
    // Closing the dialog and declining both end here, before anything is sent.
    if (!answer.succeeded || !answer.result.doUnlock) co_return;
    price = answer.result.price;
  }
  // The balance is compared before the call, so a player who is short gets an explanation and no
  // request goes out. A price equal to the balance passes.
  if (UserData::I()->BalanceFor(PaymentType::Credit) < price) {
    co_await DialogHelper::ShowShortOfMoneyDialog(TextOf(TextUIVault::VAULT_UNLOCK_ERROR_INCORRECT_GANG_CREDIT),
                                                  UI::Canvas::Modal);
    co_return;
  }
  const OpenVaultAnswer answer = co_await UserData::I()->Keep(OpenVault(index, price));
  if (!answer) {
    // The lesson would wait for what is in the vault, and let nobody press anything meanwhile.
    if (const Ref<TutorialManager> tutorial = TutorialManager::I()) tutorial->Stop();
    co_return;
  }
  // The vault has left the local list by now, so the result screen is given the id and the answer
  // instead of a slot.
  co_await UIManagerExtension::Show<VaultUnlockResultPresenter>(UI::Canvas::Modal, HomeUI::VAULT_RESULT, view->owner,
                                                                {vaultId, answer});
}

}  // namespace Qel
