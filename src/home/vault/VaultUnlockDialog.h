#pragma once

#include "ui/framework/screens/AwaitPresenter.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class Text;

class VaultUnlockDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  PictureSlot picture;
  Ref<Text> nameText;
  Ref<Text> timeText;
  Ref<Text> priceText;
  Ref<Text> ownedText;
  Ref<Button> unlockButton;
  Ref<Button> cancelButton;
};

struct WaitingVault {
  int vaultId = 0;
  int64_t timeOpen = 0;  // Unix seconds
};

struct VaultUnlockChoice {
  bool doUnlock = false;
  int64_t price = 0;  // in credits
};

// Offers to open a vault before its time, at a price that falls while the player looks at it.
class VaultUnlockDialogPresenter final
    : public AwaitUnitPresenter<VaultUnlockDialogView, WaitingVault, VaultUnlockChoice> {
 public:
  void FrameStep() override;
  void OnPressBackKey() override { CloseWith({}); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  int64_t Price() const;
};

}  // namespace Qel
