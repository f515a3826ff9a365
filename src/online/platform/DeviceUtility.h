#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/Platform.h"
#include "proto/Forward.h"

// The device functions that the game uses. Only the two that identify the device can throw; the others log a failure
// and return false.
namespace Qel {
namespace DeviceUtility {

::common::DeviceInfo GetDeviceInfo();
std::string GetDeviceId();

// The names stand in `Permission`.
bool HasPermission(std::string_view permission);
bool ShouldShowRequestPermissionRationale(std::string_view permission);
// HasPermission tells the outcome, when the application's pause has ended.
void RequestPermission(const std::vector<std::string>& permissions);

// Both are guesses: a failing check finds nothing.
bool AllowsMockLocation();
std::vector<std::string> InstalledPackages();

// Both return whether the other program was started.
bool OpenMapApplication(double latitude, double longitude);
bool OpenBrowser(const std::string& address);

// Opens the system's share sheet. The link may be empty.
void Share(const std::string& text, const std::string& link = {});
BatteryReading Battery();

}  // namespace DeviceUtility

// While one exists, the display doesn't go dark. A component keeps it in a `std::optional`, and resets that in
// OnDestroy.
class DisplayAwake {
 public:
  DisplayAwake();
  ~DisplayAwake();
  DisplayAwake(const DisplayAwake&) = delete;
  DisplayAwake& operator=(const DisplayAwake&) = delete;

 private:
  const Ref<Platform> platform;
};

namespace Vibration {

void Vibrate(int64_t milliseconds);

}  // namespace Vibration

namespace ToastUtility {

void ShowToastMessage(const std::string& text);

}  // namespace ToastUtility
}  // namespace Qel
