#pragma once

#include "engine/platform/IDeviceBridge.h"

namespace Qel {

// The device bridge for a Linux desktop. Each profile counts as a separate device.
class DesktopBridge : public IDeviceBridge {
 public:
  std::string DeviceId() override;
  std::string DeviceName() override;
  // What --device names, else the system and its processor.
  std::string DeviceModel() override;

  // A desktop shows no permission prompts: the microphone is always allowed, and there is no location.
  bool HasPermission(std::string_view permission) override { return permission == Permission::Microphone; }
  bool ShouldShowRationale(std::string_view) override { return false; }
  void RequestPermissions(const std::vector<std::string>& permissions) override;

  // Only web addresses, and always in the browser.
  bool OpenAddress(const std::string& address, const std::string& package) override;
  void Vibrate(std::chrono::milliseconds duration) override;
  // As a short notification.
  void ShowToast(const std::string& text) override;

  // The arguments of the command line.
  std::vector<std::string> CachedLinks() override;

 private:
  std::string deviceId;
};

}  // namespace Qel
