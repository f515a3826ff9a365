#pragma once

#include "engine/object/Own.h"
#include "engine/platform/IDeviceBridge.h"

namespace Qel {

// The device bridge for a Linux desktop. Each profile counts as a separate device.
class DesktopBridge : public IDeviceBridge {
 public:
  std::string DeviceId() override;
  std::string DeviceName() override;
  // What --device names, else the system and its processor.
  std::string DeviceModel() override;
  std::string OperatingSystem() override;
  std::string SystemLanguage() override;

  // A desktop shows no permission prompts: the microphone is always allowed, and the location unless --position is
  // empty.
  bool HasPermission(std::string_view permission) override;
  bool ShouldShowRationale(std::string_view) override { return false; }
  void RequestPermissions(const std::vector<std::string>& permissions) override;

  // Only web addresses, and always in the browser.
  bool OpenAddress(const std::string& address, const std::string& package) override;
  void Vibrate(std::chrono::milliseconds duration) override;
  // As a short notification.
  void ShowToast(const std::string& text) override;

  // A desktop's display stays on by itself while a game has a window.
  void SetDisplayAwake(bool isAwake) override;
  // Copies the words, and shows them as a toast.
  void Share(const std::string& text, const std::string& link) override;
  // What --battery says, else the first battery of the machine.
  BatteryReading Battery() override;
  int SystemMemory() override;
  int GraphicsMemory() override { return 0; }

  // The place that --position names, else one in Tokyo.
  bool IsLocationEnabled() override;
  void StartLocation(float accuracy, float updateDistance) override;
  void StopLocation() override { locationStatus = LocationStatus::Stopped; }
  LocationStatus GetLocationStatus() override { return locationStatus; }
  Position LastPosition() override;
  bool AllowsMockLocation() override { return false; }
  std::vector<std::string> InstalledPackages() override { return {}; }

  // They are shown while the program runs on.
  void RegisterChannel(const NotificationChannel&) override {}
  void PlanNotification(const PlannedNotification& notification) override;
  void CancelNotifications() override { plans = MakeOwn<Object>(); }

  // The arguments of the command line.
  std::vector<std::string> CachedLinks() override;

 private:
  void OnDestroy() override { plans.Reset(); }

  std::string deviceId;
  LocationStatus locationStatus = LocationStatus::Stopped;
  Own<Object> plans = MakeOwn<Object>();  // ends the tasks of the planned notifications
};

}  // namespace Qel
