#pragma once

#include <cstddef>
#include <vector>

#include "engine/gpu/Resource.h"

namespace Qel {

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
  template <class Vertex>
  void SetVertices(const std::vector<Vertex>& newVertices) {
    SetVertexBytes(Vertex::Layout(),
                   {reinterpret_cast<const uint8_t*>(newVertices.data()), newVertices.size() * sizeof(Vertex)});
  }
  // Each is below the number of vertices.
  void SetIndices(std::span<const uint32_t> newIndices);

  IndexRange All() const { return {0, static_cast<uint32_t>(indices.size())}; }
  ResourceId OnDevice(Device& device) const;

 private:
  void SetVertexBytes(const VertexLayout& newLayout, ByteView bytes);

  VertexLayout layout;
  Bytes vertices;
  std::vector<uint32_t> indices;
  size_t verticesNeeded = 0;
  mutable Resource resource;
  mutable bool verticesStale = false;
  mutable bool indicesStale = false;
};

}  // namespace Qel
