#pragma once

#include "engine/object/Event.h"
#include "engine/object/Service.h"
#include "engine/platform/IAttributionService.h"
#include "engine/platform/IDeviceBridge.h"
#include "engine/platform/IGamesService.h"
#include "engine/platform/IPushService.h"
#include "engine/platform/IShortLinkService.h"
#include "engine/platform/IStoreService.h"
#include "engine/platform/IVoiceService.h"

namespace Qel {

// The services of the machine that the program runs on. It starts with the desktop implementations; a port or a test
// replaces them before the boot.
class Platform : public Service<Platform> {
 public:
  Platform();

  Own<IDeviceBridge> device;
  Own<IPushService> push;
  Own<IShortLinkService> shortLinks;
  Own<IAttributionService> attribution;
  Own<IGamesService> games;             // a desktop has none: empty until the game brings one
  Own<IVoiceService> voice;             // likewise
  Own<IStoreService> store;             // likewise
  int awakeCount = 0;                   // how many want the display to stay on
  Event<const std::string&> drawToast;  // a desktop leaves its toasts to whoever listens here

 private:
  void OnDestroy() override;
};

}  // namespace Qel
