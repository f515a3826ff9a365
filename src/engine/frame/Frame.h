#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Qel {

// The stages of a frame, in the order in which they run.
enum class FrameStage {
  Startup,  // once, before the first frame

  Poll,  // finished jobs, the network, input

  // These four repeat for each fixed step that is due: none, one or several times.
  FixedSteps,
  FixedSimulation,  // ground checks and movement
  Physics,
  Contacts,

  Waits,  // tasks that wait for frames, then those that wait for time; the newest first
  PointerEvents,
  FrameSteps,
  Routines,
  Simulation,
  Animation,  // animators and timelines
  AfterAnimationSteps,
  InverseKinematics,
  SecondaryMotion,  // spring and cloth bones
  LateSteps,
  Cameras,
  Followers,  // what follows world points on the screen
  Layout,
  Sound,
  Draw,
  EndOfFrame,  // the picture is complete
  Destruction,

  Shutdown,  // once, after the last frame
};

// Work that the frame does in a stage. A module joins the frame with one line in its own file:
//   const FramePass pass(FrameStage::Sound, "Mixer", [] { ... });
// Passes of one stage run by `order`, then by name, so the same in every build. What one throws is logged.
class FramePass {
 public:
  FramePass(FrameStage stage, std::string_view name, std::function<void()> run, int order = 0);
  ~FramePass();
  FramePass(const FramePass&) = delete;
  FramePass& operator=(const FramePass&) = delete;

 private:
  friend class Frame;

  const FrameStage stage;
  const std::string name;
  const std::function<void()> run;
  const int order;
};

// The order of the passes in FrameStage::Shutdown. A pass without an order runs first. The stage runs twice, so each
// pass must be safe to repeat.
namespace ShutdownOrder {
inline constexpr int Scenes = 100;
inline constexpr int Tasks = 200;
inline constexpr int Services = 300;
inline constexpr int Memory = 400;
}  // namespace ShutdownOrder

// Runs the stages. The application's main loop calls it, and so do tests.
class Frame {
 public:
  static void Startup();
  // One frame that covers `realSeconds`.
  static void Run(double realSeconds);
  // Ends every object, task and service and resets the clocks: another Startup may follow.
  static void Shutdown();

  // The stages with their passes, one to a line.
  static std::string Describe();

 private:
  static void RunStages(FrameStage first, FrameStage last);
};

}  // namespace Qel
