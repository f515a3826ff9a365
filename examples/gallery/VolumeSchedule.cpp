#include "engine/frame/Time.h"
#include "engine/volume/Volume.h"

namespace Qel {

// Fades the volume on its object in and out, by a curve over the seconds since the start.
class VolumeSchedule : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("weight", weight); }
  void FrameStep() override { object->Get<Volume>()->weight = weight.Evaluate(static_cast<float>(Time::Now())); }

 private:
  Curve weight;
};

const Registered<VolumeSchedule> registered;

}  // namespace Qel
