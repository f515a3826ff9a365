/*
 * Writes input down as steps of the script language. Note hears of each event as it is fed, before
 * it has been applied, and lets the StepFor overload for its type word the step. The first step of
 * a frame is preceded by its time since the recorder was created. RunRecorder does this for a
 * whole run and saves the script when it is destroyed.
 */
#include "engine/input/InputRecorder.h"

#include "engine/app/Option.h"
#include "engine/app/Screen.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/input/Input.h"
#include "engine/storage/Files.h"

namespace Qel {
namespace {

std::string Place(Vec2 position) {
  // Fractions do not depend on the screen's size: pixel (400, 300) of 800 by 600 becomes
  // 0.50000,0.50000.
  const Vec2 fraction = position / Vec2(Screen::I()->Size());
  return fmt::format("{:.5f},{:.5f}", fraction.x, fraction.y);
}

std::string StepFor(const FingerEvent& event) {
  const std::string place = Place(event.position);
  switch (event.phase) {
    case TouchPhase::Began: return fmt::format("down {} {} {}", event.fingerId, place, event.pressure);
    // An `up` step takes no place, so a move brings the finger there first.
    case TouchPhase::Ended: return fmt::format("move {0} {1}; up {0}", event.fingerId, place);
    case TouchPhase::Cancelled: return fmt::format("cancel {}", event.fingerId);
    default: return fmt::format("move {} {}", event.fingerId, place);
  }
}

std::string StepFor(const MouseEvent& event) {
  // Note leaves out an empty step, so moves of a free mouse are not recorded.
  return Input::I()->IsMouseCaptured() ? fmt::format("mouse {} {}", event.delta.x, event.delta.y) : "";
}

std::string StepFor(const WheelEvent& event) {
  return fmt::format("wheel {} {}", Place(Input::I()->MousePosition().value_or(Vec2())), event.notches.y);
}

std::string StepFor(const KeyEvent& event) {
  return fmt::format("{} {}", event.down ? "hold" : "release", NameOf(event.key));
}

std::string StepFor(const TextEvent& event) {
  std::string escaped;
  for (const char character : event.text) {
    // A line break is written as \n, since the parser rejects a bare one inside a text.
    if (character == '"' || character == '\\' || character == '\n') escaped += '\\';
    escaped += character == '\n' ? 'n' : character;
  }
  return fmt::format("{} \"{}\"", event.isComposing ? "compose" : "type", escaped);
}

std::string StepFor(const GyroscopeEvent& event) {
  return fmt::format("gyro {} {} {}", event.rotationRate.x, event.rotationRate.y, event.rotationRate.z);
}

Option record("record", "FILE", "write the touches and keys of this run to a file for --script");

class RunRecorder final : public Service<RunRecorder, InputRecorder> {
  void OnDestroy() override { ReplaceFile(std::filesystem::absolute(record.Text()), AsBytes(Script())); }
};

const FramePass starting(FrameStage::Startup, "Input recorder", [] {
  if (record) RunRecorder::I();
});

}  // namespace

InputRecorder::InputRecorder() : start(Time::Real()) { Input::I()->fed.Add(this, &InputRecorder::Note); }

void InputRecorder::Note(const InputEvent& event) {
  const std::string step = std::visit([](const auto& each) { return StepFor(each); }, event);
  if (step.empty()) return;
  // lastFrame starts at -1, so the first step gets a time too.
  if (std::exchange(lastFrame, Time::FrameCount()) != Time::FrameCount()) {
    script += fmt::format("at {:.3f}; ", Time::Real() - start);
  }
  script += step + '\n';
}

}  // namespace Qel
