/*
 * Builds the first settings record of a device in three steps, each of which may overrule the one
 * before. The values of the default asset come first, then a fixed step for software rendering,
 * and last the lowest step for weak models. SetDefaultValue can also be used by itself on an
 * existing record, where it changes two fields or none.
 */
#include "shell/settings/ConfigUtility.h"

#include <charconv>

#include "engine/assets/BuiltinAssets.h"
#include "engine/assets/Settings.h"
#include "engine/base/Log.h"
#include "engine/gpu/GlDevice.h"
#include "engine/platform/Platform.h"

namespace Qel::ConfigUtility {
namespace {

constexpr const char* PathDefaultConfig = "System/DefaultConfig Android.asset";
constexpr unsigned LastWeakPhoneGeneration = 10;

// Assigning this to a plain Config copies just the Config part and leaves the Asset part behind.
struct DefaultConfig : Asset, Config {};

const RegisteredSettings<DefaultConfig> registered;

bool IsWeak(std::string_view model) {
  constexpr std::string_view Phone = "iPhone";
  if (model.find("Amazon KF") != model.npos) return true;
  const size_t start = model.find(Phone);
  if (start == model.npos) return false;
  model.remove_prefix(start + Phone.size());
  unsigned generation = 0;
  // Parsing stops at the first character that is no digit: "iPhone9,3" gives 9 and is weak,
  // "iPhone14,2" gives 14 and isn't. Without a number, or with one too large for the type, the
  // model doesn't count as weak.
  const bool isNumber = std::from_chars(model.begin(), model.end(), generation).ec == std::errc();
  return isNumber && generation <= LastWeakPhoneGeneration;
}

}  // namespace

Config CreateDefaultConfig() {
  Config config;
  try {
    config = *BuiltinAssets::I()->LoadNow<DefaultConfig>(PathDefaultConfig);
  } catch (const AssetError&) {
    Log::Failure("the default settings");
  }
  if (IsSoftwareRenderer()) {
    config.quality.level = Config::Quality::Level::Lv2;
    config.resolution.level = Config::Resolution::Level::Medium;
  }
  // Last, so that a weak device with a software renderer ends at Lv1 and Low, not at Lv2 and
  // Medium.
  SetDefaultValue(config, Platform::I()->device->DeviceModel());
  return config;
}

void SetDefaultValue(Config& config, std::string_view deviceModel) {
  if (!IsWeak(deviceModel)) return;
  config.quality.level = Config::Quality::Level::Lv1;
  config.resolution.level = Config::Resolution::Level::Low;
}

}  // namespace Qel::ConfigUtility
