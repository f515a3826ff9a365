/*
 * Asks the home server for its addresses, logs the stored user in, and picks the next state from
 * the answers. Run wraps LogIn, so that a failure in any step arrives there as one outcome and
 * leads to the maintenance state, a reboot or a rethrow. LogIn otherwise switches the state
 * itself, or lets HandleRefusal do it. FindServers comes before the login request, because a
 * redirect changes the host in use.
 */
#include "app/states/StateLogin.h"

#include "app/states/StateIntroduction.h"
#include "app/states/StateMaintenance.h"
#include "assets/Assets.h"
#include "audio/SoundManager.h"
#include "battle/rules/StateBattleTutorial.h"
#include "battle/session/StateBattle.h"
#include "devtools/StateDevTool.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/task/Combine.h"
#include "home/account/LinkAccount.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/NetworkConfig.h"
#include "online/net/ProtocolEx.h"
#include "online/net/ServerDateTime.h"
#include "online/platform/DeviceUtility.h"
#include "online/platform/PlatformServiceManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "shell/Version.h"
#include "shell/settings/AccountManager.h"
#include "tutorial/TutorialManager.h"

namespace Qel {
namespace {

Task<::Home::ServerSource::Res> AskForServers() {
  // Each query starts without a session, also the second one, which goes to the host of a
  // redirect.
  HomeRequest::I()->ClearSession();
  ::Home::ServerSource::Req request;
  request.set_apptype(ProtocolEx::GetAppType());
  request.set_appversion(std::string(AppVersion()));
  const auto response = co_await HomeRequest::I()->Send<::Home::ServerSource>(std::move(request));
  co_return response.Body();
}

Task<HomeResponse<::Home::Login::Res>> SendLogin() {
  const std::string buildVersion = co_await LoadBuildVersion();
  ::Home::Login::Req request;
  request.set_usercode(UserManager::I()->UserCode());
  request.set_deviceid(DeviceUtility::GetDeviceId());
  *request.mutable_deviceinfo() = DeviceUtility::GetDeviceInfo();
  request.set_buildversion(buildVersion);
  request.set_debug(UserManager::I()->startedByDebugBoot);
  // Exactly the two results for which HandleRefusal has a way on. They come back to LogIn as a
  // failed response.
  const HomeRequestOption option{.ignoreError = {::enm::ERROR_INVALID_USER_CODE, ::enm::ERROR_RECOVERY_ACCOUNT}};
  co_return co_await HomeRequest::I()->Send<::Home::Login>(option, std::move(request));
}

// True needs a manager, loaded progress and an uncleared last step. If the progress can't be
// loaded, the answer is false, and the login goes on to the home instead of repeating the
// tutorial.
Task<bool> IsBattleTutorialDue() {
  const Ref<TutorialManager> tutorial = TutorialManager::I();
  if (!tutorial) co_return false;
  const bool isLoaded = co_await tutorial->LoadTutorialProgress();
  co_return isLoaded && !tutorial->IsClearedTutorial(::enm::TUTORIAL_ID_SEQ_BATTLE_END);
}

// The default configuration is in place before the listeners are called, so they read the new
// values, and it is saved last.
void RemoveLocalFiles() {
  UserManager::I()->DropAccount();
  AccountManager::I()->config = AccountManager::CreateDefaultConfig();
  AccountManager::I()->CallConfigChangedAll();
  AccountManager::I()->Save();
}

}  // namespace

void StateLogin::OnStart() {
  Input::I()->multiTouchEnabled = false;
  Begin(Run());
}

Task<> StateLogin::Run() {
  // Set before LogIn starts, so that request failures reach the Try below as exceptions. LogIn
  // resets it on its way out, which means that it is already off when a failure is handled here.
  HomeRequest::I()->throwException = true;
  const Outcome<void> outcome = co_await Try(LogIn().EndWith(this));
  if (outcome) co_return;

  // The player was told that the account would be linked, but the sign-in ends with this session. Report the failure.
  if (regulation.needLinkAccountAfterLogin) co_await AccountLink::TellFailure(UI::Canvas::System);
  const auto* refused = outcome.FailedWith<HomeResponseException>();
  // Other failures than a refusal by the server are passed on: neither maintenance nor a reboot is
  // chosen for them.
  if (!refused) std::rethrow_exception(outcome.failure);
  if (refused->Result() == ::enm::ERROR_UNDER_MAINTENANCE || refused->Result() == ::enm::ERROR_UNDER_HOME_MAINTENANCE) {
    SwitchTo<StateMaintenance>();
  } else {
    co_await Reboot();  // the request has already shown its dialog
  }
}

Task<> StateLogin::LogIn() {
  // Runs at every exit of LogIn, by return or by exception. The request service is taken at the
  // start and tested at the end, since it may be gone by then.
  const Finally leave([request = HomeRequest::I()] {
    if (request) request->throwException = false;
  });
  const bool hasHome = !UserManager::I()->unavailable;
  // After the introduction the addresses are known already, so this is skipped. It must come
  // before the checks below, which may leave for another state.
  if (hasHome && !regulation.fromIntroduction) co_await FindServers();
  if (!hasHome || StateDevTool::IsWanted()) {
    SwitchTo<StateDevTool>();
    co_return;
  }
  if (!UserManager::I()->UserRegistered()) {
    using enum IntroductionCause;
    SwitchTo<StateIntroduction>({UserManager::I()->IsUserFileDamaged() ? UserFileDamaged : NoAccount});
    co_return;
  }

  const auto response = co_await SendLogin();
  // HandleRefusal either switches the state or throws, so nothing below runs without a session.
  if (response.Failed()) co_return HandleRefusal(response.Result());
  OpenSession(QEL_NEED(response.Body(), user));
  // Linking needs the session that was just opened. If it throws, LogIn ends before a next state
  // is chosen, and Run reports the failure.
  if (regulation.needLinkAccountAfterLogin && PlatformServiceManager::I()) {
    co_await PlatformServiceManager::I()->AccountLink()->LinkAccount();
  }
  const bool isTutorialDue = co_await IsBattleTutorialDue();
  HomeWebSocket::I()->Init(UserManager::I()->UserId());  // the next state hears its first pushes
  if (isTutorialDue) {
    co_await MasterDataHelper::I()->LoadOnStartTutorialBattle({.showUi = true});
    const Ref<UserManager> user = UserManager::I();
    SwitchTo<StateBattle>(StateBattleTutorial::Regulation())->battleUserData = {.userId = user->UserId(),
                                                                                .name = user->User().profile().name()};
  } else {
    SwitchTo<StateHomeOnline>({.bootMode = HomeBootMode::MainMenu});
  }
}

Task<> StateLogin::FindServers() {
  const Ref<NetworkConfig> network = NetworkConfig::I();
  ::Home::ServerSource::Res servers = co_await AskForServers();
  // Fixed by the first reply. With an address in it, the host is replaced and asked again, and the
  // values below come from the second reply, whose own redirect address isn't read.
  const bool isRedirected = !servers.staginguri().empty();
  if (isRedirected) {
    // That host has its own session and content. It may not redirect the client again.
    network->OverrideStagingHost(servers.staginguri(), {.ssl = true});
    HomeRequest::I()->Init();
    servers = co_await AskForServers();
  }
  network->assetBundleURI = servers.assetbundleurl();
  network->assetBundleEncryptKey = servers.assetbundleencryptkey();
  network->SetWebViewURI(servers.webviewurl());
  // Providers that exist are kept, because UseServer would replace them. A repeated call therefore
  // updates the addresses in NetworkConfig but not the providers.
  if (!Assets::HasProviders()) Assets::UseServer(network->assetBundleURI, network->assetBundleEncryptKey);
  if (isRedirected || GameManager::IsServer()) co_return;  // a battle server never loads the music settings
  const Ref<SoundManager> sound = SoundManager::I();
  while (sound && !sound->IsBgmSettingReady()) co_await NextFrame();
}

// An unknown user loses the local account before the introduction starts, while a recovering one
// keeps it and is only flagged. Other results are thrown for Run to sort: ERROR_UNDER_MAINTENANCE,
// for example, ends there in StateMaintenance.
void StateLogin::HandleRefusal(::enm::Result result) {
  if (result == ::enm::ERROR_INVALID_USER_CODE) {
    RemoveLocalFiles();
    SwitchTo<StateIntroduction>({IntroductionCause::AccountUnknown});
  } else if (result == ::enm::ERROR_RECOVERY_ACCOUNT) {
    UserManager::I()->isRecoveringAccount = true;
    SwitchTo<StateIntroduction>({IntroductionCause::Recovering});
  } else {
    throw HomeResponseException(result);
  }
}

void StateLogin::OpenSession(const ::common::User& user) {
  UserManager::I()->LogIn(user);
  Log::Info("logged in as {} (user {}); the server's time is {}", user.profile().name(), user.profile().userid(),
            FormatDateTime(ServerDateTime::I()->Now(), ServerDateTime::DateTimeFormat));
}

}  // namespace Qel
