#pragma once

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class Text;

class VipInductionDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  PictureSlot bannerImage;
  Ref<Button> bannerButton;
  Ref<Text> messageText;
  Ref<Button> subscribeButton;
  Ref<Button> cancelButton;
};

// Offers a new membership to whoever has lost theirs, if the input is true, or is about to lose it. It doesn't open if
// the shop has none.
class VipInductionDialogPresenter final : public AwaitUnitPresenter<VipInductionDialogView, bool> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  void Setup() override;
  Task<> Prepare() override;
  Task<> Subscribe();

  std::string infoUrl;
};

}  // namespace Qel
