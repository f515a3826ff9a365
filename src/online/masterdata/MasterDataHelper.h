#pragma once

#include "engine/object/Service.h"
#include "online/masterdata/LoadSets.h"

namespace Qel {

// What a load needs of the loading screen. An Object that is one puts itself into MasterDataHelper::indicator.
class IMasterDataLoading {
 public:
  // A flag, not a count: loads that overlap share the indicator, and the first to end hides it.
  virtual void OpenMasterDataLoading() = 0;
  virtual void CloseMasterDataLoading() = 0;
  // How many catalogues of the set are in. A retry counts from 0 again.
  virtual void ShowMasterDataProgress(size_t loaded, size_t total) = 0;

 protected:
  ~IMasterDataLoading() = default;
};

// How a load of master data treats the player and its caller.
struct MasterDataLoadOptions {
  bool showUi = false;  // shows the progress, and the retry dialog after a failure
  bool throws = false;  // a failure is thrown; without this, the result is false
};

// Loads catalogues in bulk, and decides what a failure means for the player. It lives for the run.
class MasterDataHelper final : public Service<MasterDataHelper> {
 public:
  // Fetches the set three at a time, and returns true when all are in.
  //   maintenance             its dialog, then the reboot; then as the last line
  //   failure with `showUi`   the retry dialog, and the whole set again, for as long as it takes
  //   failure without         it is thrown with `throws`, or else the result is false
  Task<bool> Load(LoadSet set, MasterDataLoadOptions options);

  Task<bool> LoadOnStartIntroduction() { return Load(LoadSets::Introduction(), {.showUi = true, .throws = true}); }
  Task<bool> LoadOnStartHome() { return Load(LoadSets::Home(), {.showUi = true}); }
  Task<bool> LoadOnStartBattle(MasterDataLoadOptions options) { return Load(LoadSets::Battle(), options); }
  Task<bool> LoadOnStartTutorialBattle(MasterDataLoadOptions options) {
    return Load(LoadSets::TutorialBattle(), options);
  }

  // Removes every local copy. The rows in memory stay.
  void DeleteAllMasterData();

  Ref<IMasterDataLoading> indicator;  // may be empty

 private:
  Task<> LoadInChunks(bool showUi, LoadSet set);
};

}  // namespace Qel
