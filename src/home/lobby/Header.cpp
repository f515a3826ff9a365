/*
 * Fills the band at the top of the lobby and opens what its buttons lead to. Prepare shows the
 * current state once and then listens to the user, the vaults, the badges, the team and the
 * socket, so each change redraws the part that it touches. Because vault times and the VIP mark
 * change without an event, FrameStep also refreshes the status about once a second. Pushed
 * notifications go through a queue and are shown one after another.
 */
#include "home/lobby/Header.h"

#include <algorithm>

#include <fmt/format.h>

#include "audio/CharacterVoicePlayer.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "home/community/Community.h"
#include "home/lobby/HomeBadgeManager.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "home/team/TeamMenu.h"
#include "home/vault/VaultUtility.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/ProtocolEx.h"
#include "online/net/ServerDateTime.h"
#include "online/team/TeamManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/AccountExp.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/VaultData.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/PlayerCard.h"

namespace Qel {
namespace {

const Registered<HeaderView, HeaderPresenter> registered;

constexpr std::string_view AmountPattern = "#,0";

// False while the badge is null, which is the case before the first answer and after the user is
// forgotten. One waiting reward, present or message is enough.
bool HasNews() {
  const auto badge = HomeBadgeManager::I()->ReactiveBadge.Value();
  return badge && (badge->missionrewardcount() > 0 || badge->presentcount() > 0 || !badge->timelinemessage().empty());
}

}  // namespace

void HeaderView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("buttonConfig", buttonConfig);
  f("buttonCredit", buttonCredit);
  f("buttonTeamId", buttonTeamId);
  f("buttonSmartphone", buttonSmartphone);
  f("playableDirectorSmartphone", playableDirectorSmartphone);
  f("delayOpenSmartphoneMenu", delayOpenSmartphoneMenu);
  f("rootOffline", rootOffline);
  f("buttonNotification", buttonNotification);
  f("textNotification", textNotification);
  f("iconCommunity", iconCommunity);
  f("showNotificationTime", showNotificationTime);
  f("player", player);
  f("textLevel", textLevel);
  f("imageLevelGauge", imageLevelGauge);
  f("rootBattleRank", rootBattleRank);
  f("textBattleRankPoint", textBattleRankPoint);
  f("imageBattleRankGauge", imageBattleRankGauge);
  f("imageVipIcon", imageVipIcon);
  f("textCredit", textCredit);
  f("textDollar", textDollar);
  f("textTeamId", textTeamId);
  f("rootVaultBalloon", rootVaultBalloon);
  f("imageVaultIcon", imageVaultIcon);
  f("spriteVaultSlotFree", spriteVaultSlotFree);
  f("spriteVaultSlotFull", spriteVaultSlotFull);
  f("rootHasUnlockVaultGlow", rootHasUnlockVaultGlow);
  f("textTimeVaultUnlock", textTimeVaultUnlock);
  f("imageVaultUnlockGauge", imageVaultUnlockGauge);
  f("rootBadge", rootBadge);
}

// Redraws all that depends on the user. It needs the account and rank catalogs, which
// RequiredMasterData asks for.
void HeaderView::ApplyUser(const ::common::User& user) const {
  ::common::Profile profile = user.profile();
  // The card gets a copy of the profile with the rank taken from battlerank, so the card and the
  // rank gauge agree. The user itself isn't changed.
  profile.set_battlerankid(user.battlerank().rankid());
  player->Show(profile);

  // Experience counts up over all levels, and the gauge shows the part between two of them. If
  // this level starts at 100 and the next at 300, 150 fills a quarter. The last level has no next
  // one and shows a full gauge; with no level found, the text is empty and the gauge 0.
  const auto* level = AccountExpCatalog::I()->FindByExp(user.exp());
  const auto* next = level ? AccountExpCatalog::I()->FindByLevel(level->level() + 1) : nullptr;
  textLevel->SetText(level ? "Lv." + FormatValue(level->level(), "#,00") : "");
  imageLevelGauge->SetFillAmount(next    ? InverseLerp(float(level->exp()), float(next->exp()), float(user.exp()))
                                 : level ? 1
                                         : 0);
  ApplyBattleRank(user.battlerank());

  textCredit->SetText(FormatValue(ProtocolEx::Total(user.credit()), AmountPattern));
  textDollar->SetText(FormatValue(user.dollar(), AmountPattern));
  UpdateStatus();
}

void HeaderView::ApplyBattleRank(const ::common::BattleRank& reached) const {
  const auto* rank = BattleRankCatalog::I()->FindById(reached.rankid());
  // A rank that the catalog doesn't know hides the whole block, and its texts keep their old
  // values unseen.
  rootBattleRank->SetActive(rank);
  if (!rank) return;
  const auto* next = BattleRankExt::GetNextRank(*rank);
  // Shows progress within the rank, not the total. With this rank from 200, the next from 500 and
  // 260 reached, points is 60 and span 300: the text is "60/300" and the gauge 0.2. The top rank
  // gets no text and a full gauge.
  const int points = reached.point() - rank->uppoint();
  const int span = next ? next->uppoint() - rank->uppoint() : 0;
  textBattleRankPoint->SetText(next ? fmt::format("{}/{}", points, span) : "");
  imageBattleRankGauge->SetFillAmount(next ? InverseLerp(0, float(span), float(points)) : 1);
}

void HeaderView::UpdateTeamId() const {
  const Ref<TeamManager> team = TeamManager::I();
  buttonTeamId->object->SetActive(team->IsTeaming());
  textTeamId->SetText(std::to_string(team->TeamId()));
}

// Depends on the clock as well as on data, so it is called from events and from FrameStep alike,
// and must stay cheap enough for that.
void HeaderView::UpdateStatus() const {
  imageVipIcon->SetActive(UserManager::I()->IsVipUser());

  const std::vector<::common::Vault> vaults = VaultUtility::HeldVaults();
  const int64_t now = ServerDateTime::I()->NowUnixTime();
  // The vault that opens first decides the glow, the time and the gauge. With no vaults this is
  // end(), so it may be read only after the check for it.
  const auto next = std::ranges::min_element(vaults, {}, &::common::Vault::dateopen);
  const bool isOpenable = next != vaults.end() && next->dateopen() <= now;
  // Set before the early return, as news must show for a player without vaults too.
  rootBadge->SetActive(isOpenable || HasNews());
  rootVaultBalloon->SetActive(!vaults.empty());
  if (vaults.empty()) return;

  imageVaultIcon->SetSprite(VaultUtility::HasBlankSlot(vaults) ? spriteVaultSlotFree : spriteVaultSlotFull);
  rootHasUnlockVaultGlow->SetActive(isOpenable);
  textTimeVaultUnlock->object->SetActive(!isOpenable);
  textTimeVaultUnlock->SetText(VaultUtility::GetTimeLeftText(next->dateopen(), now));
  const auto* vault = VaultDataCatalog::I()->FindById(next->vaultid());
  const float duration = vault ? 60.0f * float(vault->cost()) : 0;
  // The range runs backwards, from the full wait to 0, so the gauge fills as time passes. The cost
  // counts minutes here: a cost of 60 gives 3600 seconds, and with 900 left the gauge stands at
  // 0.75.
  imageVaultUnlockGauge->SetFillAmount(isOpenable ? 1 : InverseLerp(duration, 0, float(next->dateopen() - now)));
}

// buttonNotification isn't among these, so a community notification can still be tapped while the
// rest is locked.
void HeaderView::SetLockSmartphoneAndConfig(bool isLocked) const {
  for (const Ref<Button>& button : {buttonSmartphone, buttonConfig, buttonTeamId, buttonCredit})
    button->SetInteractable(!isLocked);
}

Task<> HeaderView::PlaySmartphoneExpandAnimation() const {
  playableDirectorSmartphone->PlayInit();
  // Waits for the delay alone, not for the end of the timeline, which is why OpenSmartphoneMenu
  // rewinds it later.
  co_await NextTime(delayOpenSmartphoneMenu);
}

LoadSet HeaderPresenter::RequiredMasterData() const {
  return {AccountExpCatalog::I(), BattleRankCatalog::I(), ProfileIconCatalog::I(), VaultDataCatalog::I(),
          GangLicenseCatalog::I()};
}

// Connects the buttons only. Each flow goes through WhileBusy with the same view; what the buttons
// show is filled in by Prepare.
void HeaderPresenter::Setup() {
  view->buttonConfig->onClick.Add(this, [this] { WhileBusy(*view, handler.OpenConfig()); });
  view->buttonCredit->onClick.Add(this, [this] { WhileBusy(*view, handler.OpenPurchase()); });
  view->buttonTeamId->onClick.Add(this, [this] {
    WhileBusy(*view,
              UIManagerExtension::ShowUntilClosed<TeamMenuPresenter>(
                  UI::Canvas::Modal, HomeUI::TEAM_CONTROL, view->owner, &TeamMenuPresenter::SetupAsStandaloneMode));
  });
  view->buttonSmartphone->onClick.Add(this, [this] { WhileBusy(*view, OpenSmartphoneMenu()); });
  view->buttonNotification->onClick.Add(this, [this] { WhileBusy(*view, OpenCommunityMenu()); });
}

Task<> HeaderPresenter::Prepare() {
  view->ApplyUser(UserManager::I()->User());
  // Comes after the first ApplyUser above, which draws the user that is already there; from here
  // on, each published user is drawn.
  UserManager::I()->ReactiveUser.ValueChanged.Add(this, [this](const auto& user) { view->ApplyUser(*user); });
  const auto updateStatus = [this] { view->UpdateStatus(); };
  UserData::I()->Vault->OnOverwrite.Add(this, updateStatus);
  UserData::I()->Vault->OnRemove.Add(this, updateStatus);
  HomeBadgeManager::I()->ReactiveBadge.ValueChanged.Add(this, updateStatus);

  const Ref<TeamManager> team = TeamManager::I();
  // Joins the team's id and the lock in one update, run once now and then at both events. A change
  // of host isn't followed, since nothing in the header depends on it.
  const auto updateTeam = [this, team] {
    view->UpdateTeamId();
    view->SetLockSmartphoneAndConfig(team->IsPlayerReady(UserManager::I()->UserId()));
  };
  updateTeam();
  team->OnTeamChanged.Add(this, updateTeam);
  team->OnTeamMemberChangedPreparation.Add(this, updateTeam);

  const Ref<HomeWebSocket> socket = HomeWebSocket::I();
  // The current state is read first, because OnConnect tells only of later changes.
  view->rootOffline->SetActive(!socket->IsOpen());
  socket->OnConnect.Add(this, [this](bool isOnline) { view->rootOffline->SetActive(!isOnline); });
  socket->Push().OnNotification.Add(this, &HeaderPresenter::OnNotification);
  return {};
}

void HeaderPresenter::FrameStep() {
  // Unscaled time goes on even when the game's time is slowed or stopped. It also adds up while
  // the header is hidden, so after 30 seconds out of sight the first visible frame updates at
  // once.
  time += Time::UnscaledDelta();
  if (time < 1 || !view->IsVisible()) return;
  time = 0;
  view->UpdateStatus();
}

Task<> HeaderPresenter::OpenSmartphoneMenu() {
  // Runs however the flow ends, also by an exception, so the phone button doesn't stay expanded.
  // It holds the view itself and not the presenter, and leaves alone a view that is about to be
  // destroyed.
  const Finally rewind([view = view] {
    if (view && !view->IsPendingDestroy()) view->playableDirectorSmartphone->StopInit();
  });
  // The menu opens only when both are done, so it starts with badges that were just asked for. The
  // request runs during the animation's delay to shorten the wait.
  co_await All(view->PlaySmartphoneExpandAnimation(),
               HomeBadgeManager::I()->GetAndPublish(HomeRequestOption::Default()));
  co_await UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::HOME_MENU, view->owner);
  // Asked after the menu has closed, so a team joined from within it counts.
  if (TeamManager::I()->IsTeaming())
    TutorialManager::PlayUnlessCleared(::enm::TUTORIAL_ID_HOME_TEAMBATTLEBUS, TutorialTrigger::TeamBattleBus);
}

Task<> HeaderPresenter::OpenCommunityMenu() {
  co_await UIManagerExtension::ShowUntilClosed<CommunityPresenter>(
      UI::Canvas::Modal, HomeUI::COMMUNITY, view->owner, [this](CommunityPresenter& community) {
        community.SetupAsStandaloneMode();
        // The setup runs before the menu is open; the tutorial has to wait for OnViewOpened to
        // have something to point at.
        community.View()->OnViewOpened.Add(this, [] {
          TutorialManager::PlayUnlessCleared(::enm::TUTORIAL_ID_HOME_PHONEMENUCOMMUNITY,
                                             TutorialTrigger::PhoneMenuCommunity);
        });
      });
}

// Queues a remote notification and starts the display if none is running. While one runs, its loop
// picks up the new entry, so two never write to the same text.
void HeaderPresenter::OnNotification(const ::Notification& notification) {
  if (DialogHelper::SmartphoneMode() || !notification.has_remote()) return;
  notifications.push_back(notification.remote());
  if (showing.IsDone()) showing = ShowNotifications().EndWith(this);
}

Task<> HeaderPresenter::ShowNotifications() {
  while (!notifications.empty()) {
    // Taken out of the queue before the first wait. Pushes that arrive meanwhile are added at the
    // back and don't touch this one.
    const ::Notification::Remote notification = std::move(notifications.front());
    notifications.pop_front();
    const bool isOfCommunity = ProtocolEx::IsOfCommunity(notification);
    view->textNotification->SetText(notification.body());
    view->iconCommunity->SetActive(isOfCommunity);
    // A tap opens the community menu, so notifications of other kinds are shown but can't be
    // tapped.
    view->buttonNotification->SetInteractable(isOfCommunity);
    view->buttonNotification->object->SetActive(true);
    // The voice is an extra: without a gang on the stage, or while its character is already
    // speaking, the notification appears silently.
    if (const Ref<HomeGangManager> gangs = HomeGangManager::I(); gangs && gangs->Own) {
      const Ref<CharacterVoicePlayer> voice = gangs->Own->Voice();
      if (voice && !voice->IsPlaying()) voice->Play(SoundDefine::VoiceGroupId::Menu_Inbox);
    }
    // Each entry gets its full time. At the default of 5 seconds, three that arrive together take
    // about 15.
    co_await NextTime(view->showNotificationTime);
    view->buttonNotification->object->SetActive(false);
    co_await NextFrame();  // the next one comes in anew
  }
}

}  // namespace Qel
