/*
 * Lists the stored fields of the lessons for a visitor, pairing each key with a member. The asset
 * holds lessons and a lesson holds steps, so the three functions together cover the whole tree.
 * The key strings are the stored format: after a key is changed, values stored under the old one
 * are no longer found.
 */
#include "tutorial/TutorialContent.h"

#include "engine/assets/Settings.h"

namespace Qel {

namespace {
const RegisteredSettings<TutorialContentAsset> registered;
}

void TutorialStep::Fields(FieldVisitor& f) {
  f("lectureType", lectureType);
  f("windowStyle", windowStyle);
  f("message", message);
  f("gaugeFormat", gaugeFormat);
  f("faceId", faceId);
  f("fileName", fileName);
  f("fadeColor", fadeColor);
  f("target", target);
  f("targetParam", targetParam);
  f("findTargetMethod", findTargetMethod);
  f("cameraOffset", cameraOffset);
  f("cameraLookOffset", cameraLookOffset);
  f("isRelativeCameraOffset", isRelativeCameraOffset);
  f("isRelativeCameraLookOffset", isRelativeCameraLookOffset);
  f("showBg", showBg);
  f("showArrow", showArrow);
  f("exclusiveInput", exclusiveInput);
  f("focusTarget", focusTarget);
  f("showTapIcon", showTapIcon);
  // A lesson has a key "condition" too, but there it holds the id of an earlier lesson, and here a
  // StepCondition.
  f("condition", checkMoveToNextStepMethodId);
  f("objectName", objectName);
  f("waitingTimeToNextStep", waitingTimeToNextStep);
  f("clearTutorial", clearTutorial);
}

void TutorialContent::Fields(FieldVisitor& f) {
  f("name", name);
  f("tutorialId", tutorialId);
  f("textType", textType);
  f("trigger", trigger);
  f("condition", condition);
  f("checkSkipTutorialMethodId", checkSkipTutorialMethodId);
  f("checkSkipTutorialParam", checkSkipTutorialParam);
  f("steps", steps);
}

void TutorialContentAsset::Fields(FieldVisitor& f) { f("contents", contents); }

}  // namespace Qel
