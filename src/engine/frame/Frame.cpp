/*
 * Keeps a sorted list of passes for each stage of the program and runs them. A FramePass enters
 * its list when constructed and leaves it when destroyed. Startup runs its stage once, Run plays
 * one frame with as many fixed steps as Time grants, and Shutdown clears up and resets the time.
 * Ranges of stages follow the order of the FrameStage values.
 */
#include "engine/frame/Frame.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <vector>

#include "engine/base/EnumName.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

// Relies on Shutdown being the last stage.
constexpr size_t StageCount = static_cast<size_t>(FrameStage::Shutdown) + 1;

std::vector<const FramePass*>& PassesOf(FrameStage stage) {
  // Created at first use, so that a FramePass constructed during static initialisation finds it
  // ready.
  static std::array<std::vector<const FramePass*>, StageCount> passes;
  return passes[static_cast<size_t>(stage)];
}

FrameStage After(FrameStage stage) { return static_cast<FrameStage>(static_cast<int>(stage) + 1); }

}  // namespace

FramePass::FramePass(FrameStage stage, std::string_view name, std::function<void()> run, int order)
    : stage(stage), name(name), run(std::move(run)), order(order) {
  const auto place = [](const FramePass* pass) { return std::tie(pass->order, pass->name); };
  auto& passes = PassesOf(stage);
  // Sorts by order and then by name, so the sequence doesn't depend on which pass was constructed
  // first. The list keeps the address of the pass, which must therefore stay where it is.
  passes.insert(std::ranges::upper_bound(passes, place(this), {}, place), this);
}

FramePass::~FramePass() { std::erase(PassesOf(stage), this); }

// Unlike in a frame, a failure here is not caught: the program must not run with an incomplete start-up.
void Frame::Startup() {
  for (const FramePass* pass : PassesOf(FrameStage::Startup)) pass->run();
}

void Frame::Run(double realSeconds) {
  Time::BeginFrame(realSeconds);
  // Polls once per frame, before the fixed steps, of which a frame may have none or several.
  RunStages(FrameStage::Poll, FrameStage::Poll);
  while (Time::BeginFixedStep()) RunStages(FrameStage::FixedSteps, FrameStage::Contacts);
  RunStages(FrameStage::Waits, FrameStage::Destruction);
}

void Frame::Shutdown() {
  // Run twice, to clean up what the first round's OnDestroy handlers created or started.
  RunStages(FrameStage::Shutdown, FrameStage::Shutdown);
  RunStages(FrameStage::Shutdown, FrameStage::Shutdown);
  // Comes last, so that the passes of both rounds don't run with the time already reset.
  Time::Reset();
}

void Frame::RunStages(FrameStage first, FrameStage last) {
  for (FrameStage stage = first; stage <= last; stage = After(stage)) {
    const auto& passes = PassesOf(stage);
    // The size is read anew each turn; an iterator could dangle if a pass added another to its own
    // stage.
    for (size_t i = 0; i < passes.size(); ++i) {
      try {
        passes[i]->run();
      } catch (...) {
        // A failing pass is logged by name, and the passes after it still run.
        Log::Failure(passes[i]->name);
      }
    }
  }
}

std::string Frame::Describe() {
  std::string text;
  for (FrameStage stage = FrameStage::Startup; stage <= FrameStage::Shutdown; stage = After(stage)) {
    text += fmt::format("{}\n", NameOf(stage));
    for (const FramePass* pass : PassesOf(stage)) text += fmt::format("    {}\n", pass->name);
  }
  return text;
}

}  // namespace Qel
