#include "home/inbox/VipInductionDialog.h"

#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "proto/home.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/web/SimpleWebView.h"

namespace Qel {
namespace {

const Registered<VipInductionDialogView, VipInductionDialogPresenter> registered;

using Product = ::Home::GetProduct_Product;

Task<std::optional<Product>> GetVipProduct() {
  const auto id = int(ParamAllCatalog::I()->GetByKey("VIP_ACCOUNT_01").param02());
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetProduct>(HomeRequestOption::Cancellation(), {});
  if (answer.Failed()) co_return std::nullopt;
  for (const Product& product : answer.Body().product()) {
    if (product.id() == id && product.type() == Product::TYPE_VIP) co_return product;
  }
  co_return std::nullopt;
}

}  // namespace

void VipInductionDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("bannerImage", bannerImage.image);
  f("bannerButton", bannerButton);
  f("messageText", messageText);
  f("subscribeButton", subscribeButton);
  f("cancelButton", cancelButton);
}

void VipInductionDialogPresenter::Setup() {
  view->subscribeButton->onClick.Add(this, [this] { WhileBusy(*view, Subscribe()); });
  view->cancelButton->onClick.Add(this, [this] { CloseWith(); });
  view->bannerButton->onClick.Add(this,
                                  [this] { WhileBusy(*view, WebViewHelper::ShowSimpleWebView(infoUrl, view->owner)); });
}

Task<> VipInductionDialogPresenter::Prepare() {
  const std::optional<Product> product = co_await GetVipProduct();
  if (!product) throw OpenViewCancelledException();
  infoUrl = product->infourl();
  view->bannerButton->object->SetActive(!product->bannerurl().empty());
  view->bannerImage.LoadFromWeb(product->bannerurl());
  view->messageText->SetText(
      TextOf(input ? TextUICommon::VIP_INDUCTION_EXPIRED_CONFIRM : TextUICommon::VIP_INDUCTION_EXTEND_CONFIRM));
}

Task<> VipInductionDialogPresenter::Subscribe() {
  co_await UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::SHOP, view->owner);
  CloseWith();
}

}  // namespace Qel
