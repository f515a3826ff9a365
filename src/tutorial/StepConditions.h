#pragma once

#include <algorithm>
#include <stdexcept>
#include <string>
#include <vector>

#include <fmt/format.h>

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

// A row of the table of the searches that know a screen.
struct TargetMethodInfo {
  // Returns the button of that vault, gacha, card or gang, on or below `root`.
  using FindTargetDelegate = Ref<SceneObject> (*)(const SceneObject& root, int32_t wantedId);

  TargetSearch id;
  FindTargetDelegate findDelegate;
};

// The three tables. A row that needs a screen of a higher floor is added from there, when the program starts.
std::vector<CheckMethodInfo>& CheckMethodList();
std::vector<SkipMethodInfo>& SkipMethodList();
std::vector<TargetMethodInfo>& TargetMethodList();

// The row of that id. Throws if there is none.
template <class Row, class Id>
Row MethodOf(const std::vector<Row>& table, Id id) {
  const auto row = std::ranges::find(table, id, &Row::id);
  if (row == table.end()) throw std::runtime_error(fmt::format("Method does not found.: {}", int32_t(id)));
  return *row;
}

// Ends when the step's condition is met. One that fails, or that waited for an object's end, counts as met. If the
// player can't do any more what the lesson asks for, this throws Cancelled: the lesson ends, and comes again. Fails if
// the table has no such condition.
Task<> WaitForClearStep(TutorialStep step, Ref<UITutorial> overlay);
// Fails if the table has no such test.
Task<bool> CheckSkipTutorial(TutorialContent content);

}  // namespace Qel
