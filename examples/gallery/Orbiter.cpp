/*
 * Sets an object's place from the time alone, so a slow frame adds no error: angle 0 is on the
 * parent's positive z side, and a quarter lap later it is on positive x. The object needs a
 * parent, and lapSeconds must not be 0.
 */
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Flies its object round its parent, rising and sinking.
class Orbiter : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("radius", radius);
    f("lapSeconds", lapSeconds);
    f("height", height);
  }

  void FrameStep() override {
    const auto seconds = static_cast<float>(Time::Now());
    const float angle = 2 * Pi * seconds / lapSeconds;
    object->SetPosition(object->Parent()->Position() +
                        Vec3(radius * std::sin(angle), height.Evaluate(seconds), radius * std::cos(angle)));
  }

 private:
  float radius = 1;
  float lapSeconds = 1;
  Curve height;
};

const Registered<Orbiter> registered;

}  // namespace Qel
