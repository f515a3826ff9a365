/*
 * Measures what frames cost on average and logs it when the component is destroyed. Each step
 * counts a frame and, once the GPU is ready, keeps the latest draw statistics; the clocks are read
 * once after the warm-up and once at the end, and the difference is divided by the frames between.
 */
#include <ctime>

#include "engine/base/Log.h"
#include "engine/gpu/Gpu.h"
#include "engine/scene/Component.h"

namespace Qel {

// Tells at the end what a frame has cost. The first frames, which compile the shaders, don't count.
class FrameCost : public Component {
 public:
  void FrameStep() override {
    // The count begins at -5, so the fifth step reads the clocks and the later ones count from 1.
    if (++frames == 0) start = Clocks::Read();
    if (Gpu::IsReady()) last = Gpu::I()->Commands().FrameStatistics();
  }

 private:
  static constexpr int WarmingFrames = 5;

  // In milliseconds.
  struct Clocks {
    static double Of(clockid_t clock) {
      timespec time{};
      clock_gettime(clock, &time);
      return time.tv_sec * 1e3 + time.tv_nsec / 1e6;
    }
    static Clocks Read() { return {Of(CLOCK_THREAD_CPUTIME_ID), Of(CLOCK_PROCESS_CPUTIME_ID), Of(CLOCK_MONOTONIC)}; }

    double mainThread, allThreads, wall;
  };

  void OnDestroy() override {
    // A run that ends during the warm-up has no counted frame to divide by.
    if (frames <= 0) return;
    const Clocks end = Clocks::Read();
    Log::Info(
        "a frame: {} draw calls, {} triangles; {:.1f} ms of the main thread, {:.1f} ms of all, {:.1f} ms by the clock",
        last.drawCalls, last.triangles, (end.mainThread - start.mainThread) / frames,
        (end.allThreads - start.allThreads) / frames, (end.wall - start.wall) / frames);
  }

  int frames = -WarmingFrames;
  Clocks start{};
  CommandBuffer::Statistics last;
};

const Registered<FrameCost> registered;

}  // namespace Qel
