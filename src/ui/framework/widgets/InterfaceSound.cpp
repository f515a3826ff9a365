/*
 * Plays a sound effect through the SoundManager, and stays silent while there is no manager.
 */
#include "ui/framework/widgets/InterfaceSound.h"

#include "audio/SoundManager.h"

namespace Qel {

void InterfaceSound::Play(const std::string& path) {
  if (const Ref<SoundManager> sound = SoundManager::I(); sound && !path.empty()) sound->PlaySe(path);
}

}  // namespace Qel
