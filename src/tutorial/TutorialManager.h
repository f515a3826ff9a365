#pragma once

#include <functional>
#include <set>

#include "core/Singleton.h"
#include "engine/object/Event.h"
#include "engine/task/Task.h"
#include "tutorial/TutorialContent.h"

namespace Qel {

class UITutorial;

// Plays the lessons of a trigger step by step on the overlay, and keeps which lessons the player has cleared. One play
// runs at a time. The first scene brings it; without it there is no tutorial. See docs/tutorial.md.
class TutorialManager final : public Singleton<TutorialManager> {
 public:
  // Callbacks that the tutorial's battle supplies, because this floor can't include the battle.
  struct BattleHooks {
    std::function<void()> finish;
    std::function<Ref<SceneObject>()> findUsedCard;
    std::function<void(Ref<SceneObject> target, float cameraYaw)> rotatePlayer;
  };

  // --- Progress (TutorialProgress.cpp) ---

  // Asks the home server, and forgets all that was known before. Returns whether the server has answered.
  Task<bool> LoadTutorialProgress();
  // The ids count as cleared at once. Those that the server doesn't confirm are sent again with the next ones.
  Task<> SaveTutorialProgress(std::vector<int32_t> tutorialIds);
  // Sends nothing by itself.
  void AddCachedClearedTutorialId(int32_t id) { Progress().ids.insert(id); }
  bool IsClearedTutorial(int32_t id) const { return Progress().ids.contains(id); }
  bool ConditionCheck(const TutorialContent& content, TutorialTrigger trigger) const;
  // While it is forced, nothing counts as cleared at first, and nothing is saved.
  void SetForcePlay(bool force) { forced = force ? std::optional(Cleared{}) : std::nullopt; }
  // For a battle tutorial from the settings, which is forced, and has neither film nor reward.
  void SetReplay(bool replay);
  bool IsReplay() const { return isReplay; }

  // --- Playing ---

  // Loads the overlay and the lessons. Playing does this too if necessary, which delays its start.
  Task<> Setup(TutorialTrigger trigger);
  // Plays every lesson of the trigger that is due. Does nothing while another play runs.
  Task<> PlayTutorial(TutorialTrigger trigger);
  // For a screen that brings a lesson. Does nothing without a tutorial either.
  static void PlayUnlessCleared(int32_t tutorialId, TutorialTrigger trigger);
  bool IsInTutorial() const { return !play.IsDone(); }
  // What a draw has given, for the lesson that waits for it. They do nothing without one.
  static void OnPlayBulletGacha(int32_t bulletId);
  static void OnPlayGangGacha(int32_t gangId);

  void BeginBattle(BattleHooks hooks) { battle = std::move(hooks); }
  // The button ends the lessons and the battle. Call it after Setup.
  void EnableSkipBattleTutorial();
  void DisableSkipBattleTutorial();
  // Ends a running play, and removes the overlay: for a state that takes its screens with it.
  void Stop();
  // Hides the overlay while the picture shows only a figure's face.
  void SetVisible(bool visible) const;
  // Whether the picture is that of a lesson's camera, as when it shows something far away.
  static bool IsCameraLive();

 private:
  struct Cleared {
    std::set<int32_t> ids;
    std::set<std::string> names;  // of lessons without an id
  };

  void OnCreate() override;
  void FrameStep() override;
  const Cleared& Progress() const { return forced ? *forced : cleared; }
  Cleared& Progress() { return forced ? *forced : cleared; }
  Task<> SaveCleared(int32_t id, std::string name);

  Task<> PlayAndCleanUp(TutorialTrigger trigger);
  void HoldInput(bool isHeld);
  Task<> PlayContents(TutorialTrigger trigger);
  Task<> PlayContent(TutorialContent content);
  Task<> PlayStep(TutorialStep step, TextType textType);
  Task<> OnClickSkipBattleTutorial();
  Task<> CloseOverlay();
  void RemoveOverlay();

  // TutorialLectures.cpp
  Task<> SetupAndProcessLectureUI(TutorialStep step, TextType textType, Ref<SceneObject> target);
  Task<Ref<SceneObject>> FindTarget(TutorialStep step);
  void AimCamera(const TutorialStep& step, Ref<SceneObject> target);
  void ResetCamera();

  Cleared cleared;
  std::optional<Cleared> forced;  // in place of `cleared`
  bool isReplay = false;
  std::set<int32_t> savedTutorialIdList;  // as the server last reported them

  Ref<UITutorial> uiTutorial;
  AssetRef<TutorialContentAsset> asset;
  Task<> play;
  Task<> lessons;  // the part of `play` that can be cancelled
  float secondsWaited = 0;
  bool keepsBulletDraw = false;
  bool keepsGangDraw = false;
  BattleHooks battle;
  Ref<SceneObject> cameraAnchor;
};

}  // namespace Qel
