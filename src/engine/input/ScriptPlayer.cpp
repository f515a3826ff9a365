/*
 * Plays script steps by feeding Input the events that a hand would cause. Perform turns a step
 * into a task, and its callers await each before the next, so that steps run in order and share
 * one clock, one patience and the fingers' last positions. Gestures are put together from Aim,
 * which finds the point, and Land, Glide and Lift, which press, move and release. The option
 * starts either PlayFile, which goes through InputScript::Play, or PlayInTurns, which reads
 * standard input.
 */
#include <iostream>
#include <map>

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/app/Screen.h"
#include "engine/base/Log.h"
#include "engine/display/Capture.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/gpu/Gpu.h"
#include "engine/input/Input.h"
#include "engine/input/InputScript.h"
#include "engine/storage/Files.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

using InputScript::Need;
using Verb = ScriptStep::Verb;

constexpr float DragSeconds = 0.4f;
constexpr float FlingSeconds = 0.12f;
constexpr float RestSeconds = 0.2f;  // the pause before a drag ends, so that nothing keeps scrolling
constexpr double SlideSeconds = 1;   // the longest that a finger waits for its target to stand still
constexpr float SlideShare = 0.01f;  // of the screen's height; more than a pressed button moves
constexpr int TapAttempts = 3;
// A frame that comes up to 2 ms early counts as on time, instead of costing one more frame.
constexpr double ClockSlack = 0.002;

// While this is null, no name counts as shown: `gone` succeeds at once and `await` runs out of
// patience.
InputScript::Locator locate = nullptr;

// Plays one script. The script's task owns it.
class ScriptPlayer : public Object {
 public:
  // This is no coroutine, so `step` does not live as long as the task that is returned. The
  // coroutines it calls therefore take their strings, places and steps by value; a reference would
  // dangle after the first wait.
  Task<> Perform(ScriptStep step) {
    line = step.line;
    const int finger = static_cast<int>(step.Number(0));
    switch (step.verb) {
      case Verb::Wait: return Until(Time::Real() + step.Number(0));
      // Counts from the creation of the player. A time that has already passed does not wait.
      case Verb::At: return Until(start + step.Number(0));
      case Verb::Await: return AwaitShown(step.text, true);
      case Verb::Gone: return AwaitShown(step.text, false);
      case Verb::Tap:
      // A tap has no number, so it is a press of zero seconds.
      case Verb::Press: return Press(step.places[0], step.Number(0));
      case Verb::Drag: return Stroke(step, step.Number(0, DragSeconds), RestSeconds);
      case Verb::Fling: return Stroke(step, step.Number(0, FlingSeconds), 0);
      case Verb::Pinch: return Pinch(step);
      case Verb::Down: return Land(finger, step.places[0], step.Number(1, 1));
      case Verb::Move: return Move(finger, step.places[0], step.Number(1));
      case Verb::Wheel: return TurnWheel(step.places[0], step.Number(0));
      case Verb::Mouse: return PushMouse({step.Number(0), step.Number(1)}, step.Number(2));
      case Verb::Key: return Strike({KeyEvent{step.key, true}, KeyEvent{step.key, false}});
      case Verb::Type: return Strike({TextEvent{step.text}});
      case Verb::Compose: return Strike({TextEvent{step.text, true}});
      case Verb::Picture: return TakePicture(step.text);
      case Verb::Patience: patience = step.Number(0); break;
      // The step names no place, so the finger goes up where it was last.
      case Verb::Up: Feed(finger, TouchPhase::Ended, fingers[finger]); break;
      case Verb::Cancel: Feed(finger, TouchPhase::Cancelled, fingers[finger]); break;
      case Verb::Hold:
      case Verb::Release: Input::I()->Feed(KeyEvent{step.key, step.verb == Verb::Hold}); break;
      case Verb::Gyro: Input::I()->Feed(GyroscopeEvent{{step.Number(0), step.Number(1), step.Number(2)}}); break;
      case Verb::Log: Log::Info("{}", step.text); break;
      case Verb::Quit: Application::I()->Quit(); break;
    }
    return {};
  }

  // Tasks resume before pointer events and updates, so input has only had its effect in the next frame.
  static Task<> Settle() {
    while (Input::I()->HasBacklog()) co_await NextFrame();
    co_await NextFrame();
  }

 private:
  static Task<> Until(double time) {
    while (Time::Real() + ClockSlack < time) co_await NextFrame();
  }

  void Feed(int finger, TouchPhase phase, Vec2 position, float pressure = 1) {
    // Relative places, glides and releases start from this position.
    fingers[finger] = position;
    Input::I()->Feed(FingerEvent{finger, phase, position, pressure});
  }

  void CheckPatience(double since, std::string_view name, std::string_view complaint) const {
    if (Time::Real() - since < patience) return;
    throw ScriptError(fmt::format("line {}: \"{}\" {} after {} seconds", line, name, complaint, patience));
  }

  Task<> AwaitShown(std::string name, bool shown) {
    const double since = Time::Real();
    while ((locate && locate(name, Need::Shown)) != shown) {
      CheckPatience(since, name, shown ? "is not there" : "is still there");
      co_await NextFrame();
    }
  }

  Task<Vec2> Aim(ScriptPlace place, Need need, int finger = 0) {
    if (place.name.empty()) {
      // With the finger at x = 300 on a screen 1000 wide, ~0.1,0 means x = 400.
      co_return place.fraction* Vec2(Screen::I()->Size()) + (place.isRelative ? fingers[finger] : Vec2());
    }
    const double since = Time::Real();
    std::optional<Vec2> last;
    // A touchable target must be at the same point in two successive frames, so even one at rest
    // costs a frame. One that keeps moving is accepted after SlideSeconds, counted from when it
    // was last missing. Need::Shown takes the first point found.
    for (double missedAt = since;;) {
      const std::optional<Vec2> point = locate ? locate(place.name, need) : std::nullopt;
      // Wait for a target that is still sliding in: it would move away from under the finger.
      if (point && (need == Need::Shown || point == last || Time::Real() - missedAt > SlideSeconds)) co_return *point;
      if (!point) {
        missedAt = Time::Real();
        CheckPatience(since, place.name,
                      locate && locate(place.name, Need::Shown) ? "can't be touched" : "is not there");
      }
      last = point;
      co_await NextFrame();
    }
  }

  Task<> Land(int finger, ScriptPlace place, float pressure = 1) {
    const Vec2 point = co_await Aim(place, Need::Touchable, finger);
    Feed(finger, TouchPhase::Began, point, pressure);
  }

  Task<> Move(int finger, ScriptPlace place, float seconds) {
    const Vec2 goal = co_await Aim(place, Need::Shown, finger);
    co_await Glide({{finger, goal}}, seconds);
  }

  Task<> Glide(std::map<int, Vec2> goals, float seconds) {
    // A copy, because Feed overwrites `fingers` with each move, while the interpolation needs the
    // fixed starting points.
    std::map<int, Vec2> origins = fingers;
    const double since = Time::Real();
    for (float progress = 0; progress < 1;) {
      if (seconds > 0) co_await NextFrame();
      // Progress follows the clock, so slow frames make fewer and longer moves. Zero seconds make
      // a single move to the goal without waiting for a frame.
      progress = seconds > 0 ? static_cast<float>((Time::Real() - since) / seconds) : 1;
      for (const auto& [finger, goal] : goals) Feed(finger, TouchPhase::Moved, Lerp(origins[finger], goal, progress));
    }
  }

  Task<> Lift(int fingerCount, float afterSeconds) {
    co_await Until(Time::Real() + afterSeconds);
    for (int finger = 0; finger < fingerCount; ++finger) Feed(finger, TouchPhase::Ended, fingers[finger]);
    // Lets the release take effect before the next step begins.
    co_await Settle();
  }

  Task<> Press(ScriptPlace place, float seconds) {
    for (int attempt = 1;; ++attempt) {
      co_await Land(0, place);
      co_await NextFrame();
      // Only a tap on a named target is checked and tried again. The third attempt is released
      // wherever the target is.
      if (seconds > 0 || place.name.empty() || attempt == TapAttempts) break;
      // A target may be still only because its tween has not begun. Nothing moves between here and the release.
      co_await EndOfFrame();
      if (!HasSlidAway(place.name, fingers[0])) break;
      // Cancelled and not Ended, so that this attempt does not count as a tap. The next one aims
      // anew.
      Feed(0, TouchPhase::Cancelled, fingers[0]);
      co_await Settle();
    }
    co_await Lift(1, seconds);
  }

  static bool HasSlidAway(std::string_view name, Vec2 finger) {
    // Called only after Aim has found the name, so `locate` is set. A target that has vanished
    // meanwhile does not count as moved.
    const std::optional<Vec2> point = locate(name, Need::Shown);
    // On a screen 1080 pixels high, the limit is 10.8 pixels.
    return point && glm::distance(*point, finger) > SlideShare * static_cast<float>(Screen::I()->Size().y);
  }

  Task<> Stroke(ScriptStep step, float seconds, float restSeconds) {
    co_await Land(0, step.places[0]);
    co_await Move(0, step.places[1], seconds);
    co_await Lift(1, restSeconds);
  }

  Task<> Pinch(ScriptStep step) {
    const Vec2 center = co_await Aim(step.places[0], Need::Touchable);
    const Vec2 halfScreen(Screen::I()->Size().x * 0.5f, 0);
    // The numbers are the distance between the fingers as a share of the screen's width: 0.4 on
    // 1000 pixels puts each 200 from the center.
    Feed(0, TouchPhase::Began, center - halfScreen * step.Number(0));
    Feed(1, TouchPhase::Began, center + halfScreen * step.Number(0));
    const Vec2 reach = halfScreen * step.Number(1);
    co_await Glide({{0, center - reach}, {1, center + reach}}, step.Number(2, DragSeconds));
    co_await Lift(2, RestSeconds);
  }

  Task<> TurnWheel(ScriptPlace place, float notches) {
    const Vec2 point = co_await Aim(place, Need::Shown);
    // The mouse goes there first, so that the wheel turns over the target.
    Input::I()->Feed(MouseEvent{point});
    Input::I()->Feed(WheelEvent{{0, notches}});
  }

  static Task<> PushMouse(Vec2 pixels, float seconds) {
    const double since = Time::Real();
    for (float done = 0; done < 1;) {
      if (seconds > 0) co_await NextFrame();
      const float progress = seconds > 0 ? Clamp01(static_cast<float>((Time::Real() - since) / seconds)) : 1;
      // Feeds only what was added since the last frame. For 100 pixels, a progress of 0.25, 0.75
      // and 1 gives 25, 50 and 25; the clamp keeps the sum at 100.
      const Vec2 delta = pixels * (progress - std::exchange(done, progress));
      Input::I()->Feed(MouseEvent{Input::I()->MousePosition().value_or(Vec2()), delta});
    }
  }

  static Task<> Strike(std::vector<InputEvent> events) {
    // A key's press and release are queued together. Input spreads them over two frames, and
    // Settle waits until both are through.
    for (const InputEvent& event : events) Input::I()->Feed(event);
    return Settle();
  }

  static Task<> TakePicture(std::string file) {
    Gpu::I()->RequestFrame();
    co_await EndOfFrame();
    co_await SaveScreenPicture(file);
    co_await NextFrame();
  }

  const double start = Time::Real();
  float patience = 30;
  int line = 0;
  std::map<int, Vec2> fingers;  // the last position of each finger
};

Option script("script", "FILE", "play the touches and keys of this file in place of a hand; - takes them in turns");

// Plays lines as they come on the standard input. Everything stands still until the next line, so with --stepped a
// player can look at a picture and think. A line that fails costs only itself.
Task<> PlayInTurns() {
  // One player serves all lines, so patience, finger positions and the clock of `at` carry over
  // from line to line.
  const Own<ScriptPlayer> player = MakeOwn<ScriptPlayer>();
  for (std::string line; std::getline(std::cin, line);) {
    try {
      // The line is parsed as a whole before its first step is played, so a mistake in it plays
      // nothing. If a wait times out, the steps before it have already had their effect.
      for (const ScriptStep& step : InputScript::Parse(line)) co_await player->Perform(step);
    } catch (const ScriptError&) {
      Log::Failure("This line failed");
    }
    Log::Info("Your turn");
  }
  Application::I()->Quit();
}

Task<> PlayFile(std::string path) {
  try {
    const std::optional<Bytes> content = ReadFile(path);
    // Caught below, so a missing file ends the program like a failed script does.
    if (!content) throw ScriptError("there is no such file");
    // After the last step the program runs on, unless the script has a `quit` step.
    co_await InputScript::Play(std::string(AsText(*content)));
  } catch (const std::exception&) {
    Log::Failure(path);
    Application::I()->Quit(1);
  }
}

const FramePass starting(FrameStage::Startup, "Input script", [] {
  if (script) (script.Text() == "-" ? PlayInTurns() : PlayFile(script.Text())).Ignore();
});

}  // namespace

Task<> InputScript::Play(std::string text) {
  // Parsed before the first wait, so an invalid script feeds no input at all.
  const std::vector<ScriptStep> steps = Parse(text);
  co_await NextFrame();  // by then, newly created objects are laid out
  const Own<ScriptPlayer> player = MakeOwn<ScriptPlayer>();
  for (const ScriptStep& step : steps) co_await player->Perform(step);
  // Steps such as `up` and `hold` only queue their event, so wait here until the last has had its
  // effect.
  co_await ScriptPlayer::Settle();
}

void InputScript::SetLocator(Locator locator) { locate = locator; }

}  // namespace Qel
