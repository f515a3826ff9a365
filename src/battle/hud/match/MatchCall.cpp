#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/SceneObject.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

namespace {

// A call across the screen, which its tweens play. It takes itself off the canvas afterwards.
class MatchCall final : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("seconds", seconds); }
  void FrameStep() override {
    seconds -= Time::Delta();
    if (seconds <= 0) UIManager::I()->RemoveByInstance(object);
  }

 private:
  float seconds = 2;
};
const Registered<MatchCall> registered;

}  // namespace

}  // namespace Qel
