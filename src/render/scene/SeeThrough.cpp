#include "render/scene/SeeThrough.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/frame/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<SeeThrough> registered;

constexpr PropertyId ColorId = "_Color";

constexpr float Alpha = 0.25f;
constexpr float FadeSeconds = 0.2f;
constexpr float Clearance = 0.9f;        // metres before the followed point that stay as they are
constexpr float SubjectDistance = 1.5f;  // between the camera and the followed point, for the subject to fade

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

std::optional<Color> TintOf(const Renderer& renderer) {
  return renderer.properties.Find(ColorId) ? std::optional(renderer.properties.GetColor(ColorId)) : std::nullopt;
}

// Only the comic looks have a colour whose alpha a blended pass can use.
bool CanFade(const Material& material) {
  const bool isComic = material.HasProperty("_RimColor") || material.HasProperty("_BrokenRatio");
  return isComic && material.Queue() < RenderQueue::Transparent;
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

AssetRef<Material> SeeThrough::TransparentCopy(const Material& material) {
  if (!CanFade(material)) return nullptr;
  AssetRef<Material> copy = material.Copy();
  copy->blend = Blend::Alpha;
  copy->queue = RenderQueue::Transparent;
  return copy;
}

void SeeThrough::OnDisable() {
  for (Veil& veil : veils) Restore(veil);
  veils.clear();
}

void SeeThrough::LateStep() {
  const Ref<Camera> camera = Camera::Main();
  const Ref<CameraBrain> brain = camera ? camera->object->Get<CameraBrain>() : nullptr;
  const Ref<VirtualCamera> shot = brain ? brain->ActiveCamera() : nullptr;
  if (subject && shot && shot->follow && shot->wallAvoidance)
    FindFigures(camera->object->Position(), shot->follow->Position());
  std::erase_if(veils, [](Veil& veil) { return !Fade(veil); });
}

void SeeThrough::FindFigures(const Vec3& eye, const Vec3& goal) {
  const Vec3 way = goal - eye, end = goal - Normalized(way) * Clearance;
  const float length = glm::length(way);
  ForEachEnabled<MeshRenderer>([&](MeshRenderer& renderer) {
    const Sphere sphere = renderer.WorldSphere();
    if (glm::distance(sphere.center, eye) > length + sphere.radius || !Touches(renderer.WorldBounds(), eye, end))
      return;
    const Ref<SceneObject> figure = figureOf(*renderer.object);
    if (!figure) return;
    // The box around a rival whom the subject fights at arm's length reaches the subject, who hides them.
    const bool hidesSubject = glm::dot(figure->Position() - subject->Position(), way) < 0;
    if (figure == subject ? length < SubjectDistance : hidesSubject) Cover(*figure);
  });
}

void SeeThrough::Cover(const SceneObject& figure) {
  figure.ForEachInChildren<MeshRenderer>(Inactive::Skip, [this](MeshRenderer& part) {
    const auto known = std::ranges::find(veils, Ref<Renderer>(&part), &Veil::renderer);
    if (known != veils.end()) {
      known->isWanted = true;
    } else if (CanFade(part)) {
      const std::optional<Color> tint = TintOf(part);
      veils.push_back({&part, part.materials, tint, tint});
      for (AssetRef<Material>& material : part.materials) material = TransparentCopy(*material);
    }
  });
}

// Returns false once the renderer is as it was.
bool SeeThrough::Fade(Veil& veil) {
  if (!veil.renderer) return false;
  const bool isWanted = std::exchange(veil.isWanted, false);
  veil.alpha = MoveTowards(veil.alpha, isWanted ? Alpha : 1, (1 - Alpha) * Time::Delta() / FadeSeconds);
  if (veil.alpha >= 1 && !isWanted) {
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
