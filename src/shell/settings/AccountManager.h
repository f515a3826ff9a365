#pragma once

#include <vector>

#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "shell/settings/Config.h"
#include "shell/settings/ConfigUtility.h"
#include "shell/settings/IConfigEventHandler.h"

namespace Qel {

// Owns the player's settings: reads them at boot, applies them to the engine, tells the listeners, and stores them.
// Whoever edits `config` calls CallConfigChangedAll, and Save when the player is done. It lives for the whole run.
class AccountManager : public Singleton<AccountManager>, public IGameSystem, public IConfigEventHandler {
 public:
  // Both do nothing while there is no AccountManager. A listener that is destroyed needn't be removed.
  static void AddConfigEventListener(Ref<IConfigEventHandler> handler);
  static void RemoveConfigEventListener(Ref<IConfigEventHandler> handler);

  static Config CreateDefaultConfig() { return ConfigUtility::CreateDefaultConfig(); }

  void Setup() override;
  bool IsReady() const override { return ready; }

  // Notifies all listeners, the most recently added first. Exceptions are logged.
  void CallConfigChangedAll();
  // Notifies one listener: at once, or as soon as the settings have been read.
  void CallConfigChanged(Ref<IConfigEventHandler> handler);
  // Writes nothing before the stored settings are read, or if they are the same.
  void Save();

  void OnConfigChanged(const Config& changed) override;

  Config config;

 private:
  void ResetQualityOnce();
  Routine TellWhenReady(Ref<IConfigEventHandler> handler);

  std::vector<Ref<IConfigEventHandler>> listeners;
  bool isSaveDataLoaded = false;
  bool ready = false;
};

}  // namespace Qel
