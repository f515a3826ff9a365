#pragma once

#include "ui/framework/widgets/PictureSlot.h"

namespace VaultData {
class Item;
}

namespace Qel {

class Button;
class FillableGraphic;
class Text;

// One vault slot: empty, locked, or with a vault and the time until it opens.
class VaultIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // No vault has the id 0: the slot is empty then, and can't be pressed.
  void Setup(int vaultId, int index, int64_t openTime);
  void SetupAsLockedSlot();

  // 0 without a vault.
  int VaultId() const { return vaultId; }

  int64_t timeOpen = 0;                                       // Unix seconds; the countdown follows a change
  Event<const ::VaultData::Item&, int, int64_t> OnPressIcon;  // the row, the slot, the opening time

 private:
  void OnCreate() override;
  void Show(bool isLocked);

  Ref<Button> button;
  PictureSlot picture;
  Ref<SceneObject> rootLocked;
  Ref<SceneObject> rootTime;  // the countdown with its gauge
  Ref<SceneObject> rootOpenable;
  Ref<Text> textTime;
  Ref<FillableGraphic> imageGauge;
  int vaultId = 0;
  int slot = 0;
};

}  // namespace Qel
