#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/pools/Recyclable.h"
#include "engine/base/Curve.h"
#include "engine/object/Asset.h"
#include "engine/object/Event.h"
#include "render/fx/IInOutHandler.h"

namespace Qel {

class Material;
class ParticleSystem;

// An effect that grows or fades in, stays while its cause lasts, and plays an out phase before it returns to the pool
// or is destroyed. The EffectManager starts the in phase, Game::Fx::Stop the out phase.
class InOutEffect : public Component, public IInOutHandler, public IRecyclable {
 public:
  // Goes from `from` to `to` along a curve whose time runs from 0 to 1, or evenly without one. A template switches it
  // on with "isEnabled".
  template <class T>
  struct Animation {
    void Fields(FieldVisitor& f);
    T At(float progress) const { return Lerp(from, to, curve.keys.empty() ? progress : curve.Evaluate(progress)); }

    bool isEnabled = false;
    Curve curve;
    T from{};
    T to{};
  };
  using VectorAnimation = Animation<Vec3>;
  struct FloatAnimation : Animation<float> {
    void Fields(FieldVisitor& f);

    bool useCustomAlpha = false;  // fades the particles' custom colour instead of the materials
  };

  // Another effect that a phase creates at a given time.
  struct FxCreateEvent {
    enum class ParentType {
      World,
      ThisParent,
      ThisParentAndAttachPosition,
      ThisParentSameOffset,
      FollowSameTargetPositionOnly,
      FollowSameTargetPositionAndOffsetRotation,
      FollowSameTargetPositionAndScale,
      FollowSameTargetPositionAndOffsetRotationAndScale,  // does not turn the offset, despite its name
    };

    void Fields(FieldVisitor& f);

    std::string name;  // the path of its template
    float time = 0;
    Vec3 offset;
    Vec3 rotation;
    Vec3 scale{1, 1, 1};
    bool isRelativeInitialParent = true;  // offset and scale are multiplied by the initial scale
    ParentType parentType = ParentType::World;
  };

  // One phase.
  struct FxEffect {
    void Fields(FieldVisitor& f);

    float duration = 0;
    VectorAnimation scale;
    VectorAnimation rotation;
    VectorAnimation position;
    FloatAnimation alpha;
    std::vector<FxCreateEvent> otherEffectEvents;  // sorted by time
    size_t otherEffectEventIndex = 0;
  };

  // Starts the first out phase by itself.
  struct FxOutTimer {
    void Fields(FieldVisitor& f);

    bool isEnabled = false;
    float time = 0;
    bool isOutFromStart = false;
    float currentTime = 0;
    bool isComplete = false;
  };

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  // Without `reset`, a phase that interrupts the other one starts at the mirrored time.
  void PlayIn(bool reset) override;
  void PlayOut(bool reset, int outIndex) override;
  bool IsPlaying() const { return isPlaying; }
  bool IsPlayingIn() const { return isPlaying && isForward; }
  bool IsPlayingOut() const { return isPlaying && !isForward; }
  bool IsInPlayIn() const { return isForward; }

  // Jumps to this point of a phase, from 0 to 1, without starting or stopping the phase.
  void SetCurrentTime(float normalizedTime, bool forward);
  void SetTimeScale(float value) { timeScale = value; }
  // The phases' scales are multiplied by this scale.
  void SetInitialScale(const Vec3& value) { initialScale = value; }
  Vec3 InitialScale() const { return initialScale.value_or(Vec3(1)); }
  void PlayParticles();
  void RestoreAlpha();

  void SetCached(bool cached) override { isCacheEnabled = cached; }
  bool IsActive() const override { return object->IsActiveSelf(); }
  void Resume() override;

  FxEffect inEffect;
  std::vector<FxEffect> outEffects;
  FxOutTimer outTimer;
  bool isStopEmissionWhenHide = true;  // the out phase stops the emitters and waits for the last particle
  bool isOverwriteParticleScaleSetting = true;
  bool playInWhenEnabled = false;
  bool inactivateInsteadDestroyWhenOut = false;

  bool destroyWhenOut = true;  // if not, the object stays as it is after the out phase
  float alphaRate = 1;         // multiplies every alpha that it writes
  Event<> onInEffectEnd;
  Event<> onOutEffectEnd;

 private:
  void OnCreate() override;
  void OnEnable() override;

  FxEffect* OutEffect();
  FxEffect* Phase() { return isForward ? &inEffect : OutEffect(); }
  void StopEmission();
  void BeginPhase(bool forward);
  void StepIn();
  void StepOut();
  void StepOutTimer(float seconds);
  void Apply();
  void WriteAlpha(const FloatAnimation& channel, float alpha);
  void Spawn(const FxCreateEvent& event);

  std::optional<Vec3> initialScale;  // the manager may set it before OnCreate
  std::vector<Ref<ParticleSystem>> particleSystems;
  std::vector<AssetRef<Material>> materialArrayList;  // of all renderers; empty unless a phase fades materials
  float currentTime = 0;
  float timeScale = 1;
  int outEffectIndex = 0;
  bool isPlaying = false;
  bool isForward = true;
  bool isCacheEnabled = false;
};

}  // namespace Qel
