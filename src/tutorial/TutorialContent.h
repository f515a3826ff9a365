#pragma once

#include <string>
#include <vector>

#include "engine/base/EnumName.h"
#include "engine/base/Math.h"
#include "engine/object/Asset.h"
#include "online/masterdata/texts/TextType.h"

// The lessons, as they are stored in Tutorial/TutorialContentList.asset. See docs/tutorial.md.
namespace Qel {

class FieldVisitor;

// The moments at which lessons may start.
enum class TutorialTrigger {
  Test,
  Battle,
  Home,
  BattleMenu,
  GangMenu,
  GangHunterType,
  GangGachaParts,
  PhoneMenuCommunity,
  PhoneMenuTeamInvite,
  PhoneMenuWantedPoster,
  RankUp,
  GangAction,
  GangSkill,
  TeamBattle,
  TeamBattleBus,
  BulletLock,  // from here to Result: the watchers of the tutorial battle
  Cooldown,
  Lv,
  Pocket,
  Stage03End,
  Result,
  BulletBomb,
};

// What a step does when it begins.
enum class LectureType {
  Message,
  PlayVideo,
  None,  // closes the window
  FadeIn,
  FadeOut,
  MessageAndImage,
  MessageAndGauge,
  InterceptBulletGacha,  // the card that the next draw gives is kept, so that later lessons can point at it
  InterceptGangGacha,
  BattleCameraTarget,
  ResetBattleCamera,
  PlayerRotate,
};

enum class WindowStyle { Top, Middle, Bottom };

// How a step's `target` names an object.
enum class TargetSearch {
  Find,    // by its name, or "Parent/Name"
  Search,  // by a query of SceneObjectSearch
  // The next five find a button on or below the object that is named so.
  TutorialVault,             // that of the vault `targetParam`
  TutorialBulletGacha,       // that of the gacha `targetParam`
  TutorialBullet,            // that of the drawn card
  TutorialGangGacha,         // that of the gacha `targetParam`
  TutorialGang,              // that of the drawn gang
  TutorialBattleUsedBullet,  // the card that the player has used first
  Continue = 1001,           // the target of the step before
};

template <>
inline constexpr int EnumLimit<TargetSearch> = static_cast<int>(TargetSearch::Continue) + 1;

// What ends a step. Those that need a name or a path take the step's `objectName`.
enum class StepCondition {
  None,
  ExistObject,
  DisableObject = 3,
  OpenedUI,
  ClosedUI,
  TapScreen,
  VideoEnd,
  CreatedTemplate,  // makes the template's object, and waits until that is gone
  Fading,
  TargetClick,
  TargetVaultTime0,  // runs the clock on the vault down
  ScrollToBullet,    // in the list of that name, to the drawn card
  TargetBulletIconClick,
  DragIntoBulletIcon,  // into the magazine's slot of that name
  BulletLevelUp,       // by one level, in the window of that name
  CreateTemplate,      // makes it, and leaves it to itself
  DrawEnd,             // the player has seen what the press of a draw button has brought
};

// One step of a lesson: a lecture, and the condition that ends it.
struct TutorialStep {
  void Fields(FieldVisitor& f);

  LectureType lectureType = LectureType::Message;
  WindowStyle windowStyle = WindowStyle::Top;
  std::string message;      // a text's key; without one the window closes
  std::string gaugeFormat;  // a text's key
  int32_t faceId = 0;
  std::string fileName;  // the address of a video or a picture
  Color fadeColor{0, 0, 0, 1};

  std::string target;
  int32_t targetParam = 0;
  TargetSearch findTargetMethod = TargetSearch::Find;
  Vec3 cameraOffset;  // for PlayerRotate, its y is added to the camera's yaw
  Vec3 cameraLookOffset;
  bool isRelativeCameraOffset = false;  // to the camera that is shown
  bool isRelativeCameraLookOffset = false;

  bool showBg = true;
  bool showArrow = false;
  bool exclusiveInput = false;  // only the target takes touches
  bool focusTarget = false;
  bool showTapIcon = false;

  StepCondition checkMoveToNextStepMethodId = StepCondition::None;
  std::string objectName;
  float waitingTimeToNextStep = 0;  // with touches blocked; negative for no pause
  bool clearTutorial = false;       // the lesson is saved as soon as this step has ended
};

// One lesson.
struct TutorialContent {
  void Fields(FieldVisitor& f);

  std::string name;
  int32_t tutorialId = 0;  // with 0 it is never saved on the server, and plays once in each run
  TextType textType = TextType::TextTutorial;
  TutorialTrigger trigger = TutorialTrigger::Test;
  int32_t condition = 0;                  // the id that must be cleared first
  int32_t checkSkipTutorialMethodId = 0;  // a row of the skip tests; with 0 it is never skipped
  int32_t checkSkipTutorialParam = 0;
  std::vector<TutorialStep> steps;
};

// All lessons. Among those that may play, the first one does.
struct TutorialContentAsset : Asset {
  void Fields(FieldVisitor& f);

  std::vector<TutorialContent> contents;
};

}  // namespace Qel
