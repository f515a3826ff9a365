#include "home/phone/NotificationBanner.h"

#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/graphics/Text.h"
#include "online/net/HomeWebSocket.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

const Registered<NotificationView, NotificationPresenter> registered;

bool IsForBanner(const ::Notification& notification) {
  switch (notification.remote().type()) {
    case ::Notification::Remote::TWEET_NEW:
    case ::Notification::Remote::TWEET_REPLY:
    case ::Notification::Remote::TEAM_INVITATION: return true;
    default: return false;
  }
}

}  // namespace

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
    if (!DialogHelper::SmartphoneMode() || !IsForBanner(notification)) return;
    notificationList.push_back(notification.remote());
    if (showing.IsDone()) showing = ShowAll().EndWith(this);
  });
}

Task<> NotificationPresenter::ShowAll() {
  PlayableDirectorController& player = *view->playableDirectorController;
  while (!notificationList.empty()) {
    view->titleText->SetText(notificationList.front().title());
    view->messageText->SetText(notificationList.front().body());
    notificationList.pop_front();
    view->banner->SetActive(true);
    player.inverse = false;
    player.PlayInit();
    co_await player.Finished();
    co_await NextTime(view->showNotificationTime);
    player.inverse = true;
    player.PlayInit();
    co_await player.Finished();
    view->banner->SetActive(false);
  }
}

}  // namespace Qel
