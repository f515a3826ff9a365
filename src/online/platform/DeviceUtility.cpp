/*
 * Passes the game's wishes for device functions to the platform's bridge. Most calls run inside
 * Shielded, which turns an exception into a logged warning and a default result, so a missing
 * device function doesn't stop the game. The two calls that identify the device let exceptions
 * through. DisplayAwake objects share a counter in the Platform, and only the first and the last
 * of them switch the display.
 */
#include "online/platform/DeviceUtility.h"

#include "engine/base/Log.h"
#include "engine/format/Format.h"
#include "engine/platform/Platform.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "proto/common.pb.h"
#include "proto/tables/ParamClient.pb.h"

namespace Qel {
namespace {

// Needs an existing Platform with a device; neither is checked here.
IDeviceBridge& Bridge() { return *Platform::I()->device; }

// Returns the result of `call`, or false if it throws.
template <class Call>
auto Shielded(std::string_view what, Call call) -> decltype(call()) {
  try {
    return call();
  } catch (const std::exception& error) {
    Log::Warning("{} has failed: {}", what, error.what());
    // A value-initialized result: false, an empty list or a default battery reading. For a call
    // that returns void this is a void expression, which may be returned too.
    return decltype(call())();
  }
}

}  // namespace

::common::DeviceInfo DeviceUtility::GetDeviceInfo() {
  ::common::DeviceInfo info;
  info.set_devicename(Bridge().DeviceName());
  info.set_devicemodel(Bridge().DeviceModel());
  return info;
}

std::string DeviceUtility::GetDeviceId() { return Bridge().DeviceId(); }

bool DeviceUtility::HasPermission(std::string_view permission) {
  return Shielded("the check of a permission", [&] { return Bridge().HasPermission(permission); });
}

bool DeviceUtility::ShouldShowRequestPermissionRationale(std::string_view permission) {
  return Shielded("the check of a refusal", [&] { return Bridge().ShouldShowRationale(permission); });
}

void DeviceUtility::RequestPermission(const std::vector<std::string>& permissions) {
  Shielded("the request for a permission", [&] { Bridge().RequestPermissions(permissions); });
}

bool DeviceUtility::AllowsMockLocation() {
  return Shielded("the check for made-up positions", [] { return Bridge().AllowsMockLocation(); });
}

std::vector<std::string> DeviceUtility::InstalledPackages() {
  return Shielded("the list of installed programs", [] { return Bridge().InstalledPackages(); });
}

bool DeviceUtility::OpenMapApplication(double latitude, double longitude) {
  return Shielded("opening the map", [&] {
    // The lookup and the formatting are inside the shielded call, so an exception from them also
    // ends as false. param10 is the pattern that takes the latitude and then the longitude.
    const auto& map = ParamClientCatalog::I()->GetByKey("MAP_APP_ANDROID");
    return Bridge().OpenAddress(Format(map.param10(), latitude, longitude), map.param09());
  });
}

bool DeviceUtility::OpenBrowser(const std::string& address) {
  return Shielded("opening the browser", [&] { return Bridge().OpenAddress(address, {}); });
}

void DeviceUtility::Share(const std::string& text, const std::string& link) {
  Shielded("the share sheet", [&] { Bridge().Share(text, link); });
}

BatteryReading DeviceUtility::Battery() {
  return Shielded("the battery's state", [] { return Bridge().Battery(); });
}

DisplayAwake::DisplayAwake() : platform(Platform::I()) {
  // The count rises even if the bridge fails, so that it still matches the destructor's decrement.
  // A second object makes it 2 and leaves the display alone.
  if (++platform->awakeCount == 1) Shielded("keeping the display on", [] { Bridge().SetDisplayAwake(true); });
}

DisplayAwake::~DisplayAwake() {
  // The platform is tested first, because the counter lives in it. With two objects the first
  // destructor goes from 2 to 1 and returns; the second reaches 0 and goes on.
  if (!platform || --platform->awakeCount > 0) return;
  // Shielded matters here, because an exception that leaves a destructor ends the program.
  Shielded("letting the display go dark", [] { Bridge().SetDisplayAwake(false); });
}

void Vibration::Vibrate(int64_t milliseconds) {
  try {
    Bridge().Vibrate(std::chrono::milliseconds(milliseconds));
  } catch (const std::exception& error) {
    // Has its own handler, which logs an error where Shielded would log a warning.
    Log::Error("[AcCommonPlugin.Vibrate] error : {}", error.what());
  }
}

void ToastUtility::ShowToastMessage(const std::string& text) {
  Shielded("a toast", [&] { Bridge().ShowToast(text); });
}

}  // namespace Qel
