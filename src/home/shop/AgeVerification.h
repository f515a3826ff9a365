#pragma once

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

class AgeVerificationDialog final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Button> Under16Button;
  Ref<Button> Under20Button;
  Ref<Button> UnlimitedButton;
  Ref<Button> CloseButton;
};

// Asks for the player's age before a purchase. The answer is PURCHASE_AGE_NONE if they go back.
class AgeVerificationPresenter final : public AwaitUnitPresenter<AgeVerificationDialog, Unit, ::enm::PurchaseAge> {
 public:
  void OnPressBackKey() override;

 private:
  void Setup() override;
};

class AgeConfirmDialog final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Text> PurchaseablePriceText;
  Ref<Button> YesButton;
  Ref<Button> NoButton;
};

// Shows what a player of that age may spend in a month, and asks whether the age is right.
class AgeConfirmPresenter final : public AwaitUnitPresenter<AgeConfirmDialog, ::enm::PurchaseAge, bool> {
 public:
  void OnPressBackKey() override { CloseWith(false); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
