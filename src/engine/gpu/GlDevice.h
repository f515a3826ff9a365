#pragma once

#include <memory>
#include <string>

#include "engine/gpu/Device.h"

namespace Qel {

// A device on the OpenGL ES 3 context that is current. What it makes goes with that context.
std::unique_ptr<Device> MakeGlDevice();
// What the driver calls the present device. Empty without one.
std::string GraphicsDeviceName();
// Whether the present device draws with the CPU. False without one.
bool IsSoftwareRenderer();
// A software renderer needs heap for every triangle, and the first touch of so many new pages stalls a frame. This
// has a job touch them beforehand. The renderer can use them once the caller lets go of the result, which is null with
// another device.
std::shared_ptr<void> ReserveRendererMemory();

}  // namespace Qel
