/*
 * Holds triangles in memory and uploads what has changed when they are drawn. The setters store
 * data and raise stale flags; OnDevice creates the geometry if needed, then writes the stale
 * parts. With a packed mesh, layouts and indices come from the mesh, and `vertices` only stands in
 * for its first stream.
 */
#include "engine/gpu/VertexStream.h"

#include "engine/gpu/PackedMesh.h"

namespace Qel {

void VertexStream::SetVertexBytes(const VertexLayout& newLayout, ByteView bytes) {
  layout = newLayout;
  vertices.assign(bytes.begin(), bytes.end());
  verticesStale = true;
}

void VertexStream::SetIndices(std::span<const uint32_t> newIndices) {
  // Unchanged indices skip both the search for the largest and the upload.
  if (std::ranges::equal(indices, newIndices)) return;
  indices.assign(newIndices.begin(), newIndices.end());
  // Indices 0, 1, 2, 2, 1, 3 need 4 vertices. Widening before the addition keeps the largest
  // uint32_t from wrapping to 0.
  verticesNeeded = indices.empty() ? 0 : size_t{std::ranges::max(indices)} + 1;
  indicesStale = true;
}

void VertexStream::SetPacked(std::shared_ptr<const PackedMesh> mesh) {
  *this = {};
  // The reset above drops the old geometry too, whose layouts may not suit this mesh.
  packed = std::move(mesh);
}

void VertexStream::ReplaceFirstStream(ByteView bytes) {
  if (!packed || bytes.size() != packed->StreamBytes(0).size()) throw std::logic_error("the stream has another size");
  // The layout can be empty, as PackedOnDevice asks the mesh for it.
  SetVertexBytes({}, bytes);
}

IndexRange VertexStream::All() const {
  return {0, static_cast<uint32_t>(packed ? packed->IndexCount() : indices.size())};
}

ResourceId VertexStream::PackedOnDevice(Device& device) const {
  if (!resource) {
    const std::array layouts{packed->LayoutOf(0), packed->LayoutOf(1), packed->LayoutOf(2)};
    resource = {ResourceKind::Geometry, device.CreateGeometry(layouts)};
    // The other streams and the indices are written just once, with the geometry; only stream 0
    // can be replaced later.
    for (size_t i = 1; i < layouts.size(); ++i) device.WriteVertices(resource.Id(), i, packed->StreamBytes(i));
    device.WriteIndices(resource.Id(), packed->IndexBytes(), packed->FormatOfIndices());
    verticesStale = true;
  }
  if (std::exchange(verticesStale, false)) {
    device.WriteVertices(resource.Id(), 0, vertices.empty() ? packed->StreamBytes(0) : ByteView(vertices));
  }
  return resource.Id();
}

// Vertices and indices are set separately and may disagree in between, so they are checked here: a
// largest index of 3 with a stride of 40 needs 160 bytes.
ResourceId VertexStream::OnDevice(Device& device) const {
  if (packed) return PackedOnDevice(device);
  // The driver would read beyond the vertex buffer.
  if (vertices.empty() || verticesNeeded * layout.stride > vertices.size()) {
    throw std::out_of_range("an index lies beyond the last vertex");
  }
  if (!resource) {
    resource = {ResourceKind::Geometry, device.CreateGeometry({&layout, 1})};
    verticesStale = indicesStale = true;
  }
  if (std::exchange(verticesStale, false)) device.WriteVertices(resource.Id(), 0, vertices);
  if (std::exchange(indicesStale, false)) {
    const ByteView bytes(reinterpret_cast<const uint8_t*>(indices.data()), indices.size() * sizeof(uint32_t));
    device.WriteIndices(resource.Id(), bytes, IndexFormat::UInt32);
  }
  return resource.Id();
}

}  // namespace Qel
