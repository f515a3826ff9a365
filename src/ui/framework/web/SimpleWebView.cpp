/*
 * Shows web content in a modal view and opens links for StaticLinkCatalog. An address is completed
 * by WebUtility, travels as SimpleWebContent to the presenter, and is handed to the view's WebPage
 * in Prepare. LinkOpener is the catalog's way in, and leads either to that view or to the device's
 * browser.
 */
#include "ui/framework/web/SimpleWebView.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/PointerEvent.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/net/NetworkConfig.h"
#include "online/platform/DeviceUtility.h"
#include "online/web/WebUtility.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/web/WebPage.h"

namespace Qel {
namespace {

// Opens the game's fixed links. It is part of the first scene.
class LinkOpener final : public Component, public ILinkOpener {
 public:
  Task<> ShowSimpleWebView(std::string url) override { return WebViewHelper::ShowSimpleWebView(std::move(url)); }
  void OpenBrowser(const std::string& url) override {
    // The browser takes a moment to cover the game, and a double tap would open the page twice.
    if (Time::Now() < takesLinksFrom) return;
    // Set before the attempt, so taps are ignored for this time even if no browser starts.
    takesLinksFrom = Time::Now() + DoubleTapSeconds;
    if (!DeviceUtility::OpenBrowser(url)) Log::Warning("a link can't be opened: no browser was started");
  }

 private:
  void OnCreate() override { StaticLinkCatalog::I()->opener = this; }

  double takesLinksFrom = 0;
};

const Registered<LinkOpener, SimpleWebView, SimpleWebPresenter> registered;

}  // namespace

void SimpleWebView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("page", page);
  f("imgBackground", imgBackground);
  f("imgBackgroundSmartphone", imgBackgroundSmartphone);
  f("btnClose", btnClose);
  f("btnCloseSmartphone", btnCloseSmartphone);
}

// Just one of the two frames is active at a time, together with its own close button.
void SimpleWebView::SetSmartphoneMode(bool isSmartphoneMode) const {
  imgBackground->SetActive(!isSmartphoneMode);
  btnClose->object->SetActive(!isSmartphoneMode);
  imgBackgroundSmartphone->SetActive(isSmartphoneMode);
  btnCloseSmartphone->object->SetActive(isSmartphoneMode);
}

void SimpleWebPresenter::Setup() {
  view->SetSmartphoneMode(DialogHelper::SmartphoneMode());
  // Both buttons are connected whatever the mode is, as the inactive one can't be pressed. They
  // close the view just as the back key does.
  for (const Ref<Button>& close : {view->btnClose, view->btnCloseSmartphone}) {
    close->onClick.Add(this, [this] { CloseWith(); });
  }
}

Task<> SimpleWebPresenter::Prepare() {
  if (input.url.empty()) {
    // HTML given as text has no address of its own, so this one serves as the base for its
    // relative links and pictures.
    view->page->LoadHTML(input.html, NetworkConfig::I()->WebViewURI());
  } else {
    view->page->LoadURL(input.url);
  }
  // The page fetches by itself, and the view doesn't wait here for the network.
  return {};
}

Task<> WebViewHelper::ShowSimpleWebView(SimpleWebContent content, UIOwner owner) {
  co_await UIManagerExtension::Show<SimpleWebPresenter>(UI::Canvas::Modal, HomeUI::SIMPLE_WEB_VIEW, owner,
                                                        std::move(content));
}

Task<> WebViewHelper::ShowSimpleWebView(std::string url, UIOwner owner) {
  // Prepare takes an empty address to mean that `html` is to be shown, so such a call ends before
  // it gets there.
  if (url.empty()) co_return;
  // Only this overload completes the address; one passed inside a SimpleWebContent is loaded as it
  // is.
  co_await ShowSimpleWebView(SimpleWebContent{.url = WebUtility::GetWebURL(std::move(url))}, owner);
}

}  // namespace Qel
