#pragma once

#include <string>

#include "proto/Forward.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class InputField;
class Toggle;

class CustomRoomIdInputView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<InputField> iptRoomId;
  Ref<Button> btnSubmit;
  Ref<Button> btnCancel;
  Ref<Toggle> tglAudience;
};

struct CustomRoomIdInputConfig {
  std::string roomId;
  bool isAudience = false;
};

struct CustomRoomIdInputHandler : ViewHandler {
  std::function<void(const ::Home::JoinCustomRoom_Req&)> OnSubmit = [](const auto&) {};
};

// An older screen on which the player types a room's number. It only reports that, and stays open.
class CustomRoomIdInputPresenter final
    : public BasePresenter<CustomRoomIdInputView, CustomRoomIdInputConfig, CustomRoomIdInputHandler> {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
};

}  // namespace Qel
