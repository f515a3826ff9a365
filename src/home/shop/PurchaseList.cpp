/*
 * Lays out the shop's products as one list with two kinds of rows. SetProducts turns the products
 * into items, adds the headers and starts loading the banners. KindOf then tells headers from
 * products by whether the item has a product, and the row's Show draws the item. Items and rows
 * share the shop's product objects, so a purchase count changed there is seen here without
 * copying.
 */
#include "home/shop/PurchaseList.h"

#include <map>

#include "engine/format/Format.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"
#include "online/web/WebUtility.h"
#include "proto/home.pb.h"
#include "ui/framework/web/SimpleWebView.h"
#include "ui/framework/widgets/UISpriteManager.h"

namespace Qel {
namespace {

using Product = ::Home::GetProduct::Product;

const Registered<PurchaseHeaderRow, PurchaseProductRow, PurchaseList> registered;

// The server chooses how a price is written.
std::string PriceOf(const Product& product) {
  // A format that can't be applied must not break the row. A price of 1200 then shows as 1,200.
  try {
    return Format(product.priceformat(), product.price());
  } catch (const FormatError&) {
    return FormatValue(product.price(), "#,0");
  }
}

}  // namespace

void PurchaseHeaderRow::Fields(FieldVisitor& f) {
  f("txtHeader", txtHeader);
  f("imgIconVip", imgIconVip);
  f("imgIconGC", imgIconGC);
  f("imgIconDollar", imgIconDollar);
}

void PurchaseHeaderRow::Show(const PurchaseItem& item) {
  // Any type other than VIP and dollars gets the GC heading, but the GC icon below needs exactly
  // TYPE_CREDIT_CHARGED.
  txtHeader->SetText(TextOf(item.type == Product::TYPE_VIP      ? TextUIShop::SHOP_ITEM_HEADER_VIP
                            : item.type == Product::TYPE_DOLLAR ? TextUIShop::SHOP_ITEM_HEADER_DOLLAR
                                                                : TextUIShop::SHOP_ITEM_HEADER_GC));
  imgIconVip->SetActive(item.type == Product::TYPE_VIP);
  imgIconGC->SetActive(item.type == Product::TYPE_CREDIT_CHARGED);
  imgIconDollar->SetActive(item.type == Product::TYPE_DOLLAR);
}

void PurchaseProductRow::Fields(FieldVisitor& f) {
  f("btnSubmit", btnSubmit);
  f("btnBanner", btnBanner);
  f("imgBanner", imgBanner.image);
  f("imgBannerDetail", imgBannerDetail);
  f("imgItem", imgItem.image);
  f("txtItemCount", txtItemCount);
  f("txtName", txtName);
  f("txtDescription", txtDescription);
  f("txtBtnCaption", txtBtnCaption);
  f("txtBtnPaid", txtBtnPaid);
  f("imgBtnPriceIcon", imgBtnPriceIcon.image);
  f("txtBtnPrice", txtBtnPrice);
}

void PurchaseProductRow::OnCreate() {
  // The product is read at the press, so this one handler serves whichever product the row shows
  // by then.
  btnBanner->onClick.Add(this, [this] { WebViewHelper::ShowSimpleWebView(product->infourl()).Ignore(); });
}

void PurchaseProductRow::Show(const PurchaseItem& item) {
  // Set first, because ShowContent, ShowPrice and the banner's handler read the product from here.
  product = item.product;
  btnBanner->object->SetActive(!product->bannerurl().empty());
  // A banner without a page stays visible but can't be pressed.
  btnBanner->SetInteractable(!product->infourl().empty());
  // Without Clear, a row that is used again would keep the picture of the product before.
  item.banner ? imgBanner.Show(item.banner) : imgBanner.Clear();
  imgBannerDetail->SetActive(!product->infourl().empty());
  txtName->SetText(product->name());
  txtDescription->SetText(product->description());
  txtBtnCaption->SetText(product->buttoncaption());
  ShowContent();
  ShowPrice();
}

void PurchaseProductRow::ShowContent() {
  const std::string amount = FormatValue(product->param1(), "#,0");
  switch (product->type()) {
    case Product::TYPE_CREDIT_CHARGED:
      imgItem.Show(UISpriteManager::LoadCreditWithGoldIconSprite(product->bonusdollarimageno(), /*isSmall=*/false));
      txtItemCount->SetText(amount + " GC");
      break;
    case Product::TYPE_VIP:
      imgItem.Show(UISpriteManager::LoadVipIconSprite(/*isSmall=*/false));
      txtItemCount->SetText(TextOf(TextUICommon::ITEM_VIP_COUNT, amount));
      break;
    case Product::TYPE_DOLLAR:
      imgItem.Show(UISpriteManager::LoadDollarIconSprite(/*isSmall=*/false));
      txtItemCount->SetText("＄" + amount);
      break;
    // For an unlisted type, this removes what the row's last product left behind.
    default: imgItem.Clear(); txtItemCount->SetText("");
  }
}

void PurchaseProductRow::ShowPrice() {
  // Every payment but PAYMENT_IAP gets the credit icon, while the paid mark needs
  // PAYMENT_CREDIT_CHARGED.
  const bool costsCredits = product->payment() != Product::PAYMENT_IAP;
  txtBtnPrice->SetText(PriceOf(*product));
  txtBtnPaid->SetActive(product->payment() == Product::PAYMENT_CREDIT_CHARGED);
  imgBtnPriceIcon.image->object->SetActive(costsCredits);
  if (costsCredits) imgBtnPriceIcon.Show(UISpriteManager::LoadCreditIconSprite(/*isSmall=*/true));
}

void PurchaseList::SetProducts(const std::vector<ShopProduct>& products) {
  std::map<std::string, Task<AssetRef<Sprite>>> banners;
  std::vector<PurchaseItem> items;
  for (const ShopProduct& product : products) {
    // Only the last item is compared, so a type that comes back later gets another header: VIP,
    // VIP, DOLLAR, VIP makes 3 headers and 4 products.
    if (items.empty() || items.back().type != product->type()) items.push_back({product->type()});
    const std::string& url = product->bannerurl();
    // Products with the same banner address share one download.
    if (!url.empty() && !banners.contains(url)) banners[url] = WebUtility::LoadSprite(url, /*useCache=*/false);
    // For an empty address, banners[url] adds an empty task, which Show takes as no banner.
    items.push_back({product->type(), product, banners[url]});
  }
  SetRows(std::move(items));
}

}  // namespace Qel
