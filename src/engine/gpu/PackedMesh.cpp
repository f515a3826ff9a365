/*
 * Lays out vertices and indices in raw byte buffers, and converts between those bytes and plain
 * floats or 32-bit indices. SetVertexBufferParams turns the list of attributes into the offsets
 * and strides by which ReadAttribute finds its bytes, and SetIndexBufferParams fixes the format
 * that ReadIndices and WriteIndices convert from and to. Both come before any reading or writing,
 * and calling one again discards what its buffers held.
 */
#include "engine/gpu/PackedMesh.h"

#include <bit>
#include <cstring>

#include <glm/gtc/packing.hpp>

namespace Qel {
namespace {

// Copies the bytes because they need not be aligned for T, and reading them through a cast pointer
// would be undefined.
template <class T>
T Load(const uint8_t* bytes) {
  T value;
  std::memcpy(&value, bytes, sizeof(T));
  return value;
}

size_t ComponentSize(VertexFormat format) {
  using enum VertexFormat;
  return format == UNorm8 || format == UInt8 ? 1 : format == Float16 || format == UInt16 ? 2 : 4;
}

// UNorm8 maps 0 to 255 onto 0 to 1, while the integer formats keep their value. A UInt32 above
// 2^24 may be rounded, since a float has 24 bits of precision.
float LoadComponent(const uint8_t* bytes, VertexFormat format) {
  switch (format) {
    case VertexFormat::Float32: return Load<float>(bytes);
    case VertexFormat::Float16: return HalfToFloat(Load<uint16_t>(bytes));
    case VertexFormat::UNorm8: return *bytes / 255.0f;
    case VertexFormat::UInt8: return *bytes;
    case VertexFormat::UInt16: return Load<uint16_t>(bytes);
    case VertexFormat::UInt32: return static_cast<float>(Load<uint32_t>(bytes));
  }
}

}  // namespace

uint16_t FloatToHalf(float value) {
  constexpr uint32_t Infinity = 0x7c00;
  constexpr uint32_t QuietNan = 0x7e00;
  // Halfway between 65504, the largest finite half, and 65536. As ties go away from zero, it
  // already becomes infinity.
  constexpr float Overflow = 65520;
  constexpr int DroppedBits = 13;
  const uint32_t sign = std::signbit(value) ? 0x8000 : 0;
  const float size = std::abs(value);
  if (std::isnan(size)) return sign | QuietNan;
  if (size >= Overflow) return sign | Infinity;
  // Subnormal halves count in steps of 2^-24. Rounding up to 1024 gives 0x0400, which is the
  // smallest normal half, so the seam needs no special case.
  if (size < 0x1p-14f) return sign | std::lround(size * 0x1p24f);  // subnormal
  // Moves the exponent's bias from 127 to 15: 1.0f is 0x3f800000 and becomes 0x07800000, which the
  // shift below turns into 0x3c00.
  const uint32_t rebiased = std::bit_cast<uint32_t>(size) - ((127 - 15) << 23);
  // Adding half of the dropped part rounds. A carry out of the mantissa raises the exponent, which
  // is the correct result. The shift binds tighter than the sign's |.
  return sign | (rebiased + (1 << (DroppedBits - 1))) >> DroppedBits;
}

float HalfToFloat(uint16_t half) { return glm::unpackHalf1x16(half); }

void PackedMesh::SetVertexBufferParams(size_t count, std::vector<VertexAttributeDescriptor> layout) {
  vertexCount = count;
  attributes = std::move(layout);
  streamAttributes = {};
  strides = {};
  for (const auto& [attribute, format, components, stream] : attributes) {
    // The stride so far is the offset of the next attribute: after three Float32 for a position, a
    // normal starts at 12 and the stride grows to 24. The at() throws for a stream beyond
    // MaxStreams.
    streamAttributes.at(stream).push_back({attribute, components, strides[stream], format});
    strides[stream] += ComponentSize(format) * components;
  }
  for (size_t stream = 0; stream < MaxStreams; ++stream) streams[stream].assign(count * strides[stream], 0);
}

void PackedMesh::SetIndexBufferParams(size_t count, IndexFormat format) {
  indexFormat = format;
  indices.assign(count * SizeOf(format), 0);
}

// The pointer goes into the list of attributes, so it doesn't outlast the next
// SetVertexBufferParams.
const VertexAttributeDescriptor* PackedMesh::Find(Attribute attribute) const {
  const auto found = std::ranges::find(attributes, attribute, &VertexAttributeDescriptor::attribute);
  return found == attributes.end() ? nullptr : &*found;
}

size_t PackedMesh::ByteCount() const {
  size_t count = indices.size();
  for (const Bytes& stream : streams) count += stream.size();
  return count;
}

std::vector<Vec4> PackedMesh::ReadAttribute(Attribute attribute) const {
  const VertexAttributeDescriptor* descriptor = Find(attribute);
  if (!descriptor) return {};
  const size_t stream = descriptor->stream;
  // The descriptor has no offset; that is kept only in the stream's own list, which
  // SetVertexBufferParams fills from the same attributes.
  const size_t offset = std::ranges::find(streamAttributes[stream], attribute, &VertexAttribute::attribute)->offset;
  std::vector<Vec4> values(vertexCount);
  for (size_t vertex = 0; vertex < vertexCount; ++vertex) {
    const uint8_t* bytes = &streams[stream][vertex * strides[stream] + offset];
    for (int i = 0; i < descriptor->components; ++i) {
      values[vertex][i] = LoadComponent(bytes + i * ComponentSize(descriptor->format), descriptor->format);
    }
  }
  return values;
}

std::vector<uint32_t> PackedMesh::ReadIndices(IndexRange range) const {
  // Adding in 64 bits keeps a large start and count from wrapping round to a small sum that would
  // pass.
  if (uint64_t{range.start} + range.count > IndexCount()) throw std::out_of_range("too few indices to read");
  const auto read = [range](auto all) {
    return std::vector<uint32_t>(all.begin() + range.start, all.begin() + range.start + range.count);
  };
  return indexFormat == IndexFormat::UInt16 ? read(Indices<uint16_t>()) : read(Indices<uint32_t>());
}

// With 16-bit indices the values must be at most 65535, because the copy keeps only their low 16
// bits.
void PackedMesh::WriteIndices(size_t start, std::span<const uint32_t> values) {
  if (start + values.size() > IndexCount()) throw std::out_of_range("too many indices to write");
  if (indexFormat == IndexFormat::UInt16) {
    std::ranges::copy(values, Indices<uint16_t>().subspan(start).begin());
  } else {
    std::ranges::copy(values, Indices<uint32_t>().subspan(start).begin());
  }
}

}  // namespace Qel
