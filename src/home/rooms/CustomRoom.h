#pragma once

#include "home/rooms/RoomPresenter.h"

namespace Qel {

class Button;
class RoomMemberList;
class Text;

class CustomRoomView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<RoomMemberList> list;
  Ref<Text> txtRoomid;
  Ref<Text> txtPlayerNum;  // its first text is the format of the three counts
  Ref<Button> btnLeave;
  Ref<Button> btnBattle;
  Ref<Button> btnInvite;
  Ref<SceneObject> imgReConnecting;
};

// An older screen of a private room, in which everybody is one row of a plain list. The CustomRoomManager opens it.
class CustomRoomPresenter final
    : public BasePresenter<CustomRoomView, ::common::CustomRoom, RoomHandler, RoomPresenter> {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  void ShowRoom() override;
  void GoBattle(const ::CustomRoomMatchingCompleted& match) override;
  std::string MessageOf(TextUIBattle reason) const override;
  Task<> Invite();

  std::string playerNumFormat;
  std::string shortDynamicLinkUrl;  // made by the first invitation
};

}  // namespace Qel
