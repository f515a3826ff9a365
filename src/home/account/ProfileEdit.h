#pragma once

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class ProfileForm;

class ProfileEditView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<ProfileForm> form;
  Ref<Button> OKButton;
  Ref<Button> CancelButton;
};

// Changes the player's name and icon. A name is free once in a while, and costs bought credits in between.
class ProfileEditPresenter final : public AwaitUnitPresenter<ProfileEditView> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  Task<> ProcessChangeProfile();

  // As the server had it when the screen opened.
  std::string nameBefore;
  int32_t iconBefore = 0;
  int64_t lastNameChange = 0;  // in Unix seconds; 0 for never
};

}  // namespace Qel
