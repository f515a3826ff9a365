#pragma once

namespace Qel {

// Starts ENet, once for the process, with memory from a pool: a steady exchange then allocates nothing.
// False if it can't start.
bool StartDatagramLibrary();

}  // namespace Qel
