#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Shows the name of a key at first and after any use of a key or the mouse, and hides it after a touch on the screen.
class DeviceHint final : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("hintKeys", hintKeys); }
  void FrameStep() override { hintKeys->SetActive(!Input::I()->IsTouchInUse()); }

 private:
  Ref<SceneObject> hintKeys;
};

const Registered<DeviceHint> registered;

}  // namespace Qel
