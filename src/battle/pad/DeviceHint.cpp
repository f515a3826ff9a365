#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Shows the hint for the device in use: the hint for keys at first and after any use of a key or the mouse, and the
// hint for touch after a touch on the screen. A template may leave either out.
class DeviceHint final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("hintKeys", hintKeys);
    f("hintTouch", hintTouch);
  }

  void FrameStep() override {
    if (hintKeys) hintKeys->SetActive(!isTouchInUse);
    if (hintTouch) hintTouch->SetActive(isTouchInUse);
  }

 private:
  // It listens while it is hidden too. The fingers that keys simulate don't come through this event.
  void OnCreate() override {
    Input::I()->fed.Add(this, [this](const InputEvent& event) {
      if (const auto* finger = std::get_if<FingerEvent>(&event)) isTouchInUse = finger->fingerId != MouseFinger;
      if (std::holds_alternative<KeyEvent>(event)) isTouchInUse = false;
    });
  }

  Ref<SceneObject> hintKeys;
  Ref<SceneObject> hintTouch;
  bool isTouchInUse = false;
};

const Registered<DeviceHint> registered;

}  // namespace Qel
