/*
 * Counts heap allocations through hooks of the address sanitizer and demands that frames of a
 * moving interface make none. AllocationsOf() runs a piece of work and returns how far the count
 * rose meanwhile. The frames run once uncounted, as the first ones may still fill buffers, and are
 * then counted.
 */
#include <sanitizer/allocator_interface.h>

#include "engine/gpu/CountingDevice.h"
#include "engine/render/CameraFrame.h"
#include "tests/engine/ui/InterfaceTest.h"
#include "tests/support/PictureTest.h"

// The sanitizer does the counting.
#if __has_feature(address_sanitizer)

namespace Qel {
namespace {

// Per thread, since the hooks run on the thread that allocates, and what other threads do isn't
// measured.
thread_local size_t allocations = 0;

size_t AllocationsOf(const std::function<void()>& work) {
  // A static, so the hooks are installed once; a second pair would count double.
  [[maybe_unused]] static const int hooks = __sanitizer_install_malloc_and_free_hooks(
      [](const volatile void*, size_t) { ++allocations; }, [](const volatile void*) {});
  const size_t before = allocations;
  work();
  return allocations - before;
}

class IdleFeature : public RendererFeature {
  void AddRenderPasses(CameraFrame& frame) override {
    frame.Enqueue(RenderEvent::AfterOpaques, [](CameraFrame&) {});
  }
};

const Registered<IdleFeature> registered;

class SteadyFrameTest : public InterfaceTest<PictureTest> {};

TEST_F(SteadyFrameTest, DrawingAMovingInterfaceAllocatesNothing) {
  Gpu::I()->SetDevice(std::make_unique<CountingDevice>());  // a real driver allocates as it likes
  Instantiate(ParseTemplate(R"({"components": {"Camera": {}, "IdleFeature": {}}})"));
  Show(R"({"name": "Moving", "components": {"Shape": {}}},
          {"components": {"Canvas": {"sortOrder": 1}, "Text": {"text": "12"}}})");
  const Ref<RectTransform> moving = Find<RectTransform>("Moving");
  const auto frames = [&] {
    for (const float x : {1, 2, 3}) {
      moving->SetAnchoredPosition({x, 0});
      RunFrames();
    }
  };
  // Shows that the hooks do count, or the zero below would prove nothing.
  EXPECT_GT(AllocationsOf([&] { Instantiate(*moving->object, canvas); }), 0u);
  frames();
  EXPECT_EQ(AllocationsOf(frames), 0u);
}

}  // namespace
}  // namespace Qel

#endif
