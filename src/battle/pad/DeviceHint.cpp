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
    const bool isTouchInUse = Input::I()->IsTouchInUse();
    if (hintKeys) hintKeys->SetActive(!isTouchInUse);
    if (hintTouch) hintTouch->SetActive(isTouchInUse);
  }

 private:
  Ref<SceneObject> hintKeys;
  Ref<SceneObject> hintTouch;
};

const Registered<DeviceHint> registered;

}  // namespace Qel
