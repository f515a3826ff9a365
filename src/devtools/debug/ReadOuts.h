#pragma once

#include <string>

#include "engine/base/Math.h"

namespace Qel {

class PlayerShared;

// The texts of the developers' figures. Each is empty while there is nothing to tell.
namespace UIDebugShow {

std::string AutoAim();
std::string Control();
std::string Device();
std::string Player(const PlayerShared* player);
std::string Server();
std::string System();

// In degrees: from -180 to 180, and 0 for a trace of an angle.
float RegulateAngle(float angle);

// Measures the frames while it is asked in each of them.
class Fps {
 public:
  std::string operator()();

 private:
  int frameCount = 0;
  double startTime = 0;
  double startCpuTime = 0;
  double averageFps = 0;
  double averageCpuFrameTime = 0;  // milliseconds
};

}  // namespace UIDebugShow
}  // namespace Qel
