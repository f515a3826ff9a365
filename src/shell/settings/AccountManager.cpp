/*
 * Keeps one Config for the program and passes it by reference to whoever listens. Setup reads it,
 * applies it to the engine and only then sets `ready`; a notification requested earlier waits in a
 * routine that checks once per frame. The manager is a listener too, so an edit reaches the engine
 * by the same path as it reaches the others. Changing `config` alone has no effect until the
 * listeners are called.
 */
#include "shell/settings/AccountManager.h"

#include <ranges>

#include "core/helpers/Collections.h"
#include "engine/app/Screen.h"
#include "engine/base/Log.h"
#include "engine/scene/Routine.h"
#include "engine/storage/Preferences.h"
#include "shell/GameManager.h"
#include "shell/settings/GraphicsSettings.h"
#include "shell/settings/QualityLevelSettings.h"
#include "shell/storage/LocalSaveData.h"

namespace Qel {
namespace {

constexpr std::string_view SaveDataKeyConfig = "config";
constexpr std::string_view SaveDataKeyConfigReset = "config_reset";

const Registered<AccountManager> registered;

// Catches everything, so that one failing listener doesn't keep the others from being told, or
// Setup from finishing.
void Tell(IConfigEventHandler& handler, const Config& config) {
  try {
    handler.OnConfigChanged(config);
  } catch (...) {
    Log::Failure(ObjectOf(&handler)->Describe());
  }
}

}  // namespace

void AccountManager::AddConfigEventListener(Ref<IConfigEventHandler> handler) {
  const Ref<AccountManager> manager = I();
  if (!manager) return;
  // Destroyed listeners leave empty references behind, which are dropped here.
  std::erase(manager->listeners, nullptr);
  manager->listeners.push_back(handler);
}

void AccountManager::RemoveConfigEventListener(Ref<IConfigEventHandler> handler) {
  if (!IsValid()) return;
  auto& listeners = I()->listeners;
  // Erases one entry only, so a handler that was added twice must be removed twice.
  if (const auto found = std::ranges::find(listeners, handler); found != listeners.end()) listeners.erase(found);
}

void AccountManager::Setup() {
  config = LoadFromPreferences(SaveDataKeyConfig, CreateDefaultConfig());
  // Must come before ResetQualityOnce, whose Save would otherwise write nothing.
  isSaveDataLoaded = true;
  ResetQualityOnce();
  // Applies the settings to the engine only. Listeners that were added earlier aren't told here.
  Tell(*this, config);
  listeners.push_back(this);
  Screen::I()->reshaped.Add(
      this, [this] { GraphicsSettings::AdjustResolution(GraphicsSettings::CurrentResolutionType(config)); });
  ready = true;
}

// Settings saved before this key was introduced may name a quality that is too high for the device.
void AccountManager::ResetQualityOnce() {
  const Ref<Preferences> preferences = Preferences::I();
  if (preferences->GetInteger(SaveDataKeyConfigReset) != 0) return;
  preferences->SetInteger(SaveDataKeyConfigReset, 1);  // set first, so that one write saves both
  // With nothing stored, the defaults are in use and needn't be lowered. The mark above is set all
  // the same, so settings saved later are never reset.
  if (!preferences->Has(SaveDataKeyConfig)) return;
  config.quality.level = Config::Quality::Level::Lv1;
  Save();
}

void AccountManager::Save() {
  if (isSaveDataLoaded) WriteToPreferences(SaveDataKeyConfig, ToJson(config));
}

void AccountManager::CallConfigChangedAll() {
  const std::vector<Ref<IConfigEventHandler>> called = listeners;  // a listener may add and remove others
  for (const Ref<IConfigEventHandler>& handler : called | std::views::reverse) {
    // Skips a listener that an earlier one has removed during this round. One that is added during
    // the round isn't in the copy, and is first told in the next.
    if (Contains(listeners, handler)) CallConfigChanged(handler);
  }
}

void AccountManager::CallConfigChanged(Ref<IConfigEventHandler> handler) {
  if (!ready) return Run(TellWhenReady(handler)).Ignore();
  // The handler may have been destroyed while the routine waited.
  if (handler) Tell(*handler, config);
}

Routine AccountManager::TellWhenReady(Ref<IConfigEventHandler> handler) {
  while (!ready) co_yield Yield::Frame{};
  CallConfigChanged(handler);
}

void AccountManager::OnConfigChanged(const Config& changed) {
  // One row of the table decides the engine's level, the physics step and the camera's effects, so
  // these change together.
  const QualityLevelRow& row = changed.quality.CurrentSetting();
  RenderQuality::Current() = row.engineQualityLevel;
  Time::SetFixedDelta(row.physics.fixedTimestep);
  // The camera that clears the screen does the antialiasing, so the interface's cameras need no settings.
  if (Camera* camera = Reach(GameManager::I(), &GameManager::mainCamera)) {
    camera->postProcessing = row.postProcess.enablePostProcess;
    camera->antiAliasing = row.postProcess.antialiasingMode;
  }
  GraphicsSettings::AdjustResolution(GraphicsSettings::CurrentResolutionType(changed));
}

}  // namespace Qel
