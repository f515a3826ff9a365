#include "engine/fields/Fields.h"
#include "engine/platform/Platform.h"
#include "engine/ui/graphics/Text.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {

// Draws the toasts of a system that has none of its own: a short text above everything, which takes no touches and
// goes by itself. It is a part of the UIManager's template.
class Toast final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("container", container);
    f("message", message);
  }

 private:
  void OnCreate() override { Platform::I()->drawToast.Add(this, &Toast::Show); }

  void Show(const std::string& text) {
    if (text.empty()) return;
    hiding.Cancel();
    message->SetText(text);
    container->SetActive(true);
    hiding = HideAfter(Motions::PlayState(*container, "Show")).EndWith(this);
  }

  Task<> HideAfter(float seconds) {
    co_await Motions::Wait(seconds);
    container->SetActive(false);
  }

  Ref<SceneObject> container;  // the length of its animator's state "Show" is the toast's duration
  Ref<Text> message;
  Task<> hiding;
};

const Registered<Toast> registered;

}  // namespace Qel
