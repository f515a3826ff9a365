#pragma once

#include <chrono>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Object.h"

namespace Qel {

namespace Permission {

constexpr std::string_view Microphone = "android.permission.RECORD_AUDIO";
constexpr std::string_view Location = "android.permission.ACCESS_FINE_LOCATION";

}  // namespace Permission

// What the operating system does for a program. The Platform owns it. Any call may throw.
class IDeviceBridge : public Object {
 public:
  // The same at every start.
  virtual std::string DeviceId() = 0;
  virtual std::string DeviceName() = 0;
  virtual std::string DeviceModel() = 0;

  virtual bool HasPermission(std::string_view permission) = 0;
  // Whether it was refused, and may be asked for again.
  virtual bool ShouldShowRationale(std::string_view permission) = 0;
  // The system's prompt pauses the application; when that goes on, HasPermission tells the outcome.
  virtual void RequestPermissions(const std::vector<std::string>& permissions) = 0;

  // Hands an address to another program: to `package`, where the system has such names and it is not empty.
  // Returns whether that program was started.
  virtual bool OpenAddress(const std::string& address, const std::string& package) = 0;
  virtual void Vibrate(std::chrono::milliseconds duration) = 0;
  virtual void ShowToast(const std::string& text) = 0;

  // The links with which the program was started, the oldest first.
  virtual std::vector<std::string> CachedLinks() = 0;
};

}  // namespace Qel
