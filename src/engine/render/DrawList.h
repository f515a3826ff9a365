#pragma once

#include <limits>
#include <memory_resource>
#include <unordered_map>
#include <vector>

#include "engine/gpu/CommandBuffer.h"

namespace Qel {

class CameraFrame;
class Renderer;

// Which of a camera's renderers a pass draws, and how.
struct DrawFilter {
  PropertyId tag = PassTag::Forward;  // only those whose shader has such a pass
  int firstQueue = 0;
  int lastQueue = std::numeric_limits<int>::max();
  uint32_t renderingLayers = ~0u;
  const Material* overrideMaterial = nullptr;  // in place of their own
  size_t overridePass = 0;
};

// What one camera has found to draw. Its CameraFrame owns it.
class DrawList {
 public:
  // --- For Renderer::Submit. The transparent parts of one renderer keep their order. ---

  // Without `properties`, the renderer's are taken.
  void Add(const Material& material, const VertexStream& stream, IndexRange range, const Mat4& model = {},
           const PropertyBlock* properties = nullptr, const Skin* skin = nullptr);

 private:
  friend class CameraFrame;

  // The renderer that is adding, and what was found out about it.
  struct Origin {
    Renderer* renderer = nullptr;
    float distance = 0;
    bool inView = false;
    bool inShadowMap = false;
  };
  struct Item;
  // What the instances of one draw call have in common.
  struct BatchKey {
    struct Hash {
      size_t operator()(const BatchKey& key) const;
    };
    bool operator==(const BatchKey&) const = default;

    const Material* material;
    const VertexStream* stream;
    IndexRange range;
    const PropertyBlock* properties;
    const Skin* skin;
    bool mirrored;
  };
  // The opaque items of one key.
  struct Group {
    auto operator<=>(const Group&) const = default;

    float nearest;
    const Item* first;
  };
  struct Item {
    BatchKey Batch() const { return {material, stream, range, properties, skin, mirrored}; }
    bool Passes(const DrawFilter& filter) const;

    Origin origin;
    const Material* material = nullptr;
    const VertexStream* stream = nullptr;
    IndexRange range;
    const PropertyBlock* properties = nullptr;
    const Skin* skin = nullptr;
    int queue = 0;
    bool mirrored = false;
    Mat4 model;
    Group* group = nullptr;  // null for a transparent one
  };

  void Clear();
  void Sort();
  // Neighbours that differ only in their matrix become one instanced draw.
  void Draw(CameraFrame& frame, const DrawFilter& filter, bool Origin::* place);
  void DrawInstances(CameraFrame& frame, const DrawFilter& filter, const Item& item);

  Origin adding;
  std::vector<Item> items;
  std::pmr::unsynchronized_pool_resource groupMemory;  // so that a frame allocates nothing
  std::pmr::unordered_map<BatchKey, Group, BatchKey::Hash> groups{&groupMemory};
  std::vector<const Item*> sorted;
  std::vector<Mat4> instances;
};

}  // namespace Qel
