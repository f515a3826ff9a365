#pragma once

#include "core/Singleton.h"
#include "online/user/IHomeSystem.h"

namespace Qel {

class CustomRoomWaitingPresenter;

// The window that keeps a room's members company until their battle begins. One of the home's managers.
class CustomRoomManager final : public Singleton<CustomRoomManager>, public IHomeSystem {
 public:
  Task<> Setup() override;
  bool IsReady() const override { return isReady; }

  // The latest call wins, also over an animation that is under way. Both end when the window has followed it.
  Task<> ShowWaiting() { return SetWaiting(true); }
  Task<> HideWaiting() { return SetWaiting(false); }

 private:
  Task<> SetWaiting(bool shown);
  Task<> Follow();

  bool isReady = false;
  bool isWaiting = false;
  Task<> following;
  Ref<CustomRoomWaitingPresenter> customRoomWaitingPresenter;  // it goes with the lobby
};

}  // namespace Qel
