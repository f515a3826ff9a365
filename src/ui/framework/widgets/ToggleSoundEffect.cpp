#include "engine/fields/Fields.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {

// Plays a sound when a toggle changes, is turned on or is turned off. An empty path is silent.
class ToggleSoundEffect final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("toggle", toggle);
    f("onValueChangedSoundPath", onValueChangedSoundPath);
    f("onOnSoundPath", onOnSoundPath);
    f("onOffSoundPath", onOffSoundPath);
  }

 private:
  void OnStart() override {
    if (!toggle) return;
    toggle->onValueChanged.Add(this, [this](bool isOn) {
      InterfaceSound::Play(onValueChangedSoundPath);
      InterfaceSound::Play(isOn ? onOnSoundPath : onOffSoundPath);
    });
  }

  Ref<Toggle> toggle;
  std::string onValueChangedSoundPath;
  std::string onOnSoundPath;
  std::string onOffSoundPath;
};

const Registered<ToggleSoundEffect> registered;

}  // namespace Qel
