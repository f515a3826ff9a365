/*
 * Collects what renderers submit for one camera, sorts it, and draws it in instanced batches.
 * Clear, the calls of Add, and Sort must follow one another in this order, because Sort keeps
 * pointers into `items` that a further Add could invalidate. Draw can then walk the sorted list
 * several times, with another filter for each pass, and gathers the matrices of a batch in
 * `instances` for DrawInstances.
 */
#include "engine/render/DrawList.h"

#include "engine/base/Log.h"
#include "engine/render/CameraFrame.h"
#include "engine/render/Renderer.h"

namespace Qel {

void DrawList::Add(const Material& material, const VertexStream& stream, IndexRange range, const Mat4& model,
                   const PropertyBlock* properties, const Skin* skin) {
  if (!material.shader || range.count == 0) return;
  // An empty block stays null, so that such renderers have equal keys and can share a draw call.
  if (!properties && !adding.renderer->properties.IsEmpty()) properties = &adding.renderer->properties;
  // A scale of (-1, 1, 1) has the determinant -1 and reverses the winding of triangles, so
  // mirrored items get a batch key of their own.
  const bool mirrored = glm::determinant(Mat3(model)) < 0;
  items.push_back({adding, &material, &stream, range, properties, skin, material.Queue(), mirrored, model});
}

void DrawList::Clear() {
  items.clear();
  sorted.clear();
}

// Opaque items are grouped by material. The groups, and the items in each, are sorted from near to far, because a pixel
// that is already hidden is almost free.
void DrawList::Sort() {
  groups.clear();
  for (Item& item : items) {
    const bool isOpaque = item.queue <= RenderQueue::LastOpaque;
    // These pointers stay valid while the map grows, because an unordered_map doesn't move its
    // elements.
    item.group =
        isOpaque ? &groups.try_emplace(item.Batch(), Group{item.origin.distance, &item}).first->second : nullptr;
    if (item.group) item.group->nearest = std::min(item.group->nearest, item.origin.distance);
    sorted.push_back(&item);
  }
  // Ties are broken by submission order (the items' addresses), so that every run draws the same picture.
  std::ranges::sort(sorted, [](const Item* a, const Item* b) {
    if (a->queue != b->queue) return a->queue < b->queue;
    // In one queue either both have a group or neither has, so no null is followed here. With
    // material A at 2 m and 9 m and B at 5 m, both of A come before B.
    if (a->group != b->group) return *a->group < *b->group;
    if (a->group) return std::tie(a->origin.distance, a) < std::tie(b->origin.distance, b);
    // Transparent items go by rising sortingOrder, then from far to near, which blending needs: 8
    // m is drawn before 3 m.
    return std::tie(a->origin.renderer->sortingOrder, b->origin.distance, a) <
           std::tie(b->origin.renderer->sortingOrder, a->origin.distance, b);
  });
}

void DrawList::Draw(CameraFrame& frame, const DrawFilter& filter, bool Origin::* place) {
  const Item* pending = nullptr;
  const auto drawPending = [&] {
    if (pending) DrawInstances(frame, filter, *std::exchange(pending, nullptr));
    instances.clear();
  };
  for (const Item* item : sorted) {
    if (!(item->origin.*place) || !item->Passes(filter)) continue;
    // Only neighbours are merged, to keep the sorted order: the keys A, A, B, A make three draws.
    if (pending && item->Batch() != pending->Batch()) drawPending();
    pending = item;
    instances.push_back(item->model);
  }
  // The last batch has no successor that would trigger it.
  drawPending();
}

void DrawList::DrawInstances(CameraFrame& frame, const DrawFilter& filter, const Item& item) try {
  const bool isCameraPicture = filter.tag == PassTag::Forward && !filter.overrideMaterial;
  const Shader& shader = *item.material->shader;
  // The copies must exist before the draw that reads them. Shadow and override draws do without.
  if (isCameraPicture && item.queue > RenderQueue::LastOpaque) {
    if (shader.HasUniform("_CameraDepthTexture")) frame.DepthTexture();
    if (shader.HasUniform("_CameraColorTexture")) frame.ColorTexture();
  }
  for (size_t pass = 0; pass < shader.PassCount(); ++pass) {
    if (shader.TagOf(pass) != filter.tag) continue;
    if (const Material* other = filter.overrideMaterial) {
      // The item's own shader must have the tag, but the override is drawn just once, however many
      // passes carry it.
      return frame.commands.Draw(
          {*item.stream, item.range, *other, filter.overridePass, instances, item.properties, item.skin});
    }
    frame.commands.Draw({*item.stream, item.range, *item.material, pass, instances, item.properties, item.skin});
  }
} catch (const std::exception&) {
  Log::Failure(item.origin.renderer->Describe());
}

bool DrawList::Item::Passes(const DrawFilter& filter) const {
  // A filter for all layers also accepts a renderer that has no layer.
  const bool isOnLayer =
      filter.renderingLayers == ~0u || (origin.renderer->renderingLayerMask & filter.renderingLayers);
  return isOnLayer && queue >= filter.firstQueue && queue <= filter.lastQueue;
}

size_t DrawList::BatchKey::Hash::operator()(const BatchKey& key) const {
  const std::hash<const void*> hash;
  // The range's count and `mirrored` are left out. Equality still compares them, so keys that
  // differ only there merely collide.
  return (hash(key.material) * 31 + hash(key.stream)) * 31 + hash(key.properties) + hash(key.skin) + key.range.start;
}

}  // namespace Qel
