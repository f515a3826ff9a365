#pragma once

namespace Qel {

// Call it before a driver is loaded. Mesa maps the index of its compiled shaders into memory, from a file whose space
// is not allocated: once the disk is full, the next new shader would end the program with SIGBUS. This allocates the
// space, or tells Mesa to keep no shaders if there is none left.
void ReserveDriverCache();

}  // namespace Qel
