#include "app/states/StateBoot.h"
#include "engine/scene/Search.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/BaseView.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

// The first state of a scene in which screens are laid out: sets up the managers, opens every view that is there, and
// leaves the application without a state.
class StateEditUI final : public StateBoot {
  void Finish() override {
    for (const Ref<BaseView>& view : FindObjectsOfType<BaseView>()) view->Open().Ignore();
    UIManager::I()->uiTransitionFade->End(0);
    SwitchToNone();
  }
};

const Registered<StateEditUI> registered;

}  // namespace Qel
