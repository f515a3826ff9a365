// An asset is freed with its last reference, so none is left to unload when memory runs low. What can still be done
// is to hand the pages that the allocator has kept back to the system.

#include <malloc.h>

#include "engine/app/Application.h"
#include "engine/frame/Frame.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

void OnLowMemory() {
  RunJob([] { malloc_trim(0); }).Ignore();
}

const FramePass initializing(FrameStage::Startup, "LowMemoryHandler", [] {
  Application& application = *Application::I();
  application.lowMemory.Add(&application, &OnLowMemory);
});

}  // namespace
}  // namespace Qel
