#pragma once

#include <string>

namespace Qel {

// Makes every secure connection from now on trust this certificate (PEM) besides the system's roots; "" takes it
// back. Certificates are checked all the same.
void SetExtraRoot(std::string certificate);

}  // namespace Qel
