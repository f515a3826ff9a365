#include "engine/fields/Fields.h"
#include "engine/ui/scroll/PullToRefresh.h"
#include "engine/ui/scroll/VirtualList.h"

namespace Qel {

// The indicator of a pull, which comes down with the list's content.
class PullToRefreshSimpleGizmo final : public PullIndicator {
 public:
  void Fields(FieldVisitor& f) override { f("listObject", listControl); }

  void SetShown(bool shown) override {
    PullIndicator::SetShown(shown);
    object->SetLocalPosition(InitialLocalPosition());
  }

  void OnPull(float power) override {
    if (power < 0) return;
    object->SetLocalPosition(InitialLocalPosition() - Axis::Up * float(listControl->ContentInsetFromStart()));
  }

 private:
  // It is taken at the first use, since a hidden indicator has not been laid out.
  const Vec3& InitialLocalPosition() {
    if (!initialLocalPosition) initialLocalPosition = object->LocalPosition();
    return *initialLocalPosition;
  }

  Ref<VirtualList> listControl;
  std::optional<Vec3> initialLocalPosition;
};

const Registered<PullToRefreshSimpleGizmo> registered;

}  // namespace Qel
