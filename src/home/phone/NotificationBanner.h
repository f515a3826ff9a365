#pragma once

#include <deque>

#include "proto/home_push.pb.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class PlayableDirectorController;
class Text;

class NotificationView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> banner;
  Ref<Text> titleText;
  Ref<Text> messageText;
  Ref<PlayableDirectorController> playableDirectorController;  // brings the banner in, and backwards out
  float showNotificationTime = 3;                              // in seconds, between the two
};

// Tells of new posts, replies and invitations to a team while the player has the phone open. They are shown one after
// another.
class NotificationPresenter final : public UnitPresenter<NotificationView> {
 private:
  void Setup() override;
  bool IsSupportBackKey() const override { return false; }
  Task<> ShowAll();

  std::deque<::Notification::Remote> notificationList;
  Task<> showing;
};

}  // namespace Qel
