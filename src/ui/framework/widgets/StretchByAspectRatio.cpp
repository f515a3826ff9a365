#include "engine/animation/Animator.h"
#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Fits effects to the screen's width over its height, whenever it is enabled: as the x scale of some objects, and as
// the normalised time of some animators' states.
class StretchByAspectRatio final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("scaleStretchTargets", scaleStretchTargets);
    f("setFrameAnimators", setFrameAnimators);
  }

 private:
  void OnEnable() override {
    const Vec2 screen = glm::max(Screen::I()->Size(), 1);
    const float aspect = screen.x / screen.y;
    for (const Ref<SceneObject>& target : scaleStretchTargets) {
      if (target) target->SetLocalScale({aspect, target->LocalScale().y, target->LocalScale().z});
    }
    for (const Ref<Animator>& animator : setFrameAnimators) {
      if (animator && animator->LayerCount() > 0) animator->Play("", 0, aspect);
    }
  }

  std::vector<Ref<SceneObject>> scaleStretchTargets;
  std::vector<Ref<Animator>> setFrameAnimators;
};

const Registered<StretchByAspectRatio> registered;

}  // namespace Qel
