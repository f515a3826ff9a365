/*
 * Turns the target of a news entry or a banner into a Transition, which holds either a screen of
 * the game or a web page, and opens it. Targets that are not known here become an empty
 * Transition, and Follow then opens nothing.
 */
#include "home/inbox/Transition.h"

#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/web/WebUtility.h"
#include "proto/home.pb.h"
#include "ui/framework/manager/ModalLayer.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {

using ::Home::GetInformation;

namespace {

Transition ToScreen(GetInformation::TransitionUi screen) {
  switch (screen) {
    case GetInformation::SHOP: return {.screen = HomeUI::SHOP};
    case GetInformation::GANG_GACHA:
    case GetInformation::BULLET_GACHA: return {.screen = HomeUI::GACHA_SELECT};
    default: return {};  // a newer server may name others
  }
}

Transition ToPage(GetInformation::TransitionType type, const std::string& url) {
  const bool opensBrowser = type == GetInformation::BROWSER;
  // A banner of type GAME that names no screen ends here as well.
  if (!opensBrowser && type != GetInformation::WEBVIEW) return {};
  return {.url = WebUtility::GetWebURL(url), .opensBrowser = opensBrowser};
}

}  // namespace

Transition TransitionOf(const GetInformation::News& news) {
  // A screen takes precedence, and the type counts only without one.
  return news.has_transitionui() ? ToScreen(news.transitionui()) : ToPage(news.transitiontype(), news.transitionurl());
}

Transition TransitionOf(const GetInformation::RotationBanner& banner) {
  // Unlike with news, the type has to be GAME too, otherwise a named screen is ignored.
  const bool opensScreen = banner.transitiontype() == GetInformation::GAME && banner.has_transitionui();
  return opensScreen ? ToScreen(banner.transitionui()) : ToPage(banner.transitiontype(), banner.transitionurl());
}

Task<> Follow(Transition transition, UIOwner owner) {
  const Ref<ILinkOpener> opener = StaticLinkCatalog::I()->opener;
  // Screens need no opener. Pages do, and are skipped without one.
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
