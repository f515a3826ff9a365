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

struct BatteryReading {
  enum class Status { Unknown, Charging, Discharging, Full };

  float level = -1;  // from 0 to 1, or -1 where the system tells none
  Status status = Status::Unknown;
};

enum class LocationStatus { Stopped, Initializing, Running, Failed };

// In degrees.
struct Position {
  double latitude = 0;
  double longitude = 0;
};

struct NotificationChannel {
  std::string id;
  std::string name;  // the player sees it in the system's settings
};

struct PlannedNotification {
  std::string channelId;
  std::string title;
  std::string text;
  std::chrono::seconds delay{};
};

// What the operating system does for a program. The Platform owns it. Any call may throw.
class IDeviceBridge : public Object {
 public:
  // The same at every start.
  virtual std::string DeviceId() = 0;
  virtual std::string DeviceName() = 0;
  virtual std::string DeviceModel() = 0;
  // With its version.
  virtual std::string OperatingSystem() = 0;
  // By its English name, such as "Japanese".
  virtual std::string SystemLanguage() = 0;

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

  // Whether the display stays on although nobody touches it. Callers use DisplayAwake, since several may want it.
  virtual void SetDisplayAwake(bool isAwake) = 0;
  // Lets the player choose a program that takes the text, and the link if there is one.
  virtual void Share(const std::string& text, const std::string& link) = 0;
  virtual BatteryReading Battery() = 0;
  // In megabytes, or 0 if unknown.
  virtual int SystemMemory() = 0;
  virtual int GraphicsMemory() = 0;

  // Whether the player has left the positioning on in the system's settings.
  virtual bool IsLocationEnabled() = 0;
  // Starts the positioning, which then runs until it is stopped. Both values are in metres.
  virtual void StartLocation(float accuracy, float updateDistance) = 0;
  virtual void StopLocation() = 0;
  virtual LocationStatus GetLocationStatus() = 0;
  // The latest, while the positioning runs; 0, 0 if there is none.
  virtual Position LastPosition() = 0;
  // Whether other programs may make positions up, or have made up the latest.
  virtual bool AllowsMockLocation() = 0;
  virtual std::vector<std::string> InstalledPackages() = 0;

  virtual void RegisterChannel(const NotificationChannel& channel) = 0;
  virtual void PlanNotification(const PlannedNotification& notification) = 0;
  // Those that are planned and those that are shown.
  virtual void CancelNotifications() = 0;

  // The links with which the program was started, the oldest first.
  virtual std::vector<std::string> CachedLinks() = 0;
};

}  // namespace Qel
