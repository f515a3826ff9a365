#pragma once

#include <array>
#include <optional>
#include <span>

#include "engine/base/Recycled.h"
#include "engine/effects/ParticleSettings.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

enum class ParticleSpace {
  Local,  // particles move with the object
  World,  // they stay behind
};
// The scale that counts for the shape, and for the particles' sizes and ways.
enum class ParticleScaling { Local, Hierarchy };
// Whether a command is also for the systems on the active objects below.
enum class WithChildren { No, Yes };

struct Particle {
  float Progress() const { return age / lifetime; }

  Vec3 position;  // these two in the system's space
  Vec3 velocity;
  float age = 0;
  float lifetime = 0;
  float size = 0;
  float rotation = 0;  // at its birth
  float spin = 0;
  float variant = 0;  // from 0 to 1, by chance
  Color color;
};

// Where a particle was at the last few ticks of its system's trail clock, the latest first.
using ParticleTrail = std::array<Vec3, 8>;

// Emits and moves particles in game time, whether or not anything is drawn. A ParticleRenderer on the same object draws
// them. It has its own random generator, so it can't affect a battle. Disabling it removes its particles.
class ParticleSystem : public Component {
 public:
  static constexpr int MostParticles = 20'000;

  void Fields(FieldVisitor& f) override;

  // Goes on after a Pause; else begins the first round, unless it is emitting. Living particles stay.
  void Play(WithChildren children = WithChildren::Yes);
  void Pause(WithChildren children = WithChildren::Yes);
  // Stops emitting. Living particles run on, also after a Pause.
  void Stop(WithChildren children = WithChildren::Yes);
  void Clear(WithChildren children = WithChildren::Yes);
  // At once, emitting or not; from its shape, which may be moved to another place in the world.
  void Emit(int count) { Emit(count, object->Position()); }
  void Emit(int count, const Vec3& place);
  // The frame calls it with its own time, once everything has moved.
  void Simulate(float seconds);

  bool IsEmitting() const { return emitting; }
  bool IsPaused() const { return paused; }
  // It doesn't emit, and no particle is alive.
  bool IsStopped() const { return !emitting && particles.empty(); }

  // --- For the renderer ---

  // The oldest first.
  std::span<const Particle> Particles() const { return particles; }
  // Of the particle with the same number, where it has one; and how far the clock is on its way to the next tick, from
  // 0 to 1.
  std::span<const ParticleTrail> Trails() const { return trails; }
  float TrailPhase() const { return trailPhase; }
  Mat4 SpaceToWorld() const { return space == ParticleSpace::Local ? EmitterToWorld() : Mat4(); }
  float SizeScale() const;
  // Of the living particles, in the system's space.
  struct Extremes {
    Bounds places;
    float size = 0;
    float speed = 0;
  };
  Extremes Measure() const;

  // --- When ---

  float duration = 1;  // of a round
  bool looping = true;
  bool prewarm = false;  // begins as if it had run for a particle's lifetime
  bool playOnEnable = true;
  float startDelay = 0;
  float simulationSpeed = 1;
  uint32_t seed = 0;  // 0: another each time that it plays, though the same in every run of the program

  // --- How many, and where ---

  float rate = 0;              // a second
  float rateOverDistance = 0;  // a metre that its object moves
  std::vector<ParticleBurst> bursts;
  int maxParticles = 200;
  EmitterShape shape;
  ParticleSpace space = ParticleSpace::Local;
  ParticleScaling scaling = ParticleScaling::Hierarchy;

  // --- At birth ---

  RandomRange lifetime = 1;
  RandomRange speed = 0;
  RandomRange size = 1;
  RandomRange rotation = 0;
  RandomRange spin = 0;       // degrees a second
  std::vector<Color> colors;  // one of them; none is white

  // --- Through life ---

  float gravity = 0;     // times the earth's
  Vec3 force;            // an acceleration along the world's axes
  float drag = 0;        // speed falls to 1/e in 1/drag seconds
  float orbit = 0;       // degrees a second around the emitter's forward axis
  float turbulence = 0;  // the acceleration of swirls about a metre across
  Curve sizeOverLife = Curve::Constant(1);
  Gradient colorOverLife;
  std::optional<Color> customColor;  // for code to write: multiplies all particles, the living ones too
  float trailSeconds = 0;            // each draws so much of its way behind it
  std::vector<SubEmitter> subEmitters;
  bool subEmittersEnabled = true;

 private:
  struct Happening {
    SubEmitter::Moment moment;
    Vec3 place;  // in the world
  };

  void OnEnable() override;
  void OnDisable() override;

  void Begin();
  void Reseed();
  void Step(float seconds);
  void EmitDue(float seconds);
  void EmitBursts(float from, float to);
  void EmitSteadily(float seconds);
  void Spawn(const Mat4& emitter, float age);
  void Move(float seconds);
  void RecordTrails(float seconds);
  void RemoveDead();
  void Note(SubEmitter::Moment moment, const Particle& particle);
  void CallSubEmitters();

  Vec3 Scale() const { return scaling == ParticleScaling::Hierarchy ? object->WorldScale() : object->LocalScale(); }
  Mat4 EmitterToWorld() const { return Compose(object->Position(), object->Rotation(), Scale()); }
  int Room() const;

  Random random;
  bool emitting = false;
  bool paused = false;
  bool needsWarming = false;
  float roundTime = 0;  // below 0 during the delay
  float owed = 0;       // the part of a particle that the rates have left over
  float trailPhase = 0;
  std::optional<Vec3> lastPlace;
  RecycledVector<Particle> particles;
  std::vector<ParticleTrail> trails;
  RecycledVector<Happening> happenings;
};

}  // namespace Qel
