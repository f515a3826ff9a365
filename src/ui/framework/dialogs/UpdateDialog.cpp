#include "ui/framework/dialogs/UpdateDialog.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/ProtocolEx.h"
#include "online/platform/DeviceUtility.h"
#include "proto/enumeration.pb.h"

namespace Qel {
namespace {

const Registered<UpdateDialog, UpdateDialogPresenter> registered;

IdStaticLink StoreLink() {
  switch (ProtocolEx::GetAppType()) {
    case ::enm::APPLE: return IdStaticLink::UrlAppStore;
    case ::enm::AMAZON: return IdStaticLink::UrlAmazonAppStore;
    default: return IdStaticLink::UrlPlayStore;
  }
}

// Not loaded as RequiredMasterData: an outdated program may be refused its tables, and that failure would ask for the
// network dialog, which waits for this dialog to close.
Task<> TryToLoadLinks() {
  co_await Try(StaticLinkCatalog::I()->Load(/*useCache=*/true));
  co_await Try(ParamTextCatalog::I()->Load(TextType::TextStaticLink, /*useCache=*/true));
}

}  // namespace

Task<> OpenStore() {
  co_await TryToLoadLinks();
  const auto* link = StaticLinkCatalog::I()->FindById(StoreLink());
  const std::string url = link ? StaticLinkExt::Url(*link) : "";
  // The URL comes from the server, and any other scheme could start an arbitrary program.
  const bool isWebAddress = url.starts_with("https://") || url.starts_with("http://");
  if (!isWebAddress || !DeviceUtility::OpenBrowser(url)) Log::Warning("the store's page can't be opened");
}

void UpdateDialog::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("btnStore", btnStore);
  f("btnClose", btnClose);
}

void UpdateDialogPresenter::Setup() {
  view->btnStore->onClick.Add(this, [this] {
    if (openingStore.IsDone()) openingStore = OpenStore().EndWith(this);
  });
  view->btnClose->onClick.Add(this, [this] { CloseWith(); });
}

}  // namespace Qel
