/*
 * Queues the community notices that the home server pushes and plays them through a single banner.
 * The push handler appends to notificationList and starts ShowAll if none is running. A running
 * ShowAll picks up later arrivals, since it checks the list again after each notice.
 */
#include "home/phone/NotificationBanner.h"

#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/graphics/Text.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/ProtocolEx.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {

const Registered<NotificationView, NotificationPresenter> registered;

void NotificationView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("banner", banner);
  f("titleText", titleText);
  f("messageText", messageText);
  f("playableDirectorController", playableDirectorController);
  f("showNotificationTime", showNotificationTime);
}

void NotificationPresenter::Setup() {
  HomeWebSocket::I()->Push().OnNotification.Add(this, [this](const ::Notification& notification) {
    // A notice that comes while the phone is closed is dropped, not kept for later.
    if (!DialogHelper::SmartphoneMode() || !ProtocolEx::IsOfCommunity(notification.remote())) return;
    notificationList.push_back(notification.remote());
    if (showing.IsDone()) showing = ShowAll().EndWith(this);
  });
}

Task<> NotificationPresenter::ShowAll() {
  PlayableDirectorController& player = *view->playableDirectorController;
  while (!notificationList.empty()) {
    view->titleText->SetText(notificationList.front().title());
    view->messageText->SetText(notificationList.front().body());
    // Removed after both texts are set, since they are read from the front, and before the waits,
    // during which new notices may join at the back.
    notificationList.pop_front();
    view->banner->SetActive(true);
    co_await player.PlayThrough();
    co_await NextTime(view->showNotificationTime);
    co_await player.PlayThrough(/*backwards=*/true);
    view->banner->SetActive(false);
  }
}

}  // namespace Qel
