#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/IDeviceBridge.h"
#include "proto/Forward.h"

// The game's few wishes of the device. Only the two that tell who it is can throw: for the others a failure is a line
// in the log, and "no".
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
