// A particle system's commands and clock. ParticleSystemBirth.cpp and ParticleSystemLife.cpp hold the rest.

#include "engine/effects/ParticleSystem.h"

#include "engine/frame/Frame.h"
#include "engine/object/Service.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

// A long interval is simulated in steps of this length, up to a maximum number of steps.
constexpr float UsualStep = 0.05f;
// Together these cover 5 seconds. A longer interval gets longer steps instead of more: 20 seconds
// become 100 steps of 0.2.
constexpr float MostSteps = 100;

// Systems with a seed of 0 take their seeds from this one sequence.
struct ParticleSeeds : Service<ParticleSeeds> {
  Random random;
};

void SimulateAll() {
  ForEachEnabled<ParticleSystem>([](ParticleSystem& system) {
    // A pause is checked here and not in Simulate, so a direct call to Simulate moves a paused
    // system too.
    if (!system.IsPaused()) system.Simulate(Time::Delta() * system.simulationSpeed);
  });
}

void TellSystemsBelow(const SceneObject& parent, WithChildren children, void (ParticleSystem::*command)(WithChildren)) {
  if (children == WithChildren::No) return;
  for (SceneObject& child : parent.Children()) {
    if (!child.IsActiveSelf()) continue;
    // The command gets No because the recursion below already reaches the deeper levels; with Yes,
    // they would be told repeatedly. An inactive child hides its whole branch, while one without a
    // system is passed through.
    if (ParticleSystem* system = child.Get<ParticleSystem>().Get()) (system->*command)(WithChildren::No);
    TellSystemsBelow(child, children, command);
  }
}

const Registered<ParticleSystem> registered;
const FramePass simulating(FrameStage::Followers, "Particles", &SimulateAll);

}  // namespace

void ParticleSystem::Fields(FieldVisitor& f) {
  f("duration", duration);
  f("looping", looping);
  f("prewarm", prewarm);
  f("playOnEnable", playOnEnable);
  f("startDelay", startDelay);
  f("simulationSpeed", simulationSpeed);
  f("seed", seed);
  f("rate", rate);
  f("rateOverDistance", rateOverDistance);
  f("bursts", bursts);
  f("maxParticles", maxParticles);
  f("shape", shape);
  f("space", space);
  f("scaling", scaling);
  f("lifetime", lifetime);
  f("speed", speed);
  f("size", size);
  f("rotation", rotation);
  f("spin", spin);
  f("colors", colors);
  f("gravity", gravity);
  f("force", force);
  f("drag", drag);
  f("orbit", orbit);
  f("turbulence", turbulence);
  f("sizeOverLife", sizeOverLife);
  f("colorOverLife", colorOverLife);
  f("customColor", customColor);
  f("trailSeconds", trailSeconds);
  f("subEmitters", subEmitters);
  f("subEmittersEnabled", subEmittersEnabled);
}

void ParticleSystem::OnEnable() {
  if (playOnEnable) {
    Begin();
  } else {
    // Emit also works on a system that hasn't begun, so the generator is seeded in either case.
    Reseed();
  }
}

void ParticleSystem::OnDisable() {
  Stop(WithChildren::No);
  Clear(WithChildren::No);
}

void ParticleSystem::Play(WithChildren children) {
  const bool resumes = std::exchange(paused, false);
  // After a pause the round goes on where it was; a new one begins only if the system was neither
  // paused nor emitting.
  if (!resumes && !emitting && IsActiveAndEnabled()) Begin();
  lastPlace.reset();
  TellSystemsBelow(*object, children, &ParticleSystem::Play);
}

void ParticleSystem::Pause(WithChildren children) {
  // A stopped system can't be paused, or the next Play would merely lift the pause and begin
  // nothing.
  paused = !IsStopped();
  TellSystemsBelow(*object, children, &ParticleSystem::Pause);
}

void ParticleSystem::Stop(WithChildren children) {
  emitting = paused = needsWarming = false;
  TellSystemsBelow(*object, children, &ParticleSystem::Stop);
}

void ParticleSystem::Clear(WithChildren children) {
  particles.clear();
  trails.clear();
  happenings.clear();
  // Once the particles are gone, a system that doesn't emit is stopped, so its pause ends for the
  // same reason as in Pause.
  paused = paused && emitting;
  TellSystemsBelow(*object, children, &ParticleSystem::Clear);
}

// No particle is emitted before the next Simulate, because the object's creator may still move it.
void ParticleSystem::Begin() {
  Reseed();
  emitting = true;
  needsWarming = prewarm && looping;
  // Prewarming skips the delay.
  roundTime = needsWarming ? 0 : -std::max(startDelay, 0.0f);
  owed = 0;
  lastPlace.reset();
}

void ParticleSystem::Reseed() { random = Random(seed != 0 ? seed : ParticleSeeds::I()->random.Next()); }

void ParticleSystem::Simulate(float seconds) {
  if (IsStopped() || !std::isfinite(seconds)) return;
  // The flag is cleared before the inner call, which would otherwise call itself without end. The
  // longest lifetime is enough for the first particles to have run their course.
  if (std::exchange(needsWarming, false)) Simulate(std::max(lifetime.min, lifetime.max));
  // 0.12 seconds become 3 steps of 0.04. Zero or negative time gives no step, so nothing is
  // divided by 0.
  const int steps = static_cast<int>(std::clamp(std::ceil(seconds / UsualStep), 0.0f, MostSteps));
  for (int i = 0; i < steps; ++i) Step(seconds / steps);
}

void ParticleSystem::Step(float seconds) {
  // The order matters: new particles come after Move, which therefore doesn't touch them in this
  // step, and the sub-emitters come last, so that they answer what the calls before them have
  // noted.
  RecordTrails(seconds);
  Move(seconds);
  RemoveDead();
  if (emitting) EmitDue(seconds);
  CallSubEmitters();
}

void ParticleSystem::Note(SubEmitter::Moment moment, const Particle& particle) {
  if (subEmittersEnabled && std::ranges::count(subEmitters, moment, &SubEmitter::on) > 0) {
    // The place is converted at once, because the object may have moved by the time the event is
    // handled.
    happenings.push_back({moment, TransformPoint(SpaceToWorld(), particle.position)});
  }
}

// A system may be its own sub-emitter. Events raised during this call are handled in the next step.
void ParticleSystem::CallSubEmitters() {
  const size_t count = happenings.size();
  for (size_t i = 0; i < count; ++i) {
    // A copy, because Emit may add to this list when the system is its own sub-emitter, and that
    // can move the list's memory.
    const Happening happening = happenings[i];
    for (const SubEmitter& sub : subEmitters) {
      if (sub.on == happening.moment && sub.system) sub.system->Emit(sub.count, happening.place);
    }
  }
  // Events added meanwhile stand behind the first `count` and stay.
  happenings.erase(happenings.begin(), happenings.begin() + static_cast<ptrdiff_t>(count));
}

float ParticleSystem::SizeScale() const {
  const Vec3 scale = glm::abs(Scale());
  // A particle has a single size, so an uneven scale is averaged, and mirroring is ignored: (1, 2,
  // -3) gives 2.
  return (scale.x + scale.y + scale.z) / 3;
}

}  // namespace Qel
