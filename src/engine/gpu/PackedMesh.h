#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/gpu/Device.h"

namespace Qel {

// How far some vertices move at a weight of 100.
struct BlendShape {
  struct Delta {
    uint32_t vertex = 0;
    Vec3 position;
    Vec3 normal;
  };

  std::string name;
  std::vector<Delta> deltas;
};

// One attribute of a packed mesh. Those of a stream follow each other without gaps, in the order of the list.
struct VertexAttributeDescriptor {
  Attribute attribute;
  VertexFormat format;
  int components;
  size_t stream;

  bool operator==(const VertexAttributeDescriptor&) const = default;
};

// The triangles of one material, and the vertices that they use.
struct SubMeshDescriptor {
  Bounds bounds;
  IndexRange indices;
  uint32_t firstVertex = 0;
  uint32_t vertexCount = 0;
};

// A vertex in the first stream of a skinned mesh: all that bones and blend shapes change.
struct SurfaceVertex {
  Vec3 position;
  Vec3 normal = Axis::Up;
  Vec4 tangent{1, 0, 0, 1};
};

// IEEE 754 binary16. Rounds to the nearest, and a tie away from zero.
uint16_t FloatToHalf(float value);
float HalfToFloat(uint16_t half);

// A mesh in the bytes that the device draws from: up to three vertex streams and an index buffer. It is a plain
// value, so jobs may read one, or fill separate ranges of one, at the same time.
class PackedMesh {
 public:
  static constexpr size_t MaxStreams = 3;

  // The narrowest format that can address this many vertices.
  static IndexFormat IndexFormatFor(size_t vertexCount) {
    return vertexCount > UINT16_MAX ? IndexFormat::UInt32 : IndexFormat::UInt16;
  }

  // Both allocate their buffers, filled with zeros.
  void SetVertexBufferParams(size_t count, std::vector<VertexAttributeDescriptor> layout);
  void SetIndexBufferParams(size_t count, IndexFormat format);

  size_t VertexCount() const { return vertexCount; }
  size_t IndexCount() const { return indices.size() / SizeOf(indexFormat); }
  IndexFormat FormatOfIndices() const { return indexFormat; }
  const std::vector<VertexAttributeDescriptor>& Attributes() const { return attributes; }
  // Null if the mesh lacks it.
  const VertexAttributeDescriptor* Find(Attribute attribute) const;
  // It points into this mesh. A stream without attributes has a stride of 0.
  VertexLayout LayoutOf(size_t stream) const { return {strides.at(stream), streamAttributes[stream]}; }
  // Of the vertices and the indices.
  size_t ByteCount() const;

  // Typed views. They throw std::logic_error if the record's size is not that of the buffer's elements.
  template <class Record>
  std::span<Record> Stream(size_t stream) {
    return View<Record>(streams.at(stream), strides[stream]);
  }
  template <class Record>
  std::span<const Record> Stream(size_t stream) const {
    return View<const Record>(streams.at(stream), strides[stream]);
  }
  template <class Index>
  std::span<Index> Indices() {
    return View<Index>(indices, SizeOf(indexFormat));
  }
  template <class Index>
  std::span<const Index> Indices() const {
    return View<const Index>(indices, SizeOf(indexFormat));
  }
  ByteView StreamBytes(size_t stream) const { return streams.at(stream); }
  ByteView IndexBytes() const { return indices; }

  // One attribute of every vertex as floats, with 0 for missing components. Empty if the mesh lacks it.
  std::vector<Vec4> ReadAttribute(Attribute attribute) const;
  std::vector<uint32_t> ReadIndices(IndexRange range) const;
  // Converts to the index format. Throws std::out_of_range if they don't fit into the buffer.
  void WriteIndices(size_t start, std::span<const uint32_t> values);

  std::vector<SubMeshDescriptor> subMeshes;
  Bounds bounds;
  std::vector<Mat4> bindPoses;  // by bone: from the mesh's space to the bone's
  std::vector<BlendShape> blendShapes;

 private:
  template <class Record>
  static std::span<Record> View(auto& bytes, size_t elementSize) {
    if (sizeof(Record) != elementSize) throw std::logic_error("the record doesn't match the mesh's layout");
    return {reinterpret_cast<Record*>(bytes.data()), bytes.size() / elementSize};
  }

  size_t vertexCount = 0;
  std::vector<VertexAttributeDescriptor> attributes;
  std::array<std::vector<VertexAttribute>, MaxStreams> streamAttributes;
  std::array<size_t, MaxStreams> strides{};
  std::array<Bytes, MaxStreams> streams;
  IndexFormat indexFormat = IndexFormat::UInt16;
  Bytes indices;
};

}  // namespace Qel
