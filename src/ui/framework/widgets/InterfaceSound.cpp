#include "ui/framework/widgets/InterfaceSound.h"

#include "engine/base/Log.h"

namespace Qel {

void InterfaceSound::Play(const std::string& path) {
  if (!path.empty()) Log::Debug("interface sound: {}", path);
}

}  // namespace Qel
