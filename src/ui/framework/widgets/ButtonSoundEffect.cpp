#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {

// Plays a sound when the control on its object is tapped. The theme has presets for the path, such as "$okSound".
class ButtonSoundEffect final : public Component, public IPressHandler {
 public:
  void Fields(FieldVisitor& f) override { f("onClickSoundPath", onClickSoundPath); }

  // Recorded at the press, because the control's own click listeners may disable it.
  void OnPointerDown(const PointerEvent&) override { wasUsable = object->Get<Selectable>()->IsInteractable(); }
  void OnPointerClick(const PointerEvent&) override {
    if (wasUsable) PlayButtonSe();
  }

 private:
  void PlayButtonSe() const { InterfaceSound::Play(onClickSoundPath); }

  std::string onClickSoundPath;
  bool wasUsable = false;
};

const Registered<ButtonSoundEffect> registered;

}  // namespace Qel
