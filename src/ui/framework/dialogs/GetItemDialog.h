#pragma once

#include "engine/scene/Component.h"
#include "engine/task/Source.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/widgets/UISpriteManager.h"

namespace Qel {

class Button;
class CanvasGroup;
class PlayableDirectorController;
class SpriteImage;
class Text;

// Celebrates an item that the player has got. It is a part of the screens that use it ("UI/Home/UIGetItemDialog"), and
// hidden until it is shown. Each Show ends when the player dismisses it, or another takes over; then call Close.
class GetItemDialog final : public Component, public IBackKeyHandler {
 public:
  void Fields(FieldVisitor& f) override;

  // A message that isn't empty cuts in above the item.
  Task<> ShowGetDollarDialog(int64_t dollarObtain, std::string message);
  Task<> ShowGetCreditDialog(int64_t creditObtain, std::string message);
  // Fails with ParamException for an unknown ticket.
  Task<> ShowGetTicketDialog(int32_t ticketId, int64_t ticketNumObtain, std::string message);
  Task<> Close();

  void OnPressBackKey() override { Dismiss(); }

 private:
  struct Captions {
    std::string name;
    std::string amount;
    std::string message;
  };

  void OnCreate() override;
  Task<> Show(UISpriteManager::Loading icon, Captions captions);
  Task<> Open(int call, UISpriteManager::Loading icon, Captions captions);
  void Dismiss();

  Ref<CanvasGroup> panel;  // with the animator
  Ref<Text> messageText;
  Ref<SpriteImage> itemImage;
  Ref<Text> itemNameText;
  Ref<Text> itemNumText;
  Ref<Button> closeButton;
  Ref<PlayableDirectorController> cutIn;

  std::optional<Source<>> dismissal;
  int callCount = 0;
};

}  // namespace Qel
