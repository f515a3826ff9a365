#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {

// Plays a sound when the control on its object is tapped.
class ButtonSound final : public Component, public IPressHandler {
 public:
  void Fields(FieldVisitor& f) override { f("sound", sound); }

  // Recorded at the press, because the control's own click listeners may disable it.
  void OnPointerDown(const PointerEvent&) override { wasUsable = object->Get<Selectable>()->IsInteractable(); }
  void OnPointerClick(const PointerEvent&) override {
    if (wasUsable) InterfaceSound::Play(sound);
  }

 private:
  std::string sound;
  bool wasUsable = false;
};

const Registered<ButtonSound> registered;

}  // namespace Qel
