#pragma once

#include "engine/object/Ref.h"
#include "engine/task/Task.h"
#include "tutorial/TutorialContent.h"

namespace Qel {

class UITutorial;

// Ends when the step's condition is met. A condition that fails, or whose object is gone, counts as met, so that a
// lesson never waits for what can no longer happen.
Task<> WaitForClearStep(TutorialStep step, Ref<UITutorial> overlay);

}  // namespace Qel
