#pragma once

#include "engine/scene/Component.h"
#include "online/masterdata/MasterDataHelper.h"

namespace Qel {

class FillableGraphic;
class Text;

// Shows that something loads: with a gauge on the cover, and with a spinner that blocks all touches while a request or
// the master data is under way. UIManager owns it.
class UILoading final : public Component, public IMasterDataLoading {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // The gauge appears after `delayTime` seconds, with no progress told.
  void Open(float delayTime);
  void Close();
  bool IsLoading() const { return isLoading; }
  // Progress runs from 0 to 1. Without a value, the gauge only shows activity.
  void SetProgress(std::optional<float> fraction);
  // A download: the gauge follows it, and not the tables that load beside it. There is none while `totalBytes` is 0.
  void SetBytes(int64_t currentBytes, int64_t totalBytes);

  void OpenNetworkLoading() { Change(isNetworkLoading, true); }
  void CloseNetworkLoading() { Change(isNetworkLoading, false); }
  void OpenMasterDataLoading() override { Change(isMasterDataLoading, true); }
  void CloseMasterDataLoading() override;
  void ShowMasterDataProgress(size_t loaded, size_t total) override;
  bool BlocksInput() const { return isNetworkLoading || isMasterDataLoading; }

 private:
  void OnCreate() override;
  void Change(bool& reason, bool on);
  void ShowParts() const;

  Ref<SceneObject> rootLoading;
  Ref<FillableGraphic> imageLoadProgress;
  Ref<SceneObject> rootUnknownProgress;
  Ref<Text> textLoadProgress;
  Ref<Text> textDownloadProgress;
  Ref<SceneObject> imageBlock;
  Ref<SceneObject> rootSpinner;  // for a block without the gauge

  float delayLeft = 0;
  bool isLoading = false;
  bool isDownloading = false;
  bool isNetworkLoading = false;
  bool isMasterDataLoading = false;
};

}  // namespace Qel
