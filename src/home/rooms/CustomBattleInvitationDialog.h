#pragma once

#include <string>

#include "online/masterdata/texts/Texts.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class InputField;

// A short link that leads others to the room with this number. Empty if the platform makes none.
Task<std::string> MakeRoomLink(std::string roomId);

class CustomBattleInvitationDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<InputField> messageInputField;
  Ref<Button> postButton;
  Ref<Button> shareOnSNSButton;
  Ref<Button> closeButton;
};

// Invites others to the room with this number: by a link, or on the timeline.
class CustomBattleInvitationDialogPresenter final
    : public AwaitUnitPresenter<CustomBattleInvitationDialogView, int32_t> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Share();
  Task<> Post();
  // What the player has written, or else the `standard` text.
  std::string Message(TextUIBattle standard) const;
};

}  // namespace Qel
