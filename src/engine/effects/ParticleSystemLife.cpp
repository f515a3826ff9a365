// How particles move and die.

#include "engine/effects/LargestKey.h"
#include "engine/effects/ParticleSystem.h"

namespace Qel {
namespace {

constexpr Vec3 EarthGravity{0, -9.81f, 0};

// Each component depends only on the other two axes, so the flow doesn't bunch particles together.
Vec3 Swirl(const Particle& particle) {
  constexpr float RadiansPerMetre = Pi;
  // The flow repeats every 2 metres, and variant shifts its phase so that particles in the same
  // place can part.
  const Vec3 at = particle.position * RadiansPerMetre + particle.variant * 2 * Pi;
  return {std::sin(at.y + at.z), std::sin(at.z - at.x), std::cos(at.x - at.y)};
}

}  // namespace

void ParticleSystem::Move(float seconds) {
  const bool isLocal = space == ParticleSpace::Local;
  // A scaled effect is the same effect, larger: its accelerations are scaled too.
  const float scale = isLocal ? 1 : SizeScale();
  const Vec3 worldPull = EarthGravity * gravity + force;
  // Local particles keep their velocity in the object's space, so a pull given in world space is
  // turned back into it.
  const Vec3 pull = (isLocal ? glm::inverse(object->Rotation()) * worldPull : worldPull) * scale;
  // Exponential decay gives the same drag over two half steps as over a whole one. A negative drag
  // counts as none.
  const float kept = std::exp(-std::max(drag, 0.0f) * seconds);
  const Vec3 center = isLocal ? Vec3() : object->Position();
  const Quat turn = AngleAxis(orbit * seconds, isLocal ? Axis::Forward : object->Forward());

  for (Particle& particle : particles) {
    const Vec3 acceleration = turbulence != 0 ? pull + Swirl(particle) * (turbulence * scale) : pull;
    const Vec3 before = particle.velocity;
    particle.velocity = (before + acceleration * seconds) * kept;
    // The mean of the old and new velocity is exact for a constant pull without drag: from rest, 1
    // second at -9.81 moves a particle by -4.905.
    particle.position += (before + particle.velocity) * (seconds / 2);
    particle.age += seconds;
    if (orbit != 0) {
      particle.position = center + turn * (particle.position - center);
      particle.velocity = turn * particle.velocity;
    }
  }
}

void ParticleSystem::RecordTrails(float seconds) {
  if (!(trailSeconds > 0)) return trails.clear();
  // Particles that were born without a trail get one here, all of it at their present position.
  for (size_t i = trails.size(); i < particles.size(); ++i) trails.emplace_back().fill(particles[i].position);
  // The phase counts gaps between points: if a trail had 9 points, 0.4 trailSeconds would record
  // one every 0.05 seconds.
  trailPhase += seconds / trailSeconds * (ParticleTrail().size() - 1);
  if (trailPhase < 1) return;
  // Whole gaps beyond the first are dropped, so a long step records one point. An infinite phase
  // would become NaN in fmod, hence the reset.
  trailPhase = std::isfinite(trailPhase) ? std::fmod(trailPhase, 1.0f) : 0;
  for (size_t i = 0; i < trails.size(); ++i) {
    std::shift_right(trails[i].begin(), trails[i].end(), 1);
    trails[i].front() = particles[i].position;
  }
}

// The order is kept: particles that overlap would flicker if they swapped places.
void ParticleSystem::RemoveDead() {
  // Survivors move down in place, which works because living never passes i. Trails must be empty
  // or as many as the particles, so RecordTrails has to run after births and before this.
  size_t living = 0;
  for (size_t i = 0; i < particles.size(); ++i) {
    // A particle that has left the finite range vanishes without a Death moment.
    if (!IsFinite(particles[i].position)) continue;
    if (particles[i].age >= particles[i].lifetime) {
      Note(SubEmitter::Moment::Death, particles[i]);
      continue;
    }
    if (!trails.empty()) trails[living] = trails[i];
    particles[living++] = particles[i];
  }
  particles.resize(living);
  if (!trails.empty()) trails.resize(living);
}

ParticleSystem::Extremes ParticleSystem::Measure() const {
  if (particles.empty()) return {};
  Vec3 min = particles.front().position;
  Vec3 max = min;
  float largest = 0;
  float squaredSpeed = 0;
  for (const Particle& particle : particles) {
    min = glm::min(min, particle.position);
    max = glm::max(max, particle.position);
    largest = std::max(largest, std::abs(particle.size));
    squaredSpeed = std::max(squaredSpeed, SquaredLength(particle.velocity));
  }
  for (const ParticleTrail& trail : trails) {
    min = glm::min(min, trail.back());
    max = glm::max(max, trail.back());
  }
  // The bounds enclose positions only; the largest size is returned beside them for the caller to
  // add.
  return {Bounds::MinMax(min, max), largest * LargestKey(sizeOverLife), std::sqrt(squaredSpeed)};
}

}  // namespace Qel
