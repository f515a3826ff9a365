#pragma once

#include <vector>

#include "home/shop/PurchaseList.h"
#include "home/shop/Purchaser.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class PurchaseView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<PurchaseList> purchaseList;
  Ref<Button> btnClose;
};

// The shop: what the home server offers, for money through the platform's store or for credits. Whoever shows the
// player's money hears of a purchase from the UserManager.
class PurchasePresenter final : public AwaitUnitPresenter<PurchaseView> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  // What the store has said of itself so far.
  enum class PurchaserState { InPreparation, OnReady, OnReadyFailed };

  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  Task<> PrepareStore();
  Task<> OnReadyFailed(PurchaseReadyError error);

  Task<> OnPurchase(ShopProduct product);
  Task<bool> IsMembershipTooEarly(ShopProduct product) const;
  Task<> BuyForCredits(ShopProduct product);
  Task<> BuyFromStore(ShopProduct product);
  // Tells how a purchase from the store has ended. A product that the shop doesn't know is null.
  Task<> Conclude(ShopProduct product, PurchaseResult result);
  Task<> ConcludeLater(ShopProduct product, Task<PurchaseResult> purchase);
  // True if the player has told an age that may buy.
  Task<bool> VerifyPurchaseAge() const;
  void OnPurchaseSucceeded(ShopProduct product);

  Ref<Purchaser> purchaser;
  PurchaserState state = PurchaserState::InPreparation;
  std::vector<ShopProduct> products;  // also those that are not shown
};

}  // namespace Qel
