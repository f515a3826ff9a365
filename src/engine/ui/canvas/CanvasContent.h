#pragma once

#include <span>

#include "engine/gpu/CommandBuffer.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/Graphic.h"

namespace Qel {

// The graphics of one root canvas that share a sort order.
struct CanvasLayer {
  // From the lowest to the topmost; good for this step, and until the next call.
  static std::span<const CanvasLayer> All();

  Canvas* root = nullptr;
  int sortOrder = 0;
};

// The graphics below a root canvas, which owns this, in the order in which they are drawn. Neighbours with the same
// texture form a batch: one draw call, whose triangles are put together again only when one of its graphics changes.
class CanvasContent {
 public:
  explicit CanvasContent(Canvas& root) : root(root) {}

  void MarkTreeChanged() { isTreeStale = true; }
  void MarkBatchChanged(size_t batch);

  const std::vector<int>& SortOrders();
  Canvas::Hit Raycast(int sortOrder, Vec2 screenPoint);

  // Brings the triangles up to date.
  void Refresh();
  // With the target and the matrices that are set.
  void Draw(int sortOrder, CommandBuffer& commands);

 private:
  struct Entry {
    Graphic* graphic = nullptr;  // a graphic that goes marks the tree
    int sortOrder = 0;
    bool takesPointers = true;
    Graphic::Inheritance inherited;
  };
  // What the graphics of a batch have in common.
  struct Look {
    bool operator==(const Look&) const = default;

    int sortOrder = 0;
    Texture* texture = nullptr;
    const Material* material = nullptr;
    const Mask* alphaMask = nullptr;
  };
  struct Batch {
    Look look;
    size_t firstEntry = 0;
    std::vector<Graphic*> graphics;
    VertexStream stream;
    std::vector<IndexRange> plainRuns;  // that are drawn without the texture
    AssetRef<Material> masked;          // a copy of the graphics' own material, under a mask by alpha
    bool isStale = true;
  };

  static Look LookOf(const Entry& entry);
  void ReadTree();
  void Collect(SceneObject& object, Entry above, const Mat4& worldToRoot);
  bool RefreshChangedBatches(const Graphic::Space& space);
  void Regroup();
  void Fill(Batch& batch);

  Canvas& root;
  std::vector<Entry> entries;
  std::vector<int> sortOrders;
  std::vector<Batch> batches;
  Graphic::Space refreshedFor;
  UiMesh scratch;
  PropertyBlock properties;
  bool isTreeStale = true;
  bool isGroupingStale = true;
  bool isAnyBatchStale = false;
};

}  // namespace Qel
