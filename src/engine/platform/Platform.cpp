/*
 * Fills the four services a desktop can offer and leaves the other three empty; on destruction it
 * releases all seven, the device bridge last.
 */
#include "engine/platform/Platform.h"

#include "engine/platform/desktop/DesktopBridge.h"
#include "engine/platform/desktop/DesktopServices.h"

namespace Qel {

Platform::Platform()
    : device(MakeOwn<DesktopBridge>()),
      push(MakeOwn<DesktopPush>()),
      shortLinks(MakeOwn<DesktopShortLinks>()),
      attribution(MakeOwn<DesktopAttribution>()) {}

void Platform::OnDestroy() {
  voice.Reset();
  store.Reset();
  games.Reset();
  attribution.Reset();
  shortLinks.Reset();
  push.Reset();
  device.Reset();
}

}  // namespace Qel
