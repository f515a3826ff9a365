#include "home/lobby/StateHomeOnline.h"

#include <system_error>

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "core/StaticReferenceUtility.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "home/lobby/HomeStage.h"
#include "home/lobby/LobbyDoor.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeWebSocket.h"
#include "online/platform/UrlSchemeReceiver.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/tables/GangData.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

const RegisteredDestination<StateHomeOnline> destination(Destination::Home);

Task<> LoadTables() {
  LoadSet tables = LoadSets::Home();
  tables.insert(tables.end(), {GangTeamCatalog::I(), ParamTextCatalog::I()->GetIParam(TextType::TextAccount)});
  co_await MasterDataHelper::I()->Load(std::move(tables), {.showUi = true, .throws = true});
  Log::Info("the home's master data is loaded");
}

Task<> LoadUserData() {
  const Ref<UserData> data = UserData::I();
  co_await data->LoadInformation(/*forceReload=*/false);
  co_await data->Gang->Load(/*forceReload=*/false);
  co_await data->Vault->Load(/*forceReload=*/true);
  co_await data->Config->Load(/*forceReload=*/false);
  Log::Info("the player's data is loaded");
}

Task<> LoadContent(Task<> tables) {
  co_await Assets::PredownloadAssets([loading = UIManager::I()->uiLoading](int64_t done, int64_t total) {
    if (loading) loading->SetBytes(done, total);
  });
  Log::Info("the content is up to date");
  co_await All(GameManager::I()->LoadSettingsFromAssetBundle(), HomeStage::Load(tables));
  Log::Info("the street is loaded");
}

// The disk is full, or the user's quota is.
bool FailedForLackOfRoom(const Outcome<void>& outcome) {
  const auto* error = outcome.FailedWith<std::system_error>();
  return error && (error->code() == std::errc::no_space_on_device || error->code() == std::errc::file_too_large ||
                   error->code() == std::error_condition(EDQUOT, std::generic_category()));
}

Task<> AskForRoom() {
  co_await ParamTextCatalog::I()->Load(TextType::TextUICommon, /*useCache=*/true);
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::DOWNLOAD_NO_ROOM),
                                               std::string(SystemTextMaster::GetText(SystemTextId::Retry)),
                                               UI::Canvas::System);
}

}  // namespace

void StateHomeOnline::OnStart() {
  Application::I()->pausedChanged.Add(this, [](bool paused) {
    if (!paused) UserManager::I()->SendHealthCheck();
  });
  HomeWebSocket::I()->OnLoginElsewhere.Add(this, [this] { Begin(HandleLoginElsewhere()); });
  Begin(Run());
}

// Only the player may log in again. Two devices that did so automatically would push each other out for ever.
Task<> StateHomeOnline::HandleLoginElsewhere() {
  co_await ParamTextCatalog::I()->Load(TextType::TextUICommon, /*useCache=*/true);
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::LOGIN_ELSEWHERE),
                                               TextOf(TextUICommon::LOGIN_ELSEWHERE_OK), UI::Canvas::System);
  co_await Reboot();
}

Task<> StateHomeOnline::Run() {
  StaticReferenceUtility::ClearAll();
  Assets::SetDirty();
  // These run in parallel, since each mostly waits. Frames become expensive once the home stage is loaded, so it comes
  // last.
  const Task<> tables = LoadTables().EndWith(this);
  const Task<Ref<LobbyDoor>> preparing = PrepareDoor(tables).EndWith(this);
  const Outcome<void> loaded = co_await Try(All(preparing, LoadUserData(), LoadContent(tables)));
  if (FailedForLackOfRoom(loaded)) {
    Log::Warning("the content can't be stored: {}", Log::Describe(loaded.failure));
    co_await AskForRoom();
    co_await Reboot();  // a new download is not enough: the door was built without its pictures
    co_return;
  }
  if (!loaded) std::rethrow_exception(loaded.failure);
  const Ref<LobbyDoor> door = preparing.Result();

  door->btnBattle->onClick.Add(this, &StateHomeOnline::GoMatch);
  door->btnStages->onClick.Add(this, [this, door] { WhileBusy(*door, ChooseOfflineBattle()); });
  door->btnTrial->onClick.Add(this, &StateHomeOnline::GoTrialBattle);
  door->onReplayTutorial.Add(this, &StateHomeOnline::GoTutorialBattle);
  door->Open().Ignore();
  HomeWebSocket::I()->Push().OnMatchingCompleted.Add(
      this, [this](const ::MatchingCompleted& match) { GoToBattle(::enm::BATTLE_MODE_RANK, match); });
  SoundManager::I()->PlayBgmByCharacterAndDeliveryMode(0);
  UIManager::I()->CloseTips();
  UIManager::I()->uiTransitionFade->End();
  co_await EndOfFrame();
  Log::Info("at the lobby's door");
  TakeLinks(door);
  co_await SendKeepAlive();
}

Task<Ref<LobbyDoor>> StateHomeOnline::PrepareDoor(Task<> tables) {
  co_await tables;
  const auto door = co_await UIManager::I()->Register<LobbyDoor>(UI::Canvas::Home, "UI/Home/UILobbyDoor", this);
  co_await door->Prepare();
  co_return door;
}

void StateHomeOnline::TakeLinks(Ref<LobbyDoor> door) {
  const auto show = [](Ref<LobbyDoor> door, ParsedData link) -> Task<bool> {
    door->ShowInvitation(link);
    co_return true;
  };
  UrlSchemeReceiver::I()->ProcessParsedData(std::bind_front(show, door));
  UrlSchemeReceiver::I()->AddOnParsedData(this, std::bind_front(show, door));
}

Task<> StateHomeOnline::SendKeepAlive() {
  for (;;) {
    co_await Delay(UserManager::HealthCheckSeconds);
    UserManager::I()->SendHealthCheck();
  }
}

std::optional<int32_t> StateHomeOnline::ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const {
  return isDeliveryMode ? gang.homebgmid2() : gang.homebgmid1();
}

void StateHomeOnline::GoBoot() {
  OnlineState::GoBoot();
  LoadEmptyScene();
  ResourceManager::I()->ReleaseCachedAssets();
}

}  // namespace Qel
