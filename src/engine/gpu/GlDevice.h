#pragma once

#include <memory>

#include "engine/gpu/Device.h"

namespace Qel {

// A device on the OpenGL ES 3 context that is current. What it makes goes with that context.
std::unique_ptr<Device> MakeGlDevice();
// Whether the present device draws with the CPU. False without one.
bool IsSoftwareRenderer();

}  // namespace Qel
