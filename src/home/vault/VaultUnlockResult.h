#pragma once

#include <memory>

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class DialogItemListItem;
class Text;

class VaultUnlockResultView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  PictureSlot picture;
  Ref<Text> nameText;
  Ref<DialogItemListItem> templateItem;
  Ref<Text> bonusText;
  Ref<Button> closeButton;
};

struct OpenedVault {
  int vaultId = 0;
  std::shared_ptr<const ::Home::OpenVault_Res> content;
};

// Shows what was in a vault.
class VaultUnlockResultPresenter final : public AwaitUnitPresenter<VaultUnlockResultView, OpenedVault> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
