#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/IDeviceBridge.h"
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

// Both return whether the other program was started.
bool OpenMapApplication(double latitude, double longitude);
bool OpenBrowser(const std::string& address);

}  // namespace DeviceUtility

namespace Vibration {

void Vibrate(int64_t milliseconds);

}  // namespace Vibration

namespace ToastUtility {

void ShowToastMessage(const std::string& text);

}  // namespace ToastUtility
}  // namespace Qel
