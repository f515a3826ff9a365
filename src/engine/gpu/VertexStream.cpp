#include "engine/gpu/VertexStream.h"

namespace Qel {

void VertexStream::SetVertexBytes(const VertexLayout& newLayout, ByteView bytes) {
  layout = newLayout;
  vertices.assign(bytes.begin(), bytes.end());
  verticesStale = true;
}

void VertexStream::SetIndices(std::span<const uint32_t> newIndices) {
  if (std::ranges::equal(indices, newIndices)) return;
  indices.assign(newIndices.begin(), newIndices.end());
  verticesNeeded = indices.empty() ? 0 : size_t{std::ranges::max(indices)} + 1;
  indicesStale = true;
}

ResourceId VertexStream::OnDevice(Device& device) const {
  // A driver would read beyond its buffer.
  if (vertices.empty() || verticesNeeded * layout.stride > vertices.size()) {
    throw std::out_of_range("an index lies beyond the last vertex");
  }
  if (!resource) {
    resource = {ResourceKind::Geometry, device.CreateGeometry(layout)};
    verticesStale = indicesStale = true;
  }
  if (std::exchange(verticesStale, false)) device.WriteVertices(resource.Id(), vertices);
  if (std::exchange(indicesStale, false)) device.WriteIndices(resource.Id(), indices);
  return resource.Id();
}

}  // namespace Qel
