#include "render/scene/SeeThrough.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/frame/Time.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/scene/Search.h"
#include "render/outline/TreasureChestSilhouette.h"

namespace Qel {
namespace {

const Registered<SeeThrough> registered;

constexpr PropertyId ColorId = "_Color";

constexpr float FigureAlpha = 0.1f;
constexpr float FadeSeconds = 0.2f;
constexpr float HoldSeconds = 0.3f;      // what has given way stays so, or it would flicker
constexpr float Clearance = 0.9f;        // metres before the followed point that stay as they are
constexpr float SubjectDistance = 1.5f;  // between the camera and the followed point, for the subject to fade

// The part of the subject that scenery leaves free, in metres from the followed point.
constexpr float FreeWidth = 0.2f;  // to each side
constexpr float FreeAbove = 0.45f;
constexpr float FreeBelow = 1.2f;
constexpr float BackDistance = 0.2f;   // of the subject's back, which a wall may touch
constexpr float LargestNearThing = 9;  // metres. What is larger, as a house, gives way for the subject only
constexpr float FreePicture = 0.75f;   // of the way from the picture's middle to its edges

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

// A person's box has room for every pose. Whoever only stands beside the view hides nothing.
Bounds BodyOf(const MeshRenderer& renderer) {
  constexpr float HalfWidth = 0.5f;
  Bounds box = renderer.WorldBounds();
  if (!dynamic_cast<const SkinnedMeshRenderer*>(&renderer)) return box;
  box.extents.x = std::min(box.extents.x, HalfWidth);
  box.extents.z = std::min(box.extents.z, HalfWidth);
  return box;
}

std::optional<Color> TintOf(const Renderer& renderer) {
  return renderer.properties.Find(ColorId) ? std::optional(renderer.properties.GetColor(ColorId)) : std::nullopt;
}

// Only the comic looks have a colour whose alpha a blended pass can use.
bool CanFade(const Material& material) {
  const bool isComic = material.HasProperty("_RimColor") || material.HasProperty("_BrokenRatio");
  return isComic && material.Queue() < RenderQueue::Transparent;
}

bool IsScenery(const MeshRenderer& renderer) {
  const Material* material = renderer.MaterialAt(0);
  return renderer.mesh && material && material->HasKeyword("OBSTACLE");
}

AssetRef<Material> TransparentCopy(const Material& material, float leastAlpha) {
  AssetRef<Material> copy = material.Copy();
  copy->blend = Blend::Alpha;
  copy->queue = RenderQueue::Transparent;
  if (leastAlpha == 0) copy->depthWrite = false;
  return copy;
}

bool CanFade(const Renderer& renderer) {
  return !renderer.materials.empty() && std::ranges::all_of(renderer.materials, [](const AssetRef<Material>& material) {
    return material && CanFade(*material);
  });
}

}  // namespace

void SeeThrough::Veil::FollowTint() {
  if (const std::optional<Color> tint = TintOf(*renderer); tint != shownColor) ownColor = tint;
}

std::vector<AssetRef<Material>> SeeThrough::TransparentCopies(const Material& material) {
  if (!CanFade(material)) return {};
  const AssetRef<Material> figure = TransparentCopy(material, FigureAlpha);
  const AssetRef<Material> scenery = TransparentCopy(material, 0);
  const AssetRef<Material> invisible = scenery->Copy();
  invisible->depthTest = Compare::Never;
  return {figure, scenery, invisible};
}

void SeeThrough::OnDisable() {
  for (Veil& veil : veils) Restore(veil);
  veils.clear();
}

void SeeThrough::LateStep() {
  const Ref<Camera> camera = Camera::Main();
  const Ref<CameraBrain> brain = camera ? camera->object->Get<CameraBrain>() : nullptr;
  const Ref<VirtualCamera> shot = brain ? brain->ActiveCamera() : nullptr;
  if (subject && shot && shot->follow && shot->wallAvoidance) {
    const Vec3 eye = camera->object->Position(), goal = shot->follow->Position();
    AimSightLines(*camera, goal);
    const float reach = glm::distance(eye, goal) + FreeBelow;
    ForEachEnabled<MeshRenderer>([&](MeshRenderer& renderer) {
      const Sphere sphere = renderer.WorldSphere();
      if (glm::distance(sphere.center, eye) > reach + sphere.radius) return;
      IsScenery(renderer) ? CheckScenery(renderer) : CheckFigure(renderer, eye, goal);
    });
  }
  std::erase_if(veils, [](Veil& veil) { return !Fade(veil); });
}

void SeeThrough::AimSightLines(const Camera& camera, const Vec3& goal) {
  const Vec3 eye = camera.object->Position();
  const Vec3 right = camera.object->Rotation() * Axis::Right, forward = camera.object->Forward();
  const Vec3 back = goal - Normalized(ProjectOnPlane(goal - eye, Axis::Up)) * BackDistance;
  const float depth = Gpu::I()->globals.GetFloat("_ObstacleDitherThreshold");
  const Vec2 middle = Vec2(camera.PixelSize()) * 0.5f;
  toSubject.Clear();
  throughPicture.Clear();
  for (const int x : {-1, 0, 1}) {
    for (const int y : {-1, 0, 1}) {
      const float height = Lerp(-FreeBelow, FreeAbove, float(y + 1) / 2);
      toSubject.Add(eye, back + right * (float(x) * FreeWidth) + Vec3(0, height, 0));
      const Ray ray = camera.ScreenToRay(middle * (1.0f + Vec2(x, y) * FreePicture));
      throughPicture.Add(eye, ray.At(depth / glm::dot(ray.direction, forward)));
    }
  }
}

void SeeThrough::CheckScenery(const MeshRenderer& renderer) {
  const Vec3 size = renderer.mesh->LocalBounds().Size();
  const bool isSmall = std::max(size.x, size.z) <= LargestNearThing;
  if (toSubject.AreCrossedBy(renderer) || (isSmall && throughPicture.AreCrossedBy(renderer)))
    Cover(*renderer.object, 0);
}

void SeeThrough::CheckFigure(const MeshRenderer& renderer, const Vec3& eye, const Vec3& goal) {
  const Vec3 way = goal - eye;
  if (!Touches(BodyOf(renderer), eye, goal - Normalized(way) * Clearance)) return;
  const Ref<SceneObject> figure = figureOf(*renderer.object);
  if (!figure) return;
  // The box around a rival whom the subject fights at arm's length reaches the subject, who hides them.
  const bool hidesSubject = glm::dot(figure->Position() - subject->Position(), way) < 0;
  if (figure == subject ? glm::length(way) < SubjectDistance : hidesSubject) Cover(*figure, FigureAlpha);
}

void SeeThrough::Cover(const SceneObject& thing, float leastAlpha) {
  thing.ForEachInChildren<MeshRenderer>(Inactive::Skip, [&](MeshRenderer& part) {
    const auto known = std::ranges::find(veils, Ref<Renderer>(&part), &Veil::renderer);
    if (known != veils.end()) {
      known->secondsLeft = HoldSeconds;
    } else if (CanFade(part)) {
      const std::optional<Color> tint = TintOf(part);
      Veil& veil = veils.emplace_back(Veil{&part, part.materials, {}, tint, tint, leastAlpha, 1, HoldSeconds});
      for (const AssetRef<Material>& material : veil.materials)
        veil.faded.push_back(TransparentCopy(*material, leastAlpha));
      part.materials = veil.faded;
      if (const auto outline = part.object->Get<RegisterDrawInstancedMesh>()) outline->SetHidden(true);
    }
  });
}

// Returns false once the renderer is as it was.
bool SeeThrough::Fade(Veil& veil) {
  if (!veil.renderer) return false;
  const bool isWanted = veil.secondsLeft > 0;
  veil.secondsLeft -= Time::Delta();
  veil.alpha = MoveTowards(veil.alpha, isWanted ? veil.leastAlpha : 1, Time::Delta() / FadeSeconds);
  if (veil.alpha >= 1 && !isWanted) {
    Restore(veil);
    return false;
  }
  veil.FollowTint();
  Color color = veil.ownColor.value_or(veil.materials.front()->GetColor(ColorId));
  color.a *= veil.alpha;
  veil.renderer->properties.Set(ColorId, color);
  veil.shownColor = color;
  // Only its shadow is left: invisible pixels would cost as much as others.
  for (const AssetRef<Material>& material : veil.faded) {
    material->depthTest = veil.alpha > 0 ? Compare::LessEqual : Compare::Never;
  }
  return true;
}

void SeeThrough::Restore(Veil& veil) {
  if (!veil.renderer) return;
  veil.FollowTint();
  veil.renderer->materials = veil.materials;
  veil.ownColor ? veil.renderer->properties.Set(ColorId, *veil.ownColor) : veil.renderer->properties.Remove(ColorId);
  if (const auto outline = veil.renderer->object->Get<RegisterDrawInstancedMesh>()) outline->SetHidden(false);
}

}  // namespace Qel
