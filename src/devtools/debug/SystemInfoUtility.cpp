/*
 * Gathers facts about the build and the device into one text. Dump first takes the device's
 * properties as a sorted map, then measures their names, then appends the two versions, the
 * properties and, if asked, the texture formats. Nothing is kept between calls, so the battery
 * level is read anew for each dump. The platform's device and the built-in assets must be there
 * before the call.
 */
#include "devtools/debug/SystemInfoUtility.h"

#include <map>
#include <thread>

#include <fmt/format.h>

#include "engine/assets/AssetReader.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/EnumName.h"
#include "engine/gpu/GlDevice.h"
#include "engine/platform/Platform.h"
#include "shell/Version.h"

namespace Qel::SystemInfoUtility {
namespace {

// The map sorts by name, so the order of the entries below doesn't affect the dump. The keys are
// views of string literals and so stay valid in the returned map.
std::map<std::string_view, std::string> DeviceProperties() {
  IDeviceBridge& device = *Platform::I()->device;
  const BatteryReading battery = device.Battery();
  return {
      {"batteryLevel", fmt::format("{}", battery.level)},
      {"batteryStatus", std::string(NameOf(battery.status))},
      {"deviceModel", device.DeviceModel()},
      {"deviceName", device.DeviceName()},
      {"deviceUniqueIdentifier", device.DeviceId()},
      {"graphicsDeviceName", GraphicsDeviceName()},
      {"graphicsMemorySize", fmt::format("{}", device.GraphicsMemory())},
      {"operatingSystem", device.OperatingSystem()},
      {"processorCount", fmt::format("{}", std::thread::hardware_concurrency())},
      {"systemMemorySize", fmt::format("{}", device.SystemMemory())},
  };
}

}  // namespace

std::string Dump(DumpOptions options) {
  const std::map<std::string_view, std::string> properties = DeviceProperties();
  size_t width = 0;
  // With align, the width is that of "deviceUniqueIdentifier", 22, and "App Version" gets 11
  // spaces in front. Without it the width stays 0, which pads nothing.
  for (const auto& [name, value] : properties) width = std::max(width, options.align ? name.size() : 0);

  std::string dump;
  const auto add = [&](std::string_view label, std::string_view value) {
    dump += fmt::format("{:>{}} : {}\n", label, width, value);
  };
  const AssetRef<TextAsset> version = BuiltinAssets::I()->LoadNow<TextAsset>("Build/version.txt");
  // A version file that can't be loaded leaves the value empty, but the line is still there.
  add("App Version", version ? version->Text() : "");
  add("Qel Version", AppVersion());  // the engine is released with the game
  for (const auto& [name, value] : properties) add(name, value);
  if (options.includeSupportedTextureFormat) {
    // The engine has no format that a device may lack.
    add("supported render texture", "Rgba8, Rgba16F, Depth");
    add("supported texture", "Rgba8, Alpha8, Rgba16F, Depth");
  }
  return dump;
}

}  // namespace Qel::SystemInfoUtility
