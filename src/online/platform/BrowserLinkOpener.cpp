#include "engine/base/Log.h"
#include "engine/scene/Component.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/platform/DeviceUtility.h"

namespace Qel {

// Opens the game's fixed links in the system's browser: also those that are meant for a web view, as a desktop has
// none. It is part of the first scene.
class BrowserLinkOpener final : public Component, public ILinkOpener {
 public:
  // Returns at once, because there is no way to know when the page is closed.
  Task<> ShowSimpleWebView(std::string url) override {
    OpenBrowser(url);
    return {};
  }
  void OpenBrowser(const std::string& url) override {
    if (!DeviceUtility::OpenBrowser(url)) Log::Warning("a link can't be opened: no browser was started");
  }

 private:
  void OnCreate() override { StaticLinkCatalog::I()->opener = this; }
};

const Registered<BrowserLinkOpener> registered;

}  // namespace Qel
