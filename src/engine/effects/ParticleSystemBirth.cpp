// When and where particles are born.

#include "engine/effects/ParticleSystem.h"

namespace Qel {
namespace {

constexpr float ShortestRound = 0.01f;
// Time beyond these rounds is dropped: a looping step of 1 second with rounds of 0.01 ends after
// 16 of them plus one last range of bursts.
constexpr int MostRoundsInAStep = 16;

}  // namespace

// The outer max matters when maxParticles is lowered below the number already alive.
int ParticleSystem::Room() const {
  return std::max(std::clamp(maxParticles, 0, MostParticles) - static_cast<int>(particles.size()), 0);
}

void ParticleSystem::Emit(int count, const Vec3& place) {
  if (!IsActiveAndEnabled()) return;
  Mat4 emitter = EmitterToWorld();
  emitter[3] = Vec4(place, 1);
  for (int left = std::min(count, Room()); left > 0; --left) Spawn(emitter, 0);
}

void ParticleSystem::EmitDue(float seconds) {
  const float round = std::max(ShortestRound, duration);
  float from = roundTime;
  float to = roundTime + seconds;
  // A negative roundTime is a wait: from -0.1 to 0.2, only 0.2 seconds emit.
  const float emittingSeconds = (looping ? to : std::min(to, round)) - std::max(from, 0.0f);
  if (emittingSeconds > 0) EmitSteadily(emittingSeconds);

  // With a round of 1, a step from 0.9 to 1.2 covers the bursts in [0.9, 1) here and those in [0,
  // 0.2) below.
  for (int i = 0; i < MostRoundsInAStep && looping && to > round; ++i) {
    EmitBursts(from, round);
    from = 0;
    to -= round;
  }
  roundTime = std::min(to, round);
  EmitBursts(from, roundTime);
  emitting = looping || to < round;
}

void ParticleSystem::EmitBursts(float from, float to) {
  for (const ParticleBurst& burst : bursts) {
    // The range is half-open, so a burst on the border of two steps fires once.
    if (burst.time >= from && burst.time < to) Emit(burst.count);
  }
}

// Each particle gets its own birth time and position within the step, so that a stream is even at any frame rate.
void ParticleSystem::EmitSteadily(float seconds) {
  Mat4 emitter = EmitterToWorld();
  const Vec3 to = emitter[3];
  const Vec3 from = std::exchange(lastPlace, to).value_or(to);
  const float due = rate * seconds + rateOverDistance * glm::distance(from, to);
  if (!(due > 0) || !std::isfinite(due)) return;

  // The fraction carries over: 2.5 due gives 2 particles and owes 0.5, and the next 2.5 gives 3.
  // What exceeds the room is lost, not owed.
  const float before = std::exchange(owed, std::fmod(owed + due, 1.0f));
  const int count = static_cast<int>(std::min(before + due, static_cast<float>(Room())));
  for (int i = 1; i <= count; ++i) {
    // The share of the step at which the running total reached i: with 0.5 owed and 2.5 due, 0.2,
    // 0.6 and 1.
    const float share = Clamp01((i - before) / due);
    if (space == ParticleSpace::World) emitter[3] = Vec4(Lerp(from, to, share), 1);
    Spawn(emitter, (1 - share) * seconds);
  }
}

void ParticleSystem::Spawn(const Mat4& emitter, float age) {
  const Ray start = shape.Draw(random);
  Particle particle{.position = start.origin,
                    .velocity = start.direction * speed.Draw(random),
                    .age = age,
                    .lifetime = lifetime.Draw(random),
                    .size = size.Draw(random),
                    .rotation = rotation.Draw(random),
                    .spin = spin.Draw(random),
                    .variant = random.Value()};
  if (!colors.empty()) particle.color = colors[random.Range(0, static_cast<int>(colors.size()))];

  if (space == ParticleSpace::World) {
    particle.position = TransformPoint(emitter, particle.position);
    particle.velocity = TransformVector(emitter, particle.velocity);
  } else if (Vec3(emitter[3]) != object->Position()) {
    // A local particle emitted elsewhere than at its object needs that place as an offset in the
    // emitter's space.
    particle.position += TransformPoint(glm::inverse(EmitterToWorld()), emitter[3]);
  }
  const Vec3 birthplace = particle.position;
  particle.position += particle.velocity * age;
  // This must precede both appends, since a trail belongs to the particle with the same index.
  if (!(particle.lifetime > 0) || !IsFinite(particle.position)) return;

  // If the trails lag behind, RecordTrails fills the gap later.
  if (trailSeconds > 0 && trails.size() == particles.size()) trails.emplace_back().fill(birthplace);
  particles.push_back(particle);
  Note(SubEmitter::Moment::Birth, particle);
}

}  // namespace Qel
