#pragma once

#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/input/InputEvent.h"
#include "engine/task/Task.h"

namespace Qel {

// Thrown if a script is invalid, or one of its waits has timed out. The message includes the line.
struct ScriptError : std::runtime_error {
  using runtime_error::runtime_error;
};

// A place on the screen, as a script names it.
struct ScriptPlace {
  std::string name;         // of an interface object, or its caption
  Vec2 fraction;            // without a name: of the screen's size, from its lower left corner
  bool isRelative = false;  // from where the finger is
};

// One line of a script.
struct ScriptStep {
  // clang-format off
  enum class Verb {
    Wait, At, Patience, Await, Gone, Tap, Press, Drag, Fling, Pinch, Down, Move, Up, Cancel, Wheel, Mouse,
    Key, Hold, Release, Type, Compose, Gyro, Picture, Log, Quit,
  };
  // clang-format on

  // The number at this place among the numbers, or `fallback` if the line leaves it out.
  float Number(size_t index, float fallback = 0) const { return index < numbers.size() ? numbers[index] : fallback; }

  Verb verb = Verb::Wait;
  int line = 0;
  std::vector<ScriptPlace> places;
  std::vector<float> numbers;
  std::string text;
  Key key = Key::None;
};

// Touches, keys and typed text that are played in place of a hand: `--script FILE`, or in a test
//   Await(InputScript::Play(R"(tap "Start"; type "Joe"; key Enter)"));
// docs/interface.md lists the steps.
namespace InputScript {

// Throws ScriptError.
std::vector<ScriptStep> Parse(std::string_view text);
// Ends when the last step has had its effect. Fails with ScriptError.
Task<> Play(std::string text);

// What a script needs of an object that it names.
enum class Need { Shown, Touchable };
// Returns the point of the screen where such an object is now. The interface toolkit sets it.
using Locator = std::optional<Vec2> (*)(std::string_view name, Need need);
void SetLocator(Locator locator);

}  // namespace InputScript
}  // namespace Qel
