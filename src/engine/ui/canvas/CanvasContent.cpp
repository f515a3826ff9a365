/*
 * Flattens the tree below a root canvas into a list of graphics in drawing order, from which come
 * the layers to draw and the answers to pointers. ReadTree rebuilds the list only when it is
 * stale; Collect goes from parents to children and hands down alpha, mask, sort order and whether
 * pointers are taken. CanvasLayer::All merges the sort orders of the enabled roots into one list,
 * lowest first, and Raycast goes through one such layer from the top down.
 */
#include "engine/ui/canvas/CanvasContent.h"

#include "engine/object/Service.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/Mask.h"
#include "engine/ui/events/PointerEvent.h"

namespace Qel {
namespace {

template <class T>
T* Awake(const SceneObject& object) {
  T* component = object.Get<T>().Get();
  return component && component->IsActiveAndEnabled() ? component : nullptr;
}

bool IsOnScreen(const Canvas& root) {
  if (root.GetMode() == Canvas::Mode::Overlay) return true;
  const Ref<Camera> camera = root.GetCamera();
  // What a camera draws into a target isn't at this place on the screen, so pointers can't hit it.
  if (!camera || camera->target) return false;
  return root.GetMode() == Canvas::Mode::Camera || camera->cullingMask.Contains(root.object->Layer());
}

bool PassesFilters(Ref<SceneObject> object, Vec2 screenPoint) {
  // Goes up to the top of the scene, so a filter on any ancestor can refuse the point.
  for (; object; object = object->Parent()) {
    for (const Ref<IRaycastFilter>& filter : object->GetAll<IRaycastFilter>()) {
      if (filter.As<Component>()->IsEnabled() && !filter->IsHitAt(screenPoint)) return false;
    }
  }
  return true;
}

auto PlaceOf(const CanvasLayer& layer) {
  const Ref<Camera> camera = layer.root->GetCamera();
  // Tuples compare from the left: an overlay is above whatever a camera shows, then the camera's
  // order decides, and the sort order only settles the rest.
  return std::tuple(layer.root->GetMode() == Canvas::Mode::Overlay, camera ? camera->order : 0, layer.sortOrder);
}

// Keeps the list's memory from frame to frame.
class LayerList : public Service<LayerList> {
 public:
  std::vector<CanvasLayer> layers;
};

}  // namespace

std::span<const CanvasLayer> CanvasLayer::All() {
  // The returned span looks into this shared list, which the next call clears and fills again.
  std::vector<CanvasLayer>& layers = LayerList::I()->layers;
  layers.clear();
  ForEachEnabled<Canvas>([&layers](Canvas& canvas) {
    if (!canvas.IsRoot()) return;
    for (const int sortOrder : canvas.Content().SortOrders()) {
      // upper_bound puts a layer behind its equals, so these stay in the order in which the
      // canvases were visited.
      const CanvasLayer layer{&canvas, sortOrder};
      // Insert in order, because a stable sort would allocate.
      layers.insert(std::ranges::upper_bound(layers, PlaceOf(layer), {}, PlaceOf), layer);
    }
  });
  return layers;
}

const std::vector<int>& CanvasContent::SortOrders() {
  ReadTree();
  return sortOrders;
}

void CanvasContent::ReadTree() {
  if (!std::exchange(isTreeStale, false)) return;
  entries.clear();
  Collect(*root.object, {}, root.object->WorldToLocal());
  // Stable, so that graphics of one sort order stay in the tree's order: 0, 5, 0 becomes 0, 0, 5.
  // Equal orders are then neighbours, and the loop below lists each once.
  if (!std::ranges::is_sorted(entries, {}, &Entry::sortOrder)) std::ranges::stable_sort(entries, {}, &Entry::sortOrder);
  sortOrders.clear();
  for (const Entry& entry : entries) {
    if (sortOrders.empty() || sortOrders.back() != entry.sortOrder) sortOrders.push_back(entry.sortOrder);
  }
  isGroupingStale = true;
}

// The entry comes by value, so what an object changes reaches its descendants but not its
// siblings.
void CanvasContent::Collect(SceneObject& object, Entry entry, const Mat4& worldToRoot) {
  if (const Canvas* canvas = object.Get<Canvas>().Get()) {
    // A disabled canvas hides everything below it, nested canvases included.
    if (!canvas->IsEnabled()) return;
    // Can only take pointers away: an inner canvas or group can't win back what an outer one
    // refused.
    entry.takesPointers &= canvas->TakesPointers();
    entry.sortOrder = canvas->SortOrder().value_or(entry.sortOrder);
  }
  if (const CanvasGroup* group = Awake<CanvasGroup>(object)) {
    entry.inherited.alpha *= group->Alpha();
    entry.takesPointers &= group->BlocksRaycasts();
  }
  Mask* mask = Awake<Mask>(object);
  entry.graphic = Awake<Graphic>(object);
  if (Graphic* graphic = entry.graphic) {
    Entry& own = entries.emplace_back(entry);
    // Changes only the copy in the list. The children still inherit the alpha from `entry`, so
    // they show although the mask's own graphic doesn't.
    if (mask && !mask->ShowsGraphic()) own.inherited.alpha = 0;
    // Both exchanges must run, so this one stands before the condition, where || could skip it.
    const bool isNew = std::exchange(graphic->root, &root) != &root;
    if (std::exchange(graphic->inherited, own.inherited) != own.inherited || isNew) graphic->MarkMisplaced();
  }
  // Comes after the object's own graphic, which is therefore clipped by the outer mask only. The
  // version is part of what is inherited, so a changed mask makes the graphics below it differ and
  // be marked.
  if (mask && mask->Clips()) {
    mask->Update(worldToRoot, entry.inherited.mask);
    entry.inherited = {entry.inherited.alpha, mask, mask->Version()};
  }
  for (SceneObject& child : object.Children()) {
    if (child.IsActive()) Collect(child, entry, worldToRoot);
  }
}

Canvas::Hit CanvasContent::Raycast(int sortOrder, Vec2 screenPoint) {
  ReadTree();
  if (!IsOnScreen(root)) return {};
  const bool inWorld = root.GetMode() == Canvas::Mode::World;
  const Ray ray = root.ScreenToRay(screenPoint);
  for (const Entry& entry : entries | std::views::reverse) {
    const Graphic& graphic = *entry.graphic;
    if (entry.sortOrder != sortOrder || !entry.takesPointers || !graphic.raycastTarget) continue;
    const std::optional<Vec2> local = graphic.Rectangle().Intersect(ray);
    // Dividing the point enlarges the target: at a hitScale of 2, a point at 80 counts as 40 and
    // hits a rectangle that ends at 50.
    if (!local || !graphic.Rectangle().LocalRect().Contains(*local / graphic.hitScale)) continue;

    const Vec3 point = graphic.object->PointToWorld({*local, 0});
    if (inWorld && glm::dot(point - ray.origin, ray.direction) < 0) continue;  // behind the camera
    const Mask* mask = entry.inherited.mask;
    // The mask was updated with the root's matrix, so its region is compared in the root's space.
    if (mask && !Encloses(mask->Region(), root.object->PointToLocal(point))) continue;
    // A refusal by a filter doesn't end the search: the next graphic below gets its chance.
    if (PassesFilters(graphic.object, screenPoint)) return {graphic.object, point};
  }
  return {};
}

}  // namespace Qel
