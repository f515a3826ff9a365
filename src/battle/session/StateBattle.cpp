/*
 * Runs one battle from loading to departure. OnStart launches Supervise, which awaits Start and
 * turns its failure into a message and an exit, while FrameStep drives whichever roles exist. Both
 * kinds of exit meet in Leave, which winds down, cleans up, switches the state and passes the
 * result on. The flag isExit joins these paths: the first Leave sets it, and later exits and the
 * start check it.
 */
#include "battle/session/StateBattle.h"

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "assets/Resources.h"
#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/result/BattleResult.h"
#include "battle/server/BattleHost.h"
#include "battle/server/BattleServer.h"
#include "battle/stage/Stage.h"
#include "battle/stage/StageSettings.h"
#include "core/StaticReferenceUtility.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Search.h"
#include "engine/task/Combine.h"
#include "online/masterdata/MasterConfig.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "proto/tables/StageData.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

namespace {

// The start may have failed before the battle's texts were loaded.
std::string StartFailureMessage() {
  const std::string& text = TextOf(TextUIBattle::JOIN_FAILED_FULL);
  return text.empty() ? SystemTextMaster::Translated("バトルに参加できません\nホーム画面に戻ります") : text;
}

void LoadEmptyScene() { Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Scenes/Empty.scene")); }

}  // namespace

// Defined here because the header only forward-declares the types that the Own members hold, and
// destroying them needs the complete types.
StateBattle::StateBattle() = default;
StateBattle::~StateBattle() = default;

Ref<StateBattle> StateBattle::Running() { return GameManager::I()->currentGameState.As<StateBattle>(); }

void StateBattle::OnCreate() {
  startTime = Time::Real();
  HomeRequest::I()->DoReboot.Add(this, &StateBattle::ExitForMaintenance);
}

// Subtracts in double and narrows only the difference, so a process that has run for long loses no
// precision.
float StateBattle::Time() const { return float(Time::Real() - startTime); }

bool StateBattle::HasVictorySquare() const {
  return !GameManager::IsServer() && regulation.rule == Battle::Rule::TeamSurvival;
}

Ref<PlayerShared> StateBattle::GetPlayer(int32_t objectId) const {
  // The server's answer is final: if it knows no such player, the client is not asked.
  if (battleServer) return battleServer->GetPlayer(objectId);
  return battleClient ? battleClient->GetPlayer(objectId) : nullptr;
}

void StateBattle::SetAllPlayersVisible(bool visible) {
  const auto show = [visible](const auto& players) {
    for (const auto& player : players) {
      if (!player->IsEnemy()) player->SetVisible(visible);
    }
  };
  // An offline battle has players in both roles, so both lists are gone through. The local player
  // is wrapped in an array of one to pass the same test.
  if (battleServer) show(battleServer->players);
  if (battleClient) show(battleClient->players);
  if (battleClient && battleClient->localPlayer) show(std::array{battleClient->localPlayer});
}

// --- The start ---

void StateBattle::OnStart() {
  // An exit may come before the start, and then nothing is started. The task is kept so that
  // WindDown can cancel it.
  if (!isExit) starting = Supervise().EndWith(this);
}

Task<> StateBattle::Supervise() {
  const Outcome<void> outcome = co_await Try(Start());
  // Once an exit has begun, Leave is already in charge, and a failure of the start needs no
  // dialog.
  if (outcome || isExit) co_return;
  Log::Warning("the battle could not start: {}", Log::Describe(outcome.failure));
  // The dialog is wrapped in Try so that its own failure cannot keep Exit from being reached.
  if (!GameManager::IsServer())
    co_await Try(DialogHelper::ShowInformationDialog(StartFailureMessage(), UI::Canvas::System));
  Exit();
}

Task<> StateBattle::Start() {
  const bool isServer = GameManager::IsServer();
  if (isServer && !regulation.isOnline) throw std::invalid_argument("Invalid regulation");
  Input::I()->multiTouchEnabled = true;
  StaticReferenceUtility::ClearAll();
  // Must finish first: LoadStage looks its stage up in the master data that this loads.
  co_await LoadSettings();

  battleResult = MakeOwn<BattleResult>(*this);
  if (isServer || !regulation.isOnline) battleServer = MakeOwn<BattleServer>(*this);
  if (!isServer) battleClient = MakeOwn<BattleClient>(*this);
  // The three run side by side, with an empty Task in the place of an absent role. The links are
  // joined or opened only after all have finished.
  co_await All(battleServer ? battleServer->Start() : Task<>(), battleClient ? battleClient->Start() : Task<>(),
               LoadStage());
  if (battleServer && battleClient) battleServer->Link().Attach(battleClient->Link());
  if (isServer) battleServer->Link().Listen(uint16_t(GameManager::I()->serverPort), "0.0.0.0");
  if (battleClient) co_await SetupView();

  // A rule without a registered kind, such as Domination, throws here and fails the start. The
  // battle pointer is set before Start because the rule's GameTime goes through it.
  rule = RuleKindEntry::Add(*object, regulation.rule);
  rule->battle = this;
  if (cockpit) cockpit->FollowRuleProgress();
  co_await rule->Start();
  Log::Info("the battle is ready");
  if (isServer) {
    // Announced only after the rule has started. The report is not awaited, so a slow answer does
    // not hold up the battle.
    GameManager::I()->hasOpened = true;
    host->ReportOpen().Ignore();
  }
  if (!battleClient) co_return;
  UIManager::I()->CloseMiniGame();
  // Comes last, so that the cockpit and the rule exist before the server's messages arrive.
  // Offline, the links were attached above.
  if (regulation.isOnline) battleClient->Connect();
}

Task<> StateBattle::LoadSettings() {
  const bool isTutorial = regulation.rule == Battle::Rule::Tutorial;
  if (const Ref<MasterConfig> config = MasterConfig::I()) config->InitServerSetting();
  const Ref<SoundManager> sound = SoundManager::I();
  // Held in a variable because its result is read once All is done; the other tasks are awaited
  // for completion only.
  const Task<AssetRef<Template>> volume = Resources::Require<Template>("Attack/AttackServer");
  co_await All(
      GameManager::I()->LoadSettingsFromAssetBundle(), volume, ResourceManager::I()->LoadCommonAssetsForBattle(),
      sound ? sound->LoadSettings() : Task<>(),
      MasterDataHelper::I()->Load(isTutorial ? LoadSets::TutorialBattle() : LoadSets::Battle(), {.throws = true}));
  attackServerPrefab = volume.Result();
}

Task<> StateBattle::LoadStage() {
  stageData = StageDataCatalog::I()->FindById(regulation.stageId);
  if (!stageData) throw std::out_of_range(fmt::format("there is no stage {}", regulation.stageId));

  // A battle server loads only the colliders. A stage that is not streamed has them in its visible scenes.
  const bool isStreamed = GameManager::I()->systemSettings.enableSceneOptimization;
  std::vector<std::string> names;
  if (GameManager::IsServer()) {
    names = {stageData->collision()};
  } else if (isStreamed) {
    names = {stageData->scenename() + "_proxy", stageData->collision()};
  } else {
    names = {stageData->scenename(), stageData->static_()};
  }
  names.push_back(stageData->placement());
  // The table may leave names empty. With a scene "town" that is streamed, collision "town_col"
  // and no placement, "town_proxy" and "town_col" remain.
  std::erase(names, "");

  for (const std::string& name : names) {
    // The first scene replaces what was open, and the others are added to it. Comparing addresses
    // rather than text keeps a repeated name from counting as the first.
    const SceneMode mode = &name == &names.front() ? SceneMode::Single : SceneMode::Additive;
    const Ref<Scene> scene = co_await StageAssets::LoadSceneAsync(
        name, mode, [this](std::shared_ptr<const AssetProgress> progress) { assetProgress = std::move(progress); });
    // Otherwise UpdateAssetProgress would go on showing the bytes of a scene that has finished
    // loading.
    assetProgress.reset();
    for (const Ref<SceneObject>& root : scene->Roots()) {
      if (root->name == "Main Camera" || root->name == "EditRoot") DestroyNow(root);
    }
  }
  if (const Ref<Stage> stage = FindObjectOfType<Stage>()) stageSettings = stage->stageSettings;
}

// --- The frame ---

void StateBattle::FrameStep() {
  // Frames also pass while Start is loading, so each role and the cockpit is checked before use.
  elapsedTime += Time::Delta();
  UpdateAssetProgress();
  if (battleServer) battleServer->Update();
  if (!battleClient) return;
  battleClient->Update();
  battleClient->UpdateTopPlayer();
  if (!cockpit) return;
  cockpit->UpdateUITopPlayer();
  if (cockpit->targetPlayer) SoundManager::I()->targetPosition = cockpit->targetPlayer->GetOwnerPosition();
}

void StateBattle::UpdateAssetProgress() const {
  UILoading* loading = assetProgress ? Reach(UIManager::I(), &UIManager::uiLoading) : nullptr;
  // A total of 0 leaves the loading screen as it is.
  if (loading && loading->IsLoading() && assetProgress->TotalBytes() > 0) {
    loading->SetBytes(assetProgress->DownloadedBytes(), assetProgress->TotalBytes());
  }
}

// --- The end ---

void StateBattle::Exit(ResultResponse response) {
  Leave(GameManager::IsServer() ? Destination::Boot : Destination::Home, std::move(response)).Ignore();
}

void StateBattle::ExitForMaintenance() { Leave(Destination::Boot, nullptr).Ignore(); }

Task<> StateBattle::Leave(Destination destination, ResultResponse response) {
  // Tests and sets in one step before the first await, so a second exit during the fade returns at
  // once.
  if (std::exchange(isExit, true)) co_return;
  const Outcome<void> outcome = co_await Try(WindDown(destination));
  // A failed wind-down does not stop the departure: the cleanup still runs, and the destination
  // becomes the boot.
  if (!outcome) Log::Warning("the battle has ended badly: {}", Log::Describe(outcome.failure));
  CleanUp();
  SwitchTo(outcome ? destination : Destination::Boot);
  // The current state is already the next one here. This object's regulation is still read, so it
  // has to outlive SwitchTo.
  if (const auto next = GameManager::I()->currentGameState.As<IAfterBattle>()) {
    next->OnAfterBattle(regulation.rule, std::move(response));
  }
  Log::Info("the battle is over");
}

Task<> StateBattle::WindDown(Destination destination) {
  // A start that is still under way would go on making objects, and would lift the fade when it is done.
  starting.Cancel();
  if (!GameManager::IsServer()) {
    const bool isFirstTutorial = regulation.rule == Battle::Rule::Tutorial && !TutorialManager::I()->IsReplay();
    // Awaited before CleanUp, so that the screen is covered when the view and the stage are taken
    // down.
    co_await UIManager::I()->uiTransitionFade->BeginAsync({});
    if (destination == Destination::Home && !isFirstTutorial) UIManager::I()->OpenTips();
  }
  // Empty if the start ended before the rule was added.
  if (rule) co_await rule->Exit();
}

void StateBattle::CleanUp() {
  TearDownView();
  // This destroys the battle's objects with the stage's scene, while the rule and both roles still exist.
  LoadEmptyScene();
  DestroyNow(rule);
  battleResult.Reset();
  battleServer.Reset();
  battleClient.Reset();
  // The caches go last, after the objects that use their assets.
  ResourceManager::I()->ClearCharacterCombinedCache();
  ResourceManager::I()->ReleaseCachedAssets();
}

// After a regular exit CleanUp has already emptied these; this covers a state that is destroyed
// without Leave.
void StateBattle::OnDestroy() {
  Destroy(rule);
  battleResult.Reset();
  battleServer.Reset();
  battleClient.Reset();
}

}  // namespace Qel
