#include "engine/platform/desktop/DesktopBridge.h"

#include <sys/utsname.h>

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/platform/Platform.h"
#include "engine/platform/desktop/Identifier.h"
#include "engine/platform/desktop/Launch.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

Option device("device", "MODEL", "pass for this phone or tablet, and start from its default settings");

utsname System() {
  utsname system{};
  uname(&system);
  return system;
}

// Callers expect the pause and resume that a phone's permission prompt causes.
Task<> PassPrompt() {
  co_await NextFrame();
  Application::I()->pausedChanged(true);
  Application::I()->pausedChanged(false);
}

}  // namespace

std::string DesktopBridge::DeviceId() {
  if (deviceId.empty()) deviceId = PersistentIdentifier("device_id");
  return deviceId;
}

std::string DesktopBridge::DeviceName() { return Utf8::Repaired(System().nodename); }

std::string DesktopBridge::DeviceModel() {
  const utsname system = System();
  return Utf8::Repaired(device.Text(fmt::format("{} {}", system.sysname, system.machine)));
}

void DesktopBridge::RequestPermissions(const std::vector<std::string>&) { PassPrompt().EndWith(this).Ignore(); }

bool DesktopBridge::OpenAddress(const std::string& address, const std::string&) {
  const std::optional<std::string> safe = AsWebAddress(address);
  if (!safe) {
    Log::Warning("an address is not opened, as it is no web address");
    return false;
  }
  return Launch({"xdg-open", *safe});
}

void DesktopBridge::Vibrate(std::chrono::milliseconds duration) {
  Log::Debug("a phone would vibrate for {} ms", duration.count());
}

void DesktopBridge::ShowToast(const std::string& text) {
  Log::Info("toast: {}", text);
  if (const auto& drawToast = Platform::I()->drawToast; drawToast.ListenerCount() > 0) return drawToast(text);
  // Passed as the summary, where markup is not interpreted.
  Launch({"notify-send", "--transient", "--expire-time=2000", "--app-name=" + Application::I()->title, "--", text});
}

std::vector<std::string> DesktopBridge::CachedLinks() { return Application::I()->arguments; }

}  // namespace Qel
