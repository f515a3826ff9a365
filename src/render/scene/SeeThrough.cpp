#include "render/scene/SeeThrough.h"

#include "core/game/Layers.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/effects/ParticleRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<SeeThrough> registered;

constexpr PropertyId ColorId = "_Color";

bool Touches(const Bounds& box, const Vec3& from, const Vec3& to) {
  const Vec3 way = to - from;
  float first = 0, last = 1;
  for (int axis = 0; axis < 3; ++axis) {
    const float gap = box.center[axis] - from[axis];
    if (std::abs(way[axis]) < 1e-5f) {
      if (std::abs(gap) > box.extents[axis]) return false;
      continue;
    }
    const float one = (gap - box.extents[axis]) / way[axis];
    const float other = (gap + box.extents[axis]) / way[axis];
    first = std::max(first, std::min(one, other));
    last = std::min(last, std::max(one, other));
  }
  return first <= last;
}

// Whoever stands on a thing or in it is seen all the same.
bool HidesLegs(const Bounds& box, const Vec3& eye, const Vec3& knees) {
  return Touches(box, eye, knees) && !box.Contains({knees.x, box.center.y, knees.z});
}

// The ramp that a subject with its knees there stands on, if any. Its box reaches up before the subject, and yet it
// hides nothing.
Ref<Collider> RampBelow(const Vec3& knees) {
  constexpr float Reach = 1, LevelNormal = 0.99f;
  const RaycastHit ground =
      Physics::Raycast({knees, -Axis::Up}, Reach, {LayerMask::Of(Game::LayerDefault), Side::Client});
  return ground.normal.y < LevelNormal ? ground.collider : nullptr;
}

// A stage has the colliders of a thing and its looks in different scenes, but at the same place.
bool IsLookOf(const Ref<Collider>& collider, const Renderer& renderer) {
  return collider && glm::distance(collider->object->Position(), renderer.object->Position()) < 0.01f;
}

// Whether a thing as high as a container covers the ground on the way to that point, so that it hides what lies beyond.
bool HidesBeside(const Bounds& box, const Vec3& eye, const Vec3& point) {
  constexpr float LeastHeight = 0.5f, MostGap = 1;
  if (box.Max().y < point.y + LeastHeight || box.Min().y > eye.y + MostGap) return false;
  return Touches(box, {eye.x, box.center.y, eye.z}, {point.x, box.center.y, point.z});
}

// As a tree is with its crown, but no gate and no container.
bool IsTallAndThick(const MeshRenderer& renderer) {
  constexpr float LeastRadius = 1;  // metres
  const Vec3 extents = renderer.mesh ? renderer.mesh->LocalBounds().extents * renderer.object->WorldScale() : Vec3();
  return std::min(extents.x, extents.z) > LeastRadius && extents.y > std::max(extents.x, extents.z);
}

constexpr int SightColumns = 5, SightRows = 7;
constexpr int UpperSights = SightColumns * 3;  // those above the middle of the picture

// The directions to points that are spread evenly over the camera's picture, from the lowest row to the highest.
std::array<Vec3, SightColumns * SightRows> SightsOf(const Camera& camera) {
  std::array<Vec3, SightColumns * SightRows> sights;
  const Vec2 cell = Vec2(camera.PixelSize()) / Vec2(SightColumns, SightRows);
  for (int i = 0; i < std::ssize(sights); ++i)
    sights[i] = camera.ScreenToRay((Vec2(i % SightColumns, i / SightColumns) + 0.5f) * cell).direction;
  return sights;
}

std::optional<Color> TintOf(const Renderer& renderer) {
  return renderer.properties.Find(ColorId) ? std::optional(renderer.properties.GetColor(ColorId)) : std::nullopt;
}

// The look of things and characters.
bool IsComic(const Material& material) {
  return material.HasProperty("_RimColor") || material.HasProperty("_BrokenRatio");
}

// Only the comic looks have a colour whose alpha a blended pass can use.
bool CanFade(const Material& material) { return IsComic(material) && material.Queue() < RenderQueue::Transparent; }

bool CanFade(const Renderer& renderer) {
  return !renderer.materials.empty() && std::ranges::all_of(renderer.materials, [](const AssetRef<Material>& material) {
    return material && CanFade(*material);
  });
}

// What lies flat on the ground hides nobody, and a flame thrower's flame, a skinned mesh, is thin for who looks along
// it.
bool CanHideOthers(const Renderer& renderer) {
  const Material* material = renderer.MaterialAt(0);
  if (!material || material->Queue() != RenderQueue::Transparent || !material->HasProperty(ColorId)) return false;
  const auto* particles = dynamic_cast<const ParticleRenderer*>(&renderer);
  const bool isFlat = particles && particles->facing == ParticleFacing::Ground;
  return !IsComic(*material) && !isFlat && !dynamic_cast<const SkinnedMeshRenderer*>(&renderer);
}

}  // namespace

void SeeThrough::Veil::FollowTint() {
  if (const std::optional<Color> tint = TintOf(*renderer); tint != shownColor) ownColor = tint;
}

bool SeeThrough::Way::LeadsPast(const Vec3& place, const Vec3& next) const {
  return glm::dot(next - place, ProjectOnPlane(goal - eye, Axis::Up)) > 0;
}

void SeeThrough::Fields(FieldVisitor& f) {
  f("alpha", alpha);
  f("threatAlpha", threatAlpha);
  f("fadeSeconds", fadeSeconds);
  f("maxRadius", maxRadius);
  f("clearance", clearance);
  f("kneeHeight", kneeHeight);
  f("nearDistance", nearDistance);
  f("subjectDistance", subjectDistance);
  f("sideRoom", sideRoom);
  f("leastSideRadius", leastSideRadius);
  f("filledShare", filledShare);
  f("aheadAlpha", aheadAlpha);
  f("effectAlpha", effectAlpha);
  f("effectRadius", effectRadius);
  f("rivalAlpha", rivalAlpha);
}

AssetRef<Material> SeeThrough::TransparentCopy(const Material& material) {
  if (!CanFade(material)) return nullptr;
  AssetRef<Material> copy = material.Copy();
  copy->blend = Blend::Alpha;
  copy->queue = RenderQueue::Transparent;
  return copy;
}

// Effects around the subject stay whole, and those before it fade.
float SeeThrough::FullEffectDistance(const Camera& camera, const VirtualCamera& shot) const {
  return std::max(glm::distance(camera.object->Position(), shot.follow->Position()) - clearance, 0.0f);
}

void SeeThrough::OnDisable() {
  if (const Ref<Camera> camera = Camera::Main()) camera->fullEffectDistance = 0;
  for (Veil& veil : veils) Restore(veil);
  veils.clear();
}

void SeeThrough::LateStep() {
  const Ref<Camera> camera = Camera::Main();
  const Ref<CameraBrain> brain = camera ? camera->object->Get<CameraBrain>() : nullptr;
  const Ref<VirtualCamera> shot = brain ? brain->ActiveCamera() : nullptr;
  const bool isFollowing = subject && shot && shot->follow && shot->wallAvoidance;
  if (isFollowing) {
    const Vec3 eye = camera->object->Position(), goal = shot->follow->Position();
    FindObstacles(*camera, goal);
    FindEffects(eye, goal);
    FindSummonedThings(eye, goal);
  }
  if (camera) camera->fullEffectDistance = isFollowing ? FullEffectDistance(*camera, *shot) : 0;
  std::erase_if(veils, [this](Veil& veil) { return !Fade(veil); });
}

void SeeThrough::FindObstacles(const Camera& camera, const Vec3& goal) {
  // Nothing hides who isn't drawn, such as a player in the shape of a giant.
  const Ref<MeshRenderer> body = subject->GetInChildren<MeshRenderer>();
  if (body && !body->IsEnabled()) return;

  const Way way = WayTo(goal, camera);
  const Ref<Collider> ramp = RampBelow(way.knees);
  ForEachEnabled<MeshRenderer>([&](MeshRenderer& renderer) {
    if (!renderer.IsVisible()) return;
    const Sphere sphere = renderer.WorldSphere();
    if (sphere.radius > maxRadius || glm::distance(sphere.center, way.eye) > way.length + sphere.radius) return;
    const float wanted = AlphaOf(renderer, way);
    if (wanted == 1 || IsLookOf(ramp, renderer)) return;
    const SceneObject& thing = *renderer.object;
    if (way.length >= subjectDistance && thing.IsBelow(*subject)) return;
    const Ref<SceneObject> figure = figureOf ? figureOf(thing) : nullptr;
    // The box around a rival whom the subject fights at arm's length reaches the subject, who hides them.
    if (figure && way.LeadsPast(subject->Position(), figure->Position())) return;
    const float leastAlpha = isThreat && isThreat(thing) ? threatAlpha : wanted;
    figure ? Cover(*figure, leastAlpha) : Cover(renderer, leastAlpha);
  });
}

SeeThrough::Way SeeThrough::WayTo(const Vec3& goal, const Camera& camera) const {
  const Vec3 eye = camera.object->Position(), way = goal - eye;
  const float length = std::max(glm::length(way), 0.01f);
  return {.camera = camera,
          .eye = eye,
          .goal = goal,
          .end = eye + way * std::max(1 - clearance / length, 0.0f),
          .aside = Normalized(glm::cross(Axis::Up, way)) * sideRoom,
          .knees = subject->Position() + Axis::Up * kneeHeight,
          .length = length};
}

// How much of a thing may stay, so that the subject is seen: 1 if it hides nothing.
float SeeThrough::AlphaOf(const MeshRenderer& renderer, const Way& way) const {
  const Bounds box = renderer.WorldBounds();
  const bool isBetween = Touches(box, way.eye, way.end) || HidesLegs(box, way.eye, way.knees);
  if (!isBetween && HidesASide(box, renderer.WorldSphere().radius, way)) return alpha;

  const bool isBeyond = way.LeadsPast(way.goal, box.center);
  const bool hangsOver = isBeyond && box.DistanceTo(way.eye) < way.length + clearance && IsTallAndThick(renderer);
  if (hangsOver && FillsView(renderer, box, way.camera)) return aheadAlpha;
  if (isBetween && !isBeyond && FillsView(renderer, box, way.camera)) return 0;
  return isBetween ? alpha : 1;
}

// Whether it hides the ground to one side of the subject, or is so close to the camera that it hides more.
bool SeeThrough::HidesASide(const Bounds& box, float radius, const Way& way) const {
  if (box.DistanceTo(way.eye) < nearDistance) return true;
  return radius > leastSideRadius &&
         (HidesBeside(box, way.eye, way.end + way.aside) || HidesBeside(box, way.eye, way.end - way.aside));
}

void SeeThrough::FindEffects(const Vec3& eye, const Vec3& goal) {
  constexpr float FarthestMiddle = 25;  // metres
  constexpr int WarningOrder = 4;       // signs are drawn above other effects
  ForEachEnabled<Renderer>([&](Renderer& renderer) {
    // The bounds of particles take time, so most are ruled out by their place.
    if (!renderer.IsVisible() || glm::distance(renderer.object->Position(), goal) > FarthestMiddle) return;
    if (!CanHideOthers(renderer)) return;
    const Bounds box = renderer.WorldBounds();
    if (std::min(box.extents.x, box.extents.z) < effectRadius) return;
    const bool isAround = box.Contains(goal);
    if (!isAround && (renderer.sortingOrder >= WarningOrder || !HidesRival(box, eye))) return;
    const float leastAlpha = isAround ? effectAlpha : rivalAlpha;
    if (KeepVeil(renderer, leastAlpha)) return;
    AddVeil(renderer, leastAlpha);
    // A burst would be over before it has faded, and of what flickers nobody sees the step.
    if (dynamic_cast<const ParticleRenderer*>(&renderer)) veils.back().alpha = leastAlpha;
  });
}

// They move fast, so they begin to fade before they reach the subject.
void SeeThrough::FindSummonedThings(const Vec3& eye, const Vec3& goal) {
  constexpr float LargestRadius = 12;  // metres
  if (!isSummoned) return;
  const float length = glm::distance(eye, goal);
  ForEachEnabled<MeshRenderer>([&](MeshRenderer& renderer) {
    if (!renderer.IsVisible()) return;
    const Sphere sphere = renderer.WorldSphere();
    if (sphere.radius < effectRadius || sphere.radius > LargestRadius) return;
    const Bounds box = renderer.WorldBounds();
    if ((box.DistanceTo(eye) < length || HidesRival(box, eye)) && isSummoned(*renderer.object))
      Cover(renderer, threatAlpha);
  });
}

// Who stands in the middle of a thing doesn't count: the owner of a giant does, and whoever has a shield.
bool SeeThrough::HidesRival(const Bounds& box, const Vec3& eye) const {
  constexpr float MiddleRadius = 1.2f;  // metres
  return std::ranges::any_of(rivals, [&](const Vec3& rival) {
    const bool isInMiddle = std::hypot(rival.x - box.center.x, rival.z - box.center.z) < MiddleRadius;
    return !isInMiddle && Touches(box, eye, rival);
  });
}

bool SeeThrough::IsScenery(const SceneObject& thing) const {
  const auto isTrue = [&](const auto& test) { return test && test(thing); };
  return !thing.IsBelow(*subject) && !isTrue(isThreat) && !isTrue(isSummoned) && !isTrue(figureOf);
}

// Whether it is scenery that covers most of the picture or of its upper half. What has faded already stays so until it
// covers clearly less, or it would flicker.
bool SeeThrough::FillsView(const Renderer& renderer, const Bounds& box, const Camera& camera) const {
  constexpr float Reach = 20, Slack = 0.15f;
  const Vec3 eye = camera.object->Position();
  const bool isVeiled = std::ranges::any_of(veils, [&](const Veil& veil) { return veil.renderer.Get() == &renderer; });
  const float least = isVeiled ? filledShare - Slack : filledShare;
  const auto isFilled = [&](std::span<const Vec3> part) {
    const auto covered =
        std::ranges::count_if(part, [&](const Vec3& sight) { return Touches(box, eye, eye + sight * Reach); });
    return float(covered) >= least * float(part.size());
  };
  const auto sights = SightsOf(camera);
  return (isFilled(sights) || isFilled(std::span(sights).last(UpperSights))) && IsScenery(*renderer.object);
}

// Returns false if the renderer has no veil yet.
bool SeeThrough::KeepVeil(const Renderer& renderer, float leastAlpha) {
  const auto known = std::ranges::find(veils, &renderer, [](const Veil& veil) { return veil.renderer.Get(); });
  if (known == veils.end()) return false;
  known->goal = std::min(known->goal, leastAlpha);
  return true;
}

void SeeThrough::Cover(const SceneObject& figure, float leastAlpha) {
  figure.ForEachInChildren<MeshRenderer>(Inactive::Skip, [&](MeshRenderer& part) { Cover(part, leastAlpha); });
}

// Only FindEffects thins out effects.
void SeeThrough::Cover(Renderer& renderer, float leastAlpha) {
  if (CanHideOthers(renderer) || KeepVeil(renderer, leastAlpha) || !CanFade(renderer)) return;
  AddVeil(renderer, leastAlpha);
  for (AssetRef<Material>& material : renderer.materials) material = TransparentCopy(*material);
}

void SeeThrough::AddVeil(Renderer& renderer, float leastAlpha) {
  Veil& veil = veils.emplace_back(Veil{&renderer, renderer.materials});
  veil.ownColor = veil.shownColor = TintOf(renderer);
  veil.goal = leastAlpha;
}

// Returns false once the renderer is as it was.
bool SeeThrough::Fade(Veil& veil) const {
  if (!veil.renderer) return false;
  const float goal = std::exchange(veil.goal, 1);
  veil.alpha = MoveTowards(veil.alpha, goal, (1 - alpha) * Time::Delta() / fadeSeconds);
  if (veil.alpha >= 1 && goal >= 1) {
    Restore(veil);
    return false;
  }
  veil.FollowTint();
  Color color = veil.ownColor.value_or(veil.materials.front()->GetColor(ColorId));
  color.a *= veil.alpha;
  veil.renderer->properties.Set(ColorId, color);
  veil.shownColor = color;
  return true;
}

void SeeThrough::Restore(Veil& veil) {
  if (!veil.renderer) return;
  veil.FollowTint();
  veil.renderer->materials = veil.materials;
  veil.ownColor ? veil.renderer->properties.Set(ColorId, *veil.ownColor) : veil.renderer->properties.Remove(ColorId);
}

}  // namespace Qel
