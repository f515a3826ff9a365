/*
 * Answers what a game asks of its device with what a Linux desktop has: system calls, environment
 * variables, files under /sys and helper programs. The options for model, battery and position
 * take precedence over the machine's own values, so a desktop can pass for a phone. Whether the
 * location is permitted, enabled and running all follows from the same position text. Prompts and
 * planned notifications run as tasks tied to an owner object, and end with it.
 */
#include "engine/platform/desktop/DesktopBridge.h"

#include <sys/sysinfo.h>
#include <sys/utsname.h>

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/input/Clipboard.h"
#include "engine/platform/Platform.h"
#include "engine/platform/desktop/Identifier.h"
#include "engine/platform/desktop/Launch.h"
#include "engine/storage/Files.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

Option device("device", "MODEL", "pass for this phone or tablet, and start from its default settings");
Option battery("battery", "PERCENT", "pass for a device with this much left; 40+ is charging");
Option position("position", "LATITUDE,LONGITUDE", "pass for a device that is there, and not in Tokyo; empty for none");

utsname System() {
  utsname system{};
  uname(&system);
  return system;
}

// Gives an empty string if ReadFile returns nothing, which Battery takes as having no battery.
// Without a line break, find returns npos and the whole text is kept.
std::string FirstLine(const std::filesystem::path& file) {
  const Bytes bytes = ReadFile(file).value_or(Bytes());
  const std::string_view text = AsText(bytes);
  return std::string(text.substr(0, text.find('\n')));
}

// A desktop can't tell where it is, but a transfer needs a place.
std::string Place() { return position.Text("35.66,139.7"); }

BatteryReading ReadingOf(int percent, BatteryReading::Status status) {
  return {.level = float(std::clamp(percent, 0, 100)) / 100, .status = status};
}

// As a short notification, in which markup is not interpreted.
void Notify(const std::string& title, const std::string& text = {}) {
  // The "--" ends the options, so a title such as "-5 coins" is shown and not parsed as one.
  std::vector<std::string> words{
      "notify-send", "--transient", "--expire-time=2000", "--app-name=" + Application::I()->title, "--", title};
  if (!text.empty()) words.push_back(text);
  Launch(std::move(words));
}

// Takes the notification by value, since the task goes on after PlanNotification has returned and
// the caller's object may be gone.
Task<> NotifyLater(PlannedNotification notification) {
  co_await Delay(double(notification.delay.count()));
  Log::Info("notification: {}: {}", notification.title, notification.text);
  Notify(notification.title, notification.text);
}

// Callers expect the pause and resume that a phone's permission prompt causes.
Task<> PassPrompt() {
  // Puts the pause off to a later frame, so that RequestPermissions returns first and its caller
  // can begin to wait for the resume.
  co_await NextFrame();
  Application::I()->pausedChanged(true);
  Application::I()->pausedChanged(false);
}

}  // namespace

std::string DesktopBridge::DeviceId() {
  // Held in memory too, so the id stays the same for this run even if its file can't be written.
  if (deviceId.empty()) deviceId = PersistentIdentifier("device_id");
  return deviceId;
}

std::string DesktopBridge::DeviceName() { return Utf8::Repaired(System().nodename); }

std::string DesktopBridge::DeviceModel() {
  const utsname system = System();
  return Utf8::Repaired(device.Text(fmt::format("{} {}", system.sysname, system.machine)));
}

std::string DesktopBridge::OperatingSystem() {
  const utsname system = System();
  return Utf8::Repaired(fmt::format("{} {}", system.sysname, system.release));
}

std::string DesktopBridge::SystemLanguage() {
  constexpr std::pair<std::string_view, std::string_view> Names[] = {
      {"de", "German"},   {"en", "English"}, {"es", "Spanish"},    {"fr", "French"},  {"it", "Italian"},
      {"ja", "Japanese"}, {"ko", "Korean"},  {"pt", "Portuguese"}, {"ru", "Russian"}, {"zh", "Chinese"}};
  std::string_view locale;  // such as "ja_JP.UTF-8"
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    // The first variable that is set and not empty wins, in the usual order of precedence. With
    // LC_ALL unset, LC_MESSAGES empty and LANG "ja_JP.UTF-8", the result is "Japanese"; a locale
    // of "C" matches no pair and gives "Unknown".
    if (const char* value = std::getenv(variable); value && locale.empty()) locale = value;
  }
  const auto* name =
      std::ranges::find(Names, locale.substr(0, 2), &std::pair<std::string_view, std::string_view>::first);
  return std::string(name == std::end(Names) ? "Unknown" : name->second);
}

void DesktopBridge::RequestPermissions(const std::vector<std::string>&) { PassPrompt().EndWith(this).Ignore(); }

bool DesktopBridge::OpenAddress(const std::string& address, const std::string&) {
  // What is launched is the form that AsWebAddress returns, not the caller's text. A false result
  // means either that the address was refused here or that Launch reported failure.
  const std::optional<std::string> safe = AsWebAddress(address);
  if (!safe) {
    Log::Warning("an address is not opened, as it is no web address");
    return false;
  }
  return Launch({"xdg-open", *safe});
}

void DesktopBridge::Vibrate(std::chrono::milliseconds duration) {
  Log::Debug("a phone would vibrate for {} ms", duration.count());
}

void DesktopBridge::ShowToast(const std::string& text) {
  Log::Info("toast: {}", text);
  // A listener takes the toast over entirely; the desktop notification appears only when nobody
  // listens, so a toast isn't shown twice.
  if (const auto& drawToast = Platform::I()->drawToast; drawToast.ListenerCount() > 0) return drawToast(text);
  Notify(text);
}

bool DesktopBridge::HasPermission(std::string_view permission) {
  return permission == Permission::Microphone || (permission == Permission::Location && !Place().empty());
}

void DesktopBridge::SetDisplayAwake(bool isAwake) {
  Log::Debug("a phone's display would {}", isAwake ? "stay on" : "go dark again when nobody touches it");
}

void DesktopBridge::Share(const std::string& text, const std::string& link) {
  const std::string words = link.empty() ? text : text + "\n" + link;
  Clipboard::Set(words);
  ShowToast(words);
}

BatteryReading DesktopBridge::Battery() {
  using enum BatteryReading::Status;
  if (battery) {
    const std::string text = battery.Text();
    // atoi stops at the plus sign: "80+" gives 80, so a level of 0.8 and Charging, while "80"
    // gives Discharging. Text that doesn't start with a number counts as 0, and ReadingOf clamps
    // values beyond 0 to 100.
    return ReadingOf(std::atoi(text.c_str()), text.ends_with('+') ? Charging : Discharging);
  }
  const std::filesystem::path supply = "/sys/class/power_supply/BAT0";
  const std::string percent = FirstLine(supply / "capacity");
  // A machine without this battery gets the default reading, a level of -1 and Unknown, rather
  // than an empty battery at 0.
  if (percent.empty()) return {};
  const std::string status = FirstLine(supply / "status");
  return ReadingOf(std::atoi(percent.c_str()), status == "Charging"      ? Charging
                                               : status == "Discharging" ? Discharging
                                               : status == "Full"        ? Full
                                                                         : Unknown);
}

int DesktopBridge::SystemMemory() {
  struct sysinfo system{};
  sysinfo(&system);
  // totalram counts units of mem_unit bytes, and is widened before the product so that it can't
  // overflow a 32-bit long. 16,777,216,000 bytes give 16777. If sysinfo fails, the zeroed struct
  // gives 0, which callers read as unknown.
  return int(uint64_t(system.totalram) * system.mem_unit / 1'000'000);
}

bool DesktopBridge::IsLocationEnabled() { return !Place().empty(); }

void DesktopBridge::StartLocation(float, float) {
  locationStatus = IsLocationEnabled() ? LocationStatus::Running : LocationStatus::Failed;
}

Position DesktopBridge::LastPosition() {
  Position place;
  // Both numbers must parse: "35.66" alone yields one, and the result is then 0, 0 and not half a
  // position.
  if (std::sscanf(Place().c_str(), "%lf,%lf", &place.latitude, &place.longitude) != 2) return {};
  return place;
}

void DesktopBridge::PlanNotification(const PlannedNotification& notification) {
  // The task is tied to the current plans object. CancelNotifications replaces that object, which
  // ends the waiting tasks and leaves later plans unaffected.
  NotifyLater(notification).EndWith(plans.Get()).Ignore();
}

std::vector<std::string> DesktopBridge::CachedLinks() { return Application::I()->arguments; }

}  // namespace Qel
