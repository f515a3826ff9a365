#pragma once

#include "engine/sound/AudioSource.h"
#include "engine/sound/MixerSettings.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {

// The card of Jukebox.prefab: music with an intro and a loop, and an effect that ducks it from the left or the right.
class Jukebox : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  void OnStart() override;
  void PlayOrPause();
  void PlayEffect();

  AssetRef<MixerSettings> buses;
  Ref<AudioSource> music;
  Ref<AudioSource> effect;
  Ref<Button> playButton;
  Ref<Button> effectButton;
  Ref<Slider> volume;
  Ref<Slider> pitch;
  Ref<Text> part;
  Ref<Text> playhead;
};

}  // namespace Qel
