/*
 * Builds triangles from the particles of the system on the same object, anew for each camera.
 * Submit collects what they share in a View, puts them in order, and lets each add its trail to
 * one mesh and its body to another; the trails are submitted first. WorldBounds has to allow for
 * the sizes and stretching that Add and AxesOf apply.
 */
#include "engine/effects/ParticleRenderer.h"

#include "engine/render/CameraFrame.h"

namespace Qel {
namespace {

const Registered<ParticleRenderer> registered;

constexpr size_t TrailMaterial = 1;
constexpr int MostTilesAcross = 64;

// Spread over all directions as `variant` goes from 0 to 1.
Vec3 TumblingAxis(float variant) {
  // The axes lie on a spiral from pole to pole. Even steps in height cover equal areas of a
  // sphere, so no direction is favoured. A variant of 0.25 gives a height of -0.5 after 9.25
  // turns.
  constexpr float Windings = 37;
  const float height = 2 * variant - 1;
  const float turn = variant * Windings * 2 * Pi;
  return Vec3(Vec2(std::cos(turn), std::sin(turn)) * std::sqrt(1 - height * height), height);
}

// The largest size of a particle that faces the camera from this distance. It falls to nothing at the eye.
float LargestSize(float distance) {
  constexpr float LargestPerMetre = 0.28f;
  constexpr float NearDistance = 1;
  // At 4 m the limit is 1.12 m. Nearer than 1 m it shrinks with the square of the distance: 0.07 m
  // at half a metre.
  return LargestPerMetre * distance * std::min(distance / NearDistance, 1.0f);
}

}  // namespace

void ParticleRenderer::Fields(FieldVisitor& f) {
  Renderer::Fields(f);
  f("facing", facing);
  f("mesh", mesh);
  f("aspect", aspect);
  f("stretchSeconds", stretchSeconds);
  f("tiles", tiles);
  f("animatesTiles", animatesTiles);
  f("sortsByDistance", sortsByDistance);
  f("trailWidth", trailWidth);
}

const ParticleSystem* ParticleRenderer::System() const {
  // The system is looked up once and kept; as long as there is none, each call looks again.
  if (!system) system = object->Get<ParticleSystem>();
  return system.Get();
}

Bounds ParticleRenderer::WorldBounds() const {
  if (!System() || system->Particles().empty()) return {object->Position()};
  const ParticleSystem::Extremes most = system->Measure();
  // A mesh can be turned any way, so the farthest corner of its box from its origin counts. A
  // square's corners are 0.71 from its centre, which 1 covers.
  const float reach = mesh ? glm::length(glm::abs(mesh->LocalBounds().center) + mesh->LocalBounds().extents) : 1;
  Bounds bounds = most.places;
  // Speed is measured in the system's space, so this is added before the transformation.
  bounds.extents += most.speed * std::abs(stretchSeconds);
  bounds = bounds.Transformed(system->SpaceToWorld());
  bounds.extents += most.size * system->SizeScale() * reach * std::max(std::abs(aspect), 1.0f);
  return bounds;
}

void ParticleRenderer::Submit(const CameraFrame& frame, DrawList& list) {
  if (!System() || system->Particles().empty()) return;
  const View view{*system, system->SpaceToWorld(), system->SizeScale(), SharedAxes(frame), frame.Eye()};
  bodies.Clear();
  ribbons.Clear();
  Order(view);
  for (const auto& [nearness, index] : order) Add(index, view);
  ribbons.Submit(list, MaterialAt(TrailMaterial));
  bodies.Submit(list, MaterialAt(0));
}

bool ParticleRenderer::FacesCamera() const {
  return !mesh && (facing == ParticleFacing::Camera || facing == ParticleFacing::Upright);
}

void ParticleRenderer::Order(const View& view) {
  order.clear();
  // Without sorting, the particles keep the system's order, and the youngest are drawn last, over
  // the others.
  for (uint32_t index = 0; index < view.system.Particles().size(); ++index) order.emplace_back(0, index);
  if (!sortsByDistance) return;
  for (auto& [nearness, index] : order) {
    const Vec3 place = TransformPoint(view.toWorld, view.system.Particles()[index].position);
    // A greater value means nearer, so the ascending sort draws the farthest first: 5 m away gives
    // -25, which comes before -9 for 3 m. Without perspective, the eye is a direction and the
    // position along it counts.
    nearness = view.eye.w == 0 ? glm::dot(place, Vec3(view.eye)) : -SquaredLength(place - Vec3(view.eye));
    // A NaN has no place in an order, and sorting with one is undefined.
    if (std::isnan(nearness)) nearness = 0;
  }
  std::ranges::sort(order);
}

void ParticleRenderer::Add(size_t index, const View& view) {
  const ParticleSystem& settings = view.system;
  const Particle& particle = settings.Particles()[index];
  const float progress = particle.Progress();
  const Vec3 place = TransformPoint(view.toWorld, particle.position);
  float size = particle.size * settings.sizeOverLife.Evaluate(progress) * view.sizeScale;
  // An eye that is a direction has no distance, so the limit is for perspective cameras.
  if (FacesCamera() && view.eye.w != 0) size = std::min(size, LargestSize(glm::distance(place, Vec3(view.eye))));
  const Color color =
      particle.color * settings.colorOverLife.Evaluate(progress) * settings.customColor.value_or(Color());

  // There can be fewer trails than particles.
  if (MaterialAt(TrailMaterial) && index < settings.Trails().size()) {
    AddTrail(settings.Trails()[index], {place, size * trailWidth, color}, view);
  }
  const Mat3 axes = AxesOf(particle, place, size, view);
  if (mesh) {
    bodies.AddMesh(mesh->Data(), place, axes, color, TileOf(particle));
  } else {
    bodies.AddQuad(place, axes[0], axes[1], color, TileOf(particle));
  }
}

// The trail narrows to a point. Its end slides along the last segment, so that it shortens smoothly.
void ParticleRenderer::AddTrail(const ParticleTrail& trail, const RibbonPoint& head, const View& view) {
  constexpr size_t Length = ParticleTrail().size();
  const float phase = view.system.TrailPhase();
  std::array<RibbonPoint, Length + 1> points{head};
  for (size_t i = 0; i < Length; ++i) {
    const Vec3 position = i + 1 < Length ? trail[i] : Lerp(trail[i], trail[i - 1], phase);
    // Just before a tick, point i has reached the share that it starts with as point i + 1 after
    // it, so width and texture don't jump. With a phase of 0.5, the first recorded place has 0.5 /
    // 7 = 0.07, and the last is held at 1, where the width is 0.
    const float share = Clamp01((i + phase) / (Length - 1));
    points[i + 1] = {TransformPoint(view.toWorld, position), head.width * (1 - share), head.color, share};
  }
  ribbons.AddRibbon(points, view.eye);
}

Mat3 ParticleRenderer::SharedAxes(const CameraFrame& frame) const {
  const SceneObject& camera = *frame.camera.object;
  switch (facing) {
    // This product stays horizontal even if the camera looks straight down, where its own forward
    // direction has no horizontal part.
    case ParticleFacing::Upright: return glm::mat3_cast(LookRotation(glm::cross(camera.Right(), Axis::Up)));
    case ParticleFacing::Ground: return {Axis::Right, Axis::Forward, -Axis::Up};
    case ParticleFacing::Object:
    case ParticleFacing::Tumbling: return glm::mat3_cast(object->Rotation());
    default: return glm::mat3_cast(camera.Rotation());
  }
}

Mat3 ParticleRenderer::AxesOf(const Particle& particle, const Vec3& place, float size, const View& view) const {
  Mat3 axes = view.axes;
  float width = size * aspect;
  const float degrees = particle.rotation + particle.spin * particle.age;
  if (facing == ParticleFacing::Velocity) {
    const Vec3 velocity = TransformVector(view.toWorld, particle.velocity);
    const Vec3 up = Normalized(glm::cross(velocity, Vec3(view.eye) - place * view.eye.w));
    // A particle that stands still or flies straight along the line of sight gives no direction
    // here, and keeps the camera's axes from SharedAxes.
    if (up != Vec3()) axes = {Normalized(velocity), up, glm::cross(Normalized(velocity), up)};
    // At 10 m/s, 0.05 seconds make it half a metre longer.
    width += glm::length(velocity) * stretchSeconds;
  } else if (facing == ParticleFacing::Tumbling) {
    axes *= glm::mat3_cast(AngleAxis(degrees, TumblingAxis(particle.variant)));
  } else if (degrees != 0) {
    const float cosine = std::cos(Radians(degrees));
    const float sine = std::sin(Radians(degrees));
    // A turn within the particle's own plane: at 90 degrees, right becomes the old up, and up the
    // old left.
    axes = {axes[0] * cosine + axes[1] * sine, axes[1] * cosine - axes[0] * sine, axes[2]};
  }
  return {axes[0] * width, axes[1] * size, axes[2] * size};
}

Rect ParticleRenderer::TileOf(const Particle& particle) const {
  // At least one column and row, as the code below divides by both.
  const Vec2Int grid = glm::clamp(tiles, 1, MostTilesAcross);
  const int count = grid.x * grid.y;
  const float share = Clamp01(animatesTiles ? particle.Progress() : particle.variant);
  const int tile = std::min(static_cast<int>(share * count), count - 1);
  // Tiles are counted from the top left, but v grows upwards. With 4 by 2 tiles, a share of 0.7
  // picks tile 5: column 1 of the lower row, so u runs from 0.25 to 0.5 and v from 0 to 0.5.
  const Vec2 corner(tile % grid.x, grid.y - 1 - tile / grid.x);
  return Rect::MinMax(corner / Vec2(grid), (corner + 1.0f) / Vec2(grid));
}

}  // namespace Qel
