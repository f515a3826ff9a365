#pragma once

#include <string>
#include <vector>

#include "engine/object/Ref.h"
#include "engine/task/Task.h"
#include "tutorial/TutorialContent.h"

namespace Qel {

class UITutorial;

// A row of the table of the conditions that end a step.
struct CheckMethodInfo {
  // Completes when the condition is met.
  using CheckToGoToNextStepDelegate = Task<> (*)(TutorialStep step, Ref<UITutorial> overlay);

  StepCondition id;
  std::string name;  // for authoring tools
  CheckToGoToNextStepDelegate checkDelegate;
};

// A row of the table of the tests that leave a lesson out.
struct SkipMethodInfo {
  // Returns true if the lesson is to be skipped.
  using CheckToSkipTutorialDelegate = Task<bool> (*)(TutorialContent content);

  int32_t id;
  std::string name;
  CheckToSkipTutorialDelegate skipDelegate;
};

// The two tables. A row that needs a screen of a higher floor is added from there, when the program starts.
std::vector<CheckMethodInfo>& CheckMethodList();
std::vector<SkipMethodInfo>& SkipMethodList();

// Ends when the step's condition is met. A condition that fails, or whose object is gone, counts as met, so that a
// lesson never waits for what can no longer happen. Fails if the table has no such condition.
Task<> WaitForClearStep(TutorialStep step, Ref<UITutorial> overlay);
// Fails if the table has no such test.
Task<bool> CheckSkipTutorial(TutorialContent content);

}  // namespace Qel
