#pragma once

#include "proto/tables/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class StageSelectList;

class StageSelectView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<StageSelectList> scrollView;
  Ref<Button> closeButton;
};

// The stages on which a private room can play. Answers with the chosen one's id, or 0.
class StageSelectPresenter final : public AwaitUnitPresenter<StageSelectView, Unit, int32_t> {
 public:
  void OnPressBackKey() override { CloseWith(0); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
