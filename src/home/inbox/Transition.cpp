#include "home/inbox/Transition.h"

#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/web/WebUtility.h"
#include "proto/home.pb.h"
#include "ui/framework/manager/ModalLayer.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {

using ::Home::GetInformation;

template <class Record>
Transition TransitionOf(const Record& record) {
  if (record.has_transitionui())
    return {.screen = record.transitionui() == GetInformation::SHOP ? HomeUI::SHOP : HomeUI::GACHA_SELECT};
  const bool opensBrowser = record.transitiontype() == GetInformation::BROWSER;
  if (!opensBrowser && record.transitiontype() != GetInformation::WEBVIEW) return {};
  return {.url = WebUtility::GetWebURL(record.transitionurl()), .opensBrowser = opensBrowser};
}

template Transition TransitionOf(const GetInformation::News&);
template Transition TransitionOf(const GetInformation::RotationBanner&);

Task<> Follow(Transition transition, UIOwner owner) {
  const Ref<ILinkOpener> opener = StaticLinkCatalog::I()->opener;
  if (transition.screen) {
    co_await UIManagerExtension::ShowUntilClosed<Presenter>(
        UI::Canvas::Modal, *transition.screen, owner, [](const Presenter& screen) {
          // A menu of the footer lies under all others, but here it has to be above the news.
          if (const Ref<ModalLayer> layer = screen.object->Get<ModalLayer>()) layer->layerNo = -1;
        });
  } else if (opener && transition.opensBrowser) {
    opener->OpenBrowser(transition.url);
  } else if (opener && transition) {
    co_await opener->ShowSimpleWebView(transition.url);
  }
}

}  // namespace Qel
