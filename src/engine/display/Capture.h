#pragma once

#include <filesystem>

#include "engine/task/Task.h"

namespace Qel {

// Writes the last finished frame to a PNG file, or the next one if that was not drawn (see Gpu::RequestFrame).
// Throws GpuError where nothing is drawn.
Task<> SaveScreenPicture(std::filesystem::path file);

}  // namespace Qel
