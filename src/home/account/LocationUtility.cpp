/*
 * Obtains the device's position after a permission request and some checks of the device, with
 * limits and lists taken from one row of tuning data. RequestPermission explains the request to
 * the player and waits until the application is no longer paused by the prompt. GetLocation checks
 * the device before it starts the positioning, then polls until that runs or the wait is used up.
 * The failures it foresees are returned as a state in the result, not thrown.
 */
#include "home/account/LocationUtility.h"

#include <algorithm>
#include <regex>
#include <sstream>

#include "engine/app/Application.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/task/Awaiters.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/DeviceUtility.h"
#include "proto/common.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

const ::ParamAll::Item& Tuning() { return ParamAllCatalog::I()->GetByKey("LOCATION_ACCURACY"); }

IDeviceBridge& Bridge() { return *Platform::I()->device; }

// Cuts at semicolons and drops empty items: "a;;b;" gives "a" and "b". IsDisableLocationCheck
// relies on that, since an empty pattern would be found in every model name.
std::vector<std::string> Split(const std::string& list) {
  std::vector<std::string> items;
  std::istringstream stream(list);
  for (std::string item; std::getline(stream, item, ';');) {
    if (!item.empty()) items.push_back(item);
  }
  return items;
}

// A hit anywhere in the name is enough: "b1" matches "ab12". A pattern that is no valid expression
// counts as no match, so one bad entry doesn't keep the others from being tried.
bool Matches(const std::string& model, const std::string& pattern) {
  try {
    return std::regex_search(model, std::regex(pattern));
  } catch (const std::regex_error& error) {
    Log::Warning("a device's pattern is ignored: {}", error.what());
    return false;
  }
}

bool IsFakeAppInstalled() {
  std::vector<std::string> installed = DeviceUtility::InstalledPackages();
  // Only the installed names are lowered. The tuning list is compared as written, so its entries
  // have to be in lower case to match.
  for (std::string& name : installed)
    std::ranges::transform(name, name.begin(), [](char c) { return std::tolower(c); });
  return std::ranges::any_of(Split(Tuning().param10()),
                             [&](const std::string& fake) { return std::ranges::count(installed, fake) > 0; });
}

// The system's prompt pauses the application. One that is suppressed doesn't.
Task<> AwaitReturn() {
  const Own<Object> listener = MakeOwn<Object>();
  bool isPaused = false;
  // Added before the request, so that the pause caused by the prompt isn't missed.
  Application::I()->pausedChanged.Add(listener.Get(), [&isPaused](bool now) { isPaused = now; });
  DeviceUtility::RequestPermission({std::string(Permission::Location)});
  // Gives the prompt a second to appear. Without this wait isPaused would still be false and the
  // loop below would end at once.
  co_await Delay(1);
  while (isPaused) co_await NextFrame();
}

}  // namespace

::common::LocationInfo LocationUtility::LocationInfo::ToProtocol() const {
  ::common::LocationInfo record;
  // The state is not part of the record, so a caller has to look at the result before sending it.
  record.set_latitude(latitude);
  record.set_longitude(longitude);
  return record;
}

Task<bool> LocationUtility::RequestPermission() {
  if (DeviceUtility::HasPermission(Permission::Location)) co_return true;
  const auto tell = [](TextUICommon text) {
    return DialogHelper::ShowInformationDialog(TextOf(text), TextOf(TextUICommon::TX_HOME_COMMON_OK),
                                               UI::Canvas::Modal);
  };
  co_await tell(TextUICommon::TRANSFER_REQUEST_LOCATION_PERMISSION);
  co_await AwaitReturn();
  // AwaitReturn doesn't report the player's answer, so the permission is read again.
  if (DeviceUtility::HasPermission(Permission::Location)) co_return true;
  const bool canAskAgain = DeviceUtility::ShouldShowRequestPermissionRationale(Permission::Location);
  co_await tell(canAskAgain ? TextUICommon::TRANSFER_LOCATION_PERMISSION_CANCELED
                            : TextUICommon::TRANSFER_LOCATION_PERMISSION_DENIED);
  co_return false;
}

Task<LocationUtility::LocationInfo> LocationUtility::GetLocation() {
  using enum ELocationState;
  const int checkLevel = int(Tuning().param04());
  const int longestWait = int(Tuning().param06());  // in seconds
  if (!Bridge().IsLocationEnabled()) co_return {ErrorDeviceSetting};
  // The levels add up: 0 skips both checks, 1 makes the first, and 2 or more makes both.
  if (checkLevel >= 1 && DeviceUtility::AllowsMockLocation()) co_return {ErrorMockLocation};
  if (checkLevel >= 2 && IsFakeAppInstalled()) co_return {ErrorFakeLocationApp};

  const auto start = [] { Bridge().StartLocation(Tuning().param01(), Tuning().param02()); };
  start();
  // Stops the positioning on each way out from here on: a success, the timeout, or a cancelled
  // task whose frame is destroyed.
  const Finally stop([] { Bridge().StopLocation(); });
  // Each round waits about a second. With a longestWait of 3 it waits in rounds 0, 1 and 2 and
  // fails in round 3. A positioning found stopped is started again, which doesn't reset the count.
  for (int waited = 0; Bridge().GetLocationStatus() != LocationStatus::Running; ++waited) {
    if (waited >= longestWait) co_return {Failed};
    if (Bridge().GetLocationStatus() == LocationStatus::Stopped) start();
    co_await Delay(1);
  }
  const Position place = Bridge().LastPosition();
  const bool isZero = place.latitude == 0 && place.longitude == 0;
  co_return {isZero ? Zero : Success, place.latitude, place.longitude};
}

bool LocationUtility::IsDisableLocationCheck() {
  const std::string model = Bridge().DeviceModel();
  return std::ranges::any_of(Split(Tuning().param09()),
                             [&](const std::string& pattern) { return Matches(model, pattern); });
}

}  // namespace Qel
