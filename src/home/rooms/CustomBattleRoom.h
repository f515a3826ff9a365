#pragma once

#include "home/rooms/RoomPresenter.h"

namespace Qel {

class Button;
class PlayerListView;
class Text;

class CustomBattleRoomView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<PlayerListView> listView;
  Ref<Text> roomIdText;
  Ref<Text> playerNumText;
  Ref<Text> playerNumMaxText;
  Ref<Text> audienceNumText;
  Ref<Text> audienceNumMaxText;
  Ref<Button> inviteButton;
  Ref<Button> ruleButton;
  Ref<Button> startBattleButton;
  Ref<Button> leaveButton;
  Ref<SceneObject> lockStartBattleImage;
  Ref<Text> needPlayerNumText;
  Ref<SceneObject> hostBalloonRoot;
  Ref<SceneObject> guestBalloonRoot;
};

// The private room that the player has opened or joined: who is there, and what the host waits for.
class CustomBattleRoomPresenter final
    : public BasePresenter<CustomBattleRoomView, ::common::CustomRoom, RoomHandler, RoomPresenter> {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  void ShowRoom() override;
  void GoBattle(const ::CustomRoomMatchingCompleted& match) override;
  Task<> Invite();
  Task<> ShowRules();
};

}  // namespace Qel
