#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "engine/base/Recycled.h"
#include "engine/gpu/Resource.h"

namespace Qel {

class PackedMesh;

// The vertex of what is built while the game runs: interface, particles, lines. Any struct with a Layout() will do.
struct StreamVertex {
  Vec3 position;
  Color32 color;
  Vec2 uv;
  Vec4 extra;

  static VertexLayout Layout() {
    static constexpr VertexAttribute attributes[] = {{Attribute::Position, 3, offsetof(StreamVertex, position)},
                                                     {Attribute::Color, 4, offsetof(StreamVertex, color)},
                                                     {Attribute::Uv, 2, offsetof(StreamVertex, uv)},
                                                     {Attribute::Extra, 4, offsetof(StreamVertex, extra)}};
    return {sizeof(StreamVertex), attributes};
  }
};

// Triangles ready to be drawn, held by whoever builds them. It may be written every frame or once: it keeps what it
// was given, and hands it to the device when it is next drawn.
class VertexStream {
 public:
  // Always the same kind of vertex.
  template <class Vertex, class Allocator>
  void SetVertices(const std::vector<Vertex, Allocator>& newVertices) {
    SetVertexBytes(Vertex::Layout(),
                   {reinterpret_cast<const uint8_t*>(newVertices.data()), newVertices.size() * sizeof(Vertex)});
  }
  // Each is below the number of vertices.
  void SetIndices(std::span<const uint32_t> newIndices);
  // In place of those two: draws from the streams and indices of a mesh, which it shares.
  void SetPacked(std::shared_ptr<const PackedMesh> mesh);
  // Draws these vertices in place of the packed mesh's first stream. They have that stream's layout and length.
  void ReplaceFirstStream(ByteView bytes);

  IndexRange All() const;
  ResourceId OnDevice(Device& device) const;

 private:
  void SetVertexBytes(const VertexLayout& newLayout, ByteView bytes);
  ResourceId PackedOnDevice(Device& device) const;

  std::shared_ptr<const PackedMesh> packed;
  VertexLayout layout;
  RecycledVector<uint8_t> vertices;
  RecycledVector<uint32_t> indices;
  size_t verticesNeeded = 0;
  mutable Resource resource;
  mutable bool verticesStale = false;
  mutable bool indicesStale = false;
};

}  // namespace Qel
