#pragma once

#include "engine/scene/Component.h"

namespace Qel {

class ParticleSystem;
class AudioSource;
class TrailRenderer;

// What one wheel of a vehicle does while it skids: smoke, a mark on the road, and a squeal. Each is optional.
class WheelEffects : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // The end of a skid also ends its sound.
  void SetSkidding(bool isSkidding);
  void PlayAudio();
  void StopAudio();
  bool IsPlayingAudio() const;

  Ref<ParticleSystem> smoke;
  Ref<TrailRenderer> skidTrail;
  Ref<AudioSource> sound;
};

}  // namespace Qel
