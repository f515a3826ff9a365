/*
 * Runs the tutorial battle from its setup to the result and, after a first run, the opening movie.
 * Start gives the player the fixed gang, prepares the stage and starts Play, which hands the
 * lessons to the TutorialManager and waits for battleTutorialFinish. The manager reaches back into
 * the rule through the callbacks given to BeginBattle. The progress BattleResult is what Exit
 * later looks for before it plays the movie.
 */
#include "battle/rules/StateBattleTutorial.h"

#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/hud/deck/UIBattleDeckCardItem.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/result/BattleResult.h"
#include "battle/session/StateBattle.h"
#include "battle/tutorial/BattleTutorialSequence.h"
#include "core/helpers/Vectors.h"
#include "engine/base/Log.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/platform/UIOPMovie.h"
#include "proto/tables/ParamAll.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

const RuleKind<StateBattleTutorial> tutorialKind(Battle::Rule::Tutorial);

constexpr float MusicFadeOutSeconds = 0.25f;
constexpr float MusicFadeInSeconds = 1;
constexpr float UncoverMovieSeconds = 0.1f;

// Keeps only the id and the name of the user. The four cards come from one row of the parameter
// table and are all at level 1 without limit breaks, so each player fights with the same deck.
Battle::UserData WithTutorialGang(const Battle::UserData& user) {
  const auto& deck = ParamAllCatalog::I()->GetByKey("TUTORIAL_BATTLE_BULLET");
  return {
      .userId = user.userId,
      .name = user.name,
      .characterCustomData = Game::Character{},
      .cardIds = {int32_t(deck.param01()), int32_t(deck.param02()), int32_t(deck.param03()), int32_t(deck.param04())},
      .cardLevels = {1, 1, 1, 1},
      .cardLimitBreakCounts = {0, 0, 0, 0}};
}

}  // namespace

Battle::Regulation StateBattleTutorial::Regulation() {
  return {.rule = Battle::Rule::Tutorial,
          .stageId = 40401,
          .bgmId = 100101,
          .bgmId2 = 200101,
          .averageRankId = 1,
          .targetRanking = 1};
}

Task<> StateBattleTutorial::Start() {
  progress.ValueChanged.Add(this, [this](TutorialProgress) { progressChanged(); });
  // Replaced before Prepare, while there is no player yet.
  battle->battleUserData = WithTutorialGang(battle->battleUserData);
  co_await Prepare();
  battle->battleClient->localPlayer->available = AllowOnly({TutorialAction::Sprint});
  battle->cockpit->uiBattleDeck->onUseCard.Add(this, [this](int32_t slot) {
    // Only the first use counts: slot 2 and then slot 0 leaves 2.
    if (usedBulletSlotIndex < 0) usedBulletSlotIndex = slot;
  });
  co_await TutorialManager::I()->Setup(TutorialTrigger::Battle);
  progress.SetValue(TutorialProgress::WaitPlayerCreate);
  while (!IsPlayerThere()) co_await NextFrame();
  isReady = true;
  Play().EndWith(this).Ignore();
}

Task<> StateBattleTutorial::Play() {
  const Ref<TutorialManager> tutorial = TutorialManager::I();
  progress.SetValue(TutorialProgress::InitPhase);
  UIManager::I()->uiTransitionFade->End();
  ShowPlayers();
  progress.SetValue(TutorialProgress::Playing);
  SoundManager::I()->ChangeBgm("Sound/BGM/Home/bgm_home_jnk_01", MusicFadeOutSeconds, MusicFadeInSeconds);
  // The finish callback only raises a flag, so the battle is ended by the loop below and not from
  // within the manager's call.
  tutorial->BeginBattle({.finish = [this] { battleTutorialFinish = true; },
                         .findUsedCard = [this] { return FindBattleBulletButtonObject(); },
                         .rotatePlayer = std::bind_front(&StateBattleTutorial::RotatePlayer, this)});
  tutorial->EnableSkipBattleTutorial();
  tutorial->PlayTutorial(TutorialTrigger::Battle).Ignore();

  while (!battleTutorialFinish) co_await NextFrame();
  tutorial->DisableSkipBattleTutorial();
  for (const Ref<BattleTutorialSequence>& stage : FindObjectsOfType<BattleTutorialSequence>()) {
    if (!stage->OutlastsFight()) Destroy(stage->object);
  }
  progress.SetValue(TutorialProgress::BattleResult);
  using enum BattleResult::Occasion;
  battle->battleResult->StartOverallResult(tutorial->IsReplay() ? TutorialReplay : Tutorial);
}

Ref<SceneObject> StateBattleTutorial::FindBattleBulletButtonObject() const {
  const Ref<UIBattleDeck> deck = battle->cockpit->uiBattleDeck;
  if (!deck) return nullptr;
  const auto items = deck->object->GetAllInChildren<UIBattleDeckCardItem>();
  // Before a card is used the index is -1, which as a size_t is larger than the size of the list,
  // so the result is null then too.
  return size_t(usedBulletSlotIndex) < items.size() ? items[usedBulletSlotIndex]->object : nullptr;
}

void StateBattleTutorial::RotatePlayer(Ref<SceneObject> target, float cameraYaw) const {
  LocalPlayer& player = *battle->battleClient->localPlayer;
  // With a target, the camera's yaw counts from the direction to it: a target at yaw 90 and a
  // cameraYaw of 10 turn the player to 90 and the camera to 100. Without one the player stays as
  // it is and cameraYaw is used as given.
  if (target) {
    const float yaw = YawOf(target->Position() - player.GetOwnerPosition());
    player.SetStartRotation(FromEuler({0, yaw, 0}));
    cameraYaw += yaw;
  }
  battle->cockpit->Warp(battle->lookPoint->Position(), FromEuler({0, cameraYaw, 0}));
}

Task<> StateBattleTutorial::Exit() {
  const Ref<TutorialManager> tutorial = TutorialManager::I();
  tutorial->Stop();
  // A battle that is left before its result gets no movie, and neither does a replay.
  if (progress.Value() == TutorialProgress::BattleResult && !tutorial->IsReplay()) {
    // A failure is caught here, since the rest of Exit must run in spite of it.
    const Outcome<void> outcome = co_await Try(PlayOpeningMovie());
    if (!outcome) Log::Warning("the opening movie is left out: {}", Log::Describe(outcome.failure));
    UIManager::I()->Remove(this);
  }
  co_await PracticeRule::Exit();
}

Task<> StateBattleTutorial::PlayOpeningMovie() {
  const auto movie = co_await UIManager::I()->AddAsync<UIOPMovie>(UI::Canvas::System, UIOPMovie::Path, this);
  movie->object->SetSiblingIndex(0);  // below the cover and the loading screen: it is black until the film is loaded
  SoundManager::I()->StopBgm(SoundManager::BgmSlot::Main1, MusicFadeOutSeconds);
  SoundManager::I()->StopAllSes();
  const bool isPrepared = co_await movie->Setup();
  if (!isPrepared) co_return;
  UIManager::I()->uiTransitionFade->End(UncoverMovieSeconds);
  co_await movie->Play();
  // Covered again before Exit takes the movie away, so that the stage doesn't show in between.
  co_await UIManager::I()->uiTransitionFade->BeginAsync({});
}

void StateBattleTutorial::OnDestroy() {
  // The manager may be gone already at this point. The replay mark is cleared here and not in
  // Exit, which still reads it.
  if (const Ref<TutorialManager> tutorial = TutorialManager::I()) {
    tutorial->Stop();
    tutorial->SetReplay(false);
  }
}

}  // namespace Qel
