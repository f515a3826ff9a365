#pragma once

#include <memory>

#include "proto/Forward.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class Text;

// The shop keeps these, and counts each purchase in them.
using ShopProduct = std::shared_ptr<::Home::GetProduct_Product>;

// A product, or the header above those of one type.
struct PurchaseItem {
  ::Home::GetProduct_Product_Type type;
  ShopProduct product;            // null for a header
  Task<AssetRef<Sprite>> banner;  // empty without one. Loaded once, however often its row scrolls into view
};

class PurchaseRow : public Component {
 public:
  virtual void Show(const PurchaseItem& item) = 0;
};

class PurchaseHeaderRow final : public PurchaseRow {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const PurchaseItem& item) override;

 private:
  Ref<Text> txtHeader;
  Ref<SceneObject> imgIconVip;
  Ref<SceneObject> imgIconGC;
  Ref<SceneObject> imgIconDollar;
};

class PurchaseProductRow final : public PurchaseRow {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const PurchaseItem& item) override;
  const ShopProduct& Product() const { return product; }

  Ref<Button> btnSubmit;

 private:
  void OnCreate() override;
  void ShowContent();
  void ShowPrice();

  Ref<Button> btnBanner;
  PictureSlot imgBanner;
  Ref<SceneObject> imgBannerDetail;  // tells that the banner leads to a page
  PictureSlot imgItem;
  Ref<Text> txtItemCount;
  Ref<Text> txtName;
  Ref<Text> txtDescription;
  Ref<Text> txtBtnCaption;
  Ref<SceneObject> txtBtnPaid;  // only bought credits count
  PictureSlot imgBtnPriceIcon;
  Ref<Text> txtBtnPrice;

  ShopProduct product;
};

class PurchaseList final : public RowList<PurchaseItem, PurchaseRow> {
 public:
  // In the order given, with a header before each run of one type.
  void SetProducts(const std::vector<ShopProduct>& products);

 private:
  int KindOf(const PurchaseItem& item) const override { return item.product ? 1 : 0; }
};

}  // namespace Qel
