/*
 * Carries the lobby from its loading to its end. OnStart subscribes to events and begins Run,
 * which loads tables, player data, screens and street in parallel, lifts the cover, sets opened
 * and ends up in the keep-alive loop. Banners, greeting and early matches run beside it. Suspend
 * and Resume hide and restore the objects in hidden while another state runs. The flags
 * hasGreeted, canFollowLinks and isLeaving keep links and departures from starting at the wrong
 * moment.
 */
#include "home/lobby/StateHomeOnline.h"

#include <system_error>

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "assets/Resources.h"
#include "audio/SoundManager.h"
#include "core/StaticReferenceUtility.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/display/Display.h"
#include "engine/gpu/GlDevice.h"
#include "engine/scene/Search.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Button.h"
#include "home/inbox/LoginPopup.h"
#include "home/lobby/Footer.h"
#include "home/lobby/Header.h"
#include "home/lobby/HomeBadgeManager.h"
#include "home/rooms/RoomPresenter.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "home/stage/HomeStage.h"
#include "home/team/MatchingPresenter.h"
#include "home/team/TeamPresenter.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeWebSocket.h"
#include "online/platform/AdjustManager.h"
#include "online/platform/UrlSchemeReceiver.h"
#include "online/team/TeamManager.h"
#include "online/team/VoiceChatManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/enumeration.pb.h"
#include "proto/home_push.pb.h"
#include "proto/tables/GangData.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/HomeUI.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UITransitionFade.h"
#include "ui/framework/widgets/UIInput.h"

namespace Qel {
namespace {

const RegisteredDestination<StateHomeOnline> destination(Destination::Home);

Task<> LoadTables() {
  LoadSet tables = LoadSets::Home();
  tables.insert(tables.end(), {GangTeamCatalog::I(), Texts(TextType::TextAccount), Texts(TextType::TextNotification)});
  // A failure throws. ShowOwnGang awaits this task, so the exception comes out at the Try in Run.
  co_await MasterDataHelper::I()->Load(std::move(tables), {.showUi = true, .throws = true});
  Log::Info("the home's master data is loaded");
}

Task<> LoadUserData() {
  const Ref<UserData> data = UserData::I();
  // The banner strip reads this information in its Prepare and cancels its opening if there is
  // none, so it has to be loaded before ShowBanners.
  co_await data->LoadInformation(/*forceReload=*/false);
  co_await data->LoadLocalNotification(/*forceReload=*/false);
  co_await data->Gang->Load(/*forceReload=*/false);
  co_await TeamManager::I()->LoadTeamStatus();
  // Forced, unlike the others: a free match may just have earned a vault that a cached list lacks.
  co_await data->Vault->Load(/*forceReload=*/true);
  co_await data->Config->Load(/*forceReload=*/false);
  Log::Info("the player's data is loaded");
}

// The disk is full, or the user's quota is.
bool FailedForLackOfRoom(const Outcome<void>& outcome) {
  const auto* error = outcome.FailedWith<std::system_error>();
  // Comparing with std::errc goes through error conditions, so system and generic codes both
  // match. EDQUOT has no name in std::errc, hence the condition built by hand.
  return error && (error->code() == std::errc::no_space_on_device || error->code() == std::errc::file_too_large ||
                   error->code() == std::error_condition(EDQUOT, std::generic_category()));
}

Task<> AskForRoom() {
  // The download can fail before LoadTables is done, so the dialog fetches its own text.
  co_await ParamTextCatalog::I()->Load(TextType::TextUICommon, /*useCache=*/true);
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::DOWNLOAD_NO_ROOM),
                                               std::string(SystemTextMaster::GetText(SystemTextId::Retry)),
                                               UI::Canvas::System);
}

Task<> TeachNewPlayer() {
  const Ref<TutorialManager> tutorial = TutorialManager::I();
  if (!tutorial || tutorial->IsClearedTutorial(::enm::TUTORIAL_ID_SEQ_HOME_END)) co_return;
  try {
    co_await tutorial->PlayTutorial(TutorialTrigger::Home);
    // Asked again, since the lessons can end without being completed. As cleared players have left
    // above, the event marks the change from uncleared to cleared.
    const bool isCleared = tutorial->IsClearedTutorial(::enm::TUTORIAL_ID_SEQ_HOME_END);
    if (isCleared) AdjustManager::I()->SendEvent(AdjustEventId::Tutorial);
  } catch (const std::exception& error) {
    // The failure stops here because GreetPlayer still has to show the login popup and open the
    // lobby for links.
    Log::Warning("the lobby's lessons are left out: {}", error.what());
  }
}

// One after another, since the player may be about to open one of them.
Task<std::vector<AssetRef<Template>>> LoadScreens() {
  std::vector<AssetRef<Template>> screens;
  for (int id = 0; id < EnumLimit<HomeUI>; ++id) {
    // This is a mere preload, so a screen that fails is left out and the rest go on.
    const auto screen = co_await Try(Resources::LoadAsync<Template>(HomeUIExt::Path(static_cast<HomeUI>(id))));
    if (screen) screens.push_back(*screen.value);
  }
  co_return screens;
}

}  // namespace

Ref<StateHomeOnline> StateHomeOnline::Running() { return GameManager::I()->currentGameState.As<StateHomeOnline>(); }

void StateHomeOnline::OnStart() {
  Application::I()->pausedChanged.Add(this, [](bool paused) {
    // Returning from a pause reports to the server at once, without waiting for the next round of
    // SendKeepAlive.
    if (!paused) UserManager::I()->SendHealthCheck();
  });
  Display::I()->focusGained.Add(this, [] { UserManager::I()->SendHealthCheck(); });
  HomeWebSocket::I()->OnLoginElsewhere.Add(this, [this] { Begin(HandleLoginElsewhere()); });
  HomePush& push = HomeWebSocket::I()->Push();
  push.OnCustomRoomMatchingCompleted.Add(this, [this](const ::CustomRoomMatchingCompleted& match) {
    // While a room's screen exists, the match is left to it. This path is for a room whose screen
    // is gone.
    if (!FindObjectOfType<RoomPresenter>()) Begin(FollowRoomToMatch(match));
  });
  // Begun after the subscriptions, so that a push that arrives during the loading finds its
  // handler.
  Begin(Run());
}

void StateHomeOnline::OnDestroy() {
  // The gangs are kept across scene loads, so no change of scene removes them. They are null if
  // the state ends before Run has made them.
  if (gangs) Destroy(gangs->object);
  if (const Ref<TutorialManager> tutorial = TutorialManager::I()) tutorial->Stop();
}

// Only the player may log in again. Two devices that did so automatically would push each other out for ever.
Task<> StateHomeOnline::HandleLoginElsewhere() {
  co_await ParamTextCatalog::I()->Load(TextType::TextUICommon, /*useCache=*/true);
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::LOGIN_ELSEWHERE),
                                               TextOf(TextUICommon::LOGIN_ELSEWHERE_OK), UI::Canvas::System);
  co_await Reboot();
}

Task<> StateHomeOnline::Run() {
  // Made before the first wait, so that it covers the whole loading. FollowEarlyMatch takes it
  // over once the team's screen runs.
  Own<EarlyMatch> early = MakeOwn<EarlyMatch>();
  StaticReferenceUtility::ClearAll();
  Assets::SetDirty();
  gangs = SceneObject::Create("Gangs")->Add<HomeGangManager>();
  // The street is loaded while the gang is being assembled, and that load must not take these
  // objects away.
  Scenes::I()->KeepAcrossLoads(*gangs->object);
  // These run in parallel, since each mostly waits. Frames become expensive once the home stage is loaded, so it comes
  // last.
  const Task<> tables = LoadTables().EndWith(this);
  const Task<Ref<HeaderPresenter>> preparingHeader = PrepareHeader().EndWith(this);
  const Task<Ref<FooterPresenter>> preparingFooter = PrepareFooter().EndWith(this);
  const Task<Ref<TeamPresenter>> preparingTeam = PrepareTeam().EndWith(this);
  // The outcome is caught so that a full disk can be told from other failures, which are thrown on
  // below.
  const Outcome<void> loaded = co_await Try(
      All(preparingHeader, preparingFooter, preparingTeam, gangs->Setup(), LoadUserData(), LoadContent(tables)));
  if (FailedForLackOfRoom(loaded)) {
    Log::Warning("the content can't be stored: {}", Log::Describe(loaded.failure));
    co_await AskForRoom();
    co_await Reboot();  // a new download is not enough: the header was built without its pictures
    co_return;
  }
  if (!loaded) std::rethrow_exception(loaded.failure);
  VoiceChatManager::I()->CheckParamClient();
  // The results can be read here because All has ended without a failure.
  preparingHeader.Result()->Run().Ignore();
  preparingFooter.Result()->Run().Ignore();
  SoundManager::I()->PlayBgmByCharacterAndDeliveryMode(0);
  UIManager::I()->CloseTips();
  // The cover goes once header and footer have been started, so the player doesn't see the lobby
  // being put together.
  UIManager::I()->uiTransitionFade->End();
  preparingTeam.Result()->Run().Ignore();  // it hears of searches from here on
  Begin(FollowEarlyMatch(std::move(early)));
  opened.Set();
  if (regulation.bootMode == HomeBootMode::MainMenu) gangs->Own->PlayHomeLoginVoice();
  co_await EndOfFrame();
  Log::Info("the lobby is open");
  ShowBanners().EndWith(this).Ignore();
  GreetPlayer().EndWith(this).Ignore();
  const auto screens = co_await LoadScreens();  // kept, so that each opens at once, also the first time
  // This loop doesn't return, so the local list of screens above stays alive, and its templates
  // stay loaded, until the task itself is ended.
  co_await SendKeepAlive();
}

// Links wait, so that no question lies over a greeting.
Task<> StateHomeOnline::GreetPlayer() {
  co_await TeachNewPlayer();
  co_await LoginPopupPresenter::Show(this, regulation.resBattleResult);
  HomeBadgeManager::I()->GetAndPublish().Ignore();
  UrlSchemeReceiver::I()->AddOnParsedData(this, std::bind_front(&StateHomeOnline::ProcessUrlSchema, this));
  // Set after the lessons and the popup. A lesson can lead to another state and back, and Resume
  // would otherwise open the lobby for links in the middle of the greeting.
  hasGreeted = true;
  OpenForLinks();
}

Task<> StateHomeOnline::LoadContent(Task<> tables) {
  // The download comes first, since the loads below need its content. The loading screen may be
  // gone by the time progress is reported, hence the check.
  co_await Assets::PredownloadAssets([loading = UIManager::I()->uiLoading](int64_t done, int64_t total) {
    if (loading) loading->SetBytes(done, total);
  });
  Log::Info("the content is up to date");
  // The reservation is held by this local and so lasts until LoadContent ends.
  const std::shared_ptr<void> rendererMemory = ReserveRendererMemory();  // for the first screens
  // The gang is assembled while the street loads.
  const Task<Ref<Scene>> loading = HomeStage::Load();
  co_await All(GameManager::I()->LoadSettingsFromAssetBundle(), ResourceManager::I()->LoadCommonAssetsForHome(),
               ShowOwnGang(tables), loading);
  street = loading.Result();
  Log::Info("the street is loaded");
}

Task<> StateHomeOnline::ShowOwnGang(Task<> tables) const {
  // The wait is here and not in LoadContent, so late tables hold up the gang but not the street or
  // the common assets.
  co_await tables;
  const Ref<UserManager> player = UserManager::I();
  co_await gangs->Create(player->UserId())->ChangeActorAsync(player->GetMainCharacter());
}

// This builds the header and gives it its handlers without running it. Run starts it once
// everything has loaded.
Task<Ref<HeaderPresenter>> StateHomeOnline::PrepareHeader() {
  const auto header = co_await UIManagerExtension::Register<HeaderPresenter>(UI::Canvas::Home, HomeUI::HEADER, this);
  HeaderHandler handler;
  handler.OpenConfig = std::bind_front(&StateHomeOnline::OpenConfig, this);
  handler.OpenPurchase = [this] { return UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::SHOP, this); };
  header->SetHandler(std::move(handler));
  co_return header;
}

Task<> StateHomeOnline::ShowBanners() {
  const auto banners =
      co_await UIManagerExtension::Register<Presenter>(UI::Canvas::Home, HomeUI::ROTATION_BANNER, this);
  co_await banners->Run();
  // The System canvas is not among those that Suspend hides, so notices can still appear while
  // another state runs.
  const auto notifications =
      co_await UIManagerExtension::Register<Presenter>(UI::Canvas::System, HomeUI::HOME_MENU_NOTICE, this);
  co_await notifications->Run();
}

Task<Ref<FooterPresenter>> StateHomeOnline::PrepareFooter() {
  const auto footer = co_await UIManagerExtension::Register<FooterPresenter>(UI::Canvas::Modal, HomeUI::FOOTER, this);
  FooterHandler handler;
  handler.GoBattle = std::bind_front(&StateHomeOnline::OpenBattleMenu, this);
  // One method serves three buttons. The bound HomeUI value decides which menu opens.
  handler.GoCharacter = std::bind_front(&StateHomeOnline::OpenFooterMenu, this, HomeUI::GANG_SELECT);
  handler.GoRevolver = std::bind_front(&StateHomeOnline::OpenFooterMenu, this, HomeUI::BULLET_SELECT);
  handler.GoGacha = std::bind_front(&StateHomeOnline::OpenFooterMenu, this, HomeUI::GACHA_SELECT);
  handler.TeamBattleReady = std::bind_front(&ChangePreparationStatus, true);
  handler.TeamBattleReadyCancel = std::bind_front(&ChangePreparationStatus, false);
  handler.LoadAssetBundle = &LoadDataRequiredForBattle;
  footer->SetHandler(std::move(handler));
  co_return footer;
}

Task<> StateHomeOnline::SendKeepAlive() {
  for (;;) {
    co_await Delay(UserManager::HealthCheckSeconds);
    // Checked once a round, so outdated badges are fetched again at the pace of the health checks.
    if (HomeBadgeManager::I()->IsOutdated()) HomeBadgeManager::I()->GetAndPublish().Ignore();
    UserManager::I()->SendHealthCheck();
  }
}

std::optional<int32_t> StateHomeOnline::ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const {
  return isDeliveryMode ? gang.homebgmid2() : gang.homebgmid1();
}

// --- While another state runs before the lobby ---

Task<> StateHomeOnline::Suspend() {
  // Cleared before the first wait, so that no link opens a screen while the cover is closing.
  canFollowLinks = false;
  // The lock bridges the time until the cover is complete, when a press could still reach the
  // lobby.
  UIInput::I()->Lock(this);
  co_await UIManager::I()->uiTransitionFade->BeginAsync({});
  UIInput::I()->UnLock(this);

  hidden = street->Roots();
  // The gangs are kept apart from the street's scene, so they are added to its roots by hand.
  hidden.push_back(gangs->object);
  for (const UI::Canvas canvas : {UI::Canvas::Home, UI::Canvas::Common, UI::Canvas::Modal}) {
    for (SceneObject& screen : UIManager::I()->GetCanvas(canvas)->object->Children()) hidden.emplace_back(&screen);
  }
  // Objects that were off already are dropped. If 3 of 12 were off, 9 are remembered, and Resume
  // doesn't switch on the 3.
  std::erase_if(hidden, [](const Ref<SceneObject>& object) { return !object->IsActiveSelf(); });
  for (const Ref<SceneObject>& object : hidden) object->SetActive(false);
  FadeOutMusic();
}

void StateHomeOnline::OnReturn() { Begin(Resume()); }

Task<> StateHomeOnline::Resume() {
  std::vector<Task<>> reloads;
  // The exchange empties the list, so a later Suspend starts afresh and nothing is restored twice.
  for (const Ref<SceneObject>& object : std::exchange(hidden, {})) {
    // The object may have been destroyed while the other state ran.
    if (!object) continue;
    object->SetActive(true);
    for (const Ref<IReloadable>& screen : object->GetAllInChildren<IReloadable>())
      reloads.push_back(screen->ReloadWhenResume());
  }
  // All screens reload under the cover, so the player doesn't see their old contents.
  co_await All(std::move(reloads));
  if (!GameState::IsRunning()) co_return;  // one of them has ended the session, and the boot needs the cover
  SoundManager::I()->PlayBgmByCharacterAndDeliveryMode(0);
  co_await UIManager::I()->uiTransitionFade->EndAsync();
  // Until here SuspendForAsync returns null, so no second departure can start while the lobby is
  // coming back.
  isLeaving = false;
  if (hasGreeted) OpenForLinks();  // a lesson may have led to the draw
}

void StateHomeOnline::GoBoot() {
  OnlineState::GoBoot();
  // The empty scene takes the lobby's place before the cached assets that its objects use are
  // released.
  LoadEmptyScene();
  ResourceManager::I()->ReleaseCachedAssets();
}

}  // namespace Qel
