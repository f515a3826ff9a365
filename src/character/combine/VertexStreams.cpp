/*
 * Checks that a mesh has an accepted skinned layout, and copies ranges of its vertices and indices
 * into a target with the compressed layout. Stream 0 holds the surface, stream 1 the colours and
 * UVs, stream 2 the bones. Validate comes first: it records which streams are compressed, and the
 * copying picks its source types from that. The target's buffers must have their layout and size
 * before the copying, which writes only the given range, so several copies can fill one target if
 * their ranges don't overlap.
 */
#include "character/combine/VertexStreams.h"

#include <limits>

#include <fmt/format.h>

#include "engine/base/EnumName.h"

namespace Qel {
namespace {

using enum VertexFormat;
using Layout = std::vector<VertexAttributeDescriptor>;

Layout SurfaceLayout() {
  return {
      {Attribute::Position, Float32, 3, 0}, {Attribute::Normal, Float32, 3, 0}, {Attribute::Tangent, Float32, 4, 0}};
}

// The colour has the same format in both variants. The compressed second UV set can only hold
// values from 0 to 1.
Layout PaintLayout(bool compressed) {
  return {{Attribute::Color, UNorm8, 4, 1},
          {Attribute::Uv, compressed ? Float16 : Float32, 2, 1},
          {Attribute::Uv2, compressed ? UNorm8 : Float32, 4, 1}};
}

Layout BlendLayout(int count, bool compressed) {
  // One bone for each vertex needs no weight, and has no compressed variant.
  if (count == 1) return {{Attribute::BlendIndices, UInt32, 1, 2}};
  // Four 8-bit indices take as much room as two 16-bit ones. The price is that a mesh with four
  // weights can only use the bones 0 to 255.
  const VertexFormat narrowIndex = count == 4 ? UInt8 : UInt16;
  return {{Attribute::BlendWeight, compressed ? Float16 : Float32, count, 2},
          {Attribute::BlendIndices, compressed ? narrowIndex : UInt32, count, 2}};
}

// The attributes of the stream must match in format, size and order; one too many or too few fails
// as well. `wanted` must not be empty, since its first entry names the stream.
bool StreamIs(const PackedMesh& mesh, const Layout& wanted) {
  Layout present = mesh.Attributes();
  std::erase_if(present, [&](const VertexAttributeDescriptor& each) { return each.stream != wanted.front().stream; });
  return present == wanted;
}

template <class Source, class Target, class Convert>
void CopyElements(std::span<const Source> source, std::span<Target> target, CopyRange range, Convert convert) {
  // Both ranges are checked before the first element is written.
  if (range.sourceOffset + range.length > source.size() || range.targetOffset + range.length > target.size()) {
    throw std::out_of_range("a sub-mesh lies beyond its mesh");
  }
  std::ranges::transform(source.subspan(range.sourceOffset, range.length), target.subspan(range.targetOffset).begin(),
                         convert);
}

// NaN counts as 1.
uint8_t ToUNorm8(float value) { return value < 1 ? static_cast<uint8_t>(std::max(value, 0.0f) * 255 + 0.5f) : 255; }

// The first UV set may tile beyond 1, since half floats keep such values. The second is clamped
// and rounded: 0.5 becomes 128.
VertexDataCompressedCTT Compress(const VertexDataCTT& vertex) {
  const Vec4& second = vertex.texCoord1;
  return {vertex.color,
          {FloatToHalf(vertex.texCoord0.x), FloatToHalf(vertex.texCoord0.y)},
          {ToUNorm8(second.x), ToUNorm8(second.y), ToUNorm8(second.z), ToUNorm8(second.w)}};
}

// These overloads give ConvertBlend one way to read a weight as a float, whether it is implied, a
// float or a half.
float WeightOf(const VertexDataBI&, size_t) { return 1; }
template <class Index, size_t count>
float WeightOf(const VertexDataBWBI<float, Index, count>& vertex, size_t slot) {
  return vertex.blendWeights[slot];
}
template <class Index, size_t count>
float WeightOf(const VertexDataBWBI<Half, Index, count>& vertex, size_t slot) {
  return HalfToFloat(vertex.blendWeights[slot]);
}

template <class Index>
Index MapBone(size_t bone, std::span<const int> mapping) {
  if (bone >= mapping.size()) throw NotSupported(fmt::format("a vertex names bone {}, which its renderer lacks", bone));
  // The index must fit the target's type: 256 fails with four weights and fits with two. A
  // negative entry fails as well.
  if (!std::in_range<Index>(mapping[bone])) {
    throw NotSupported(fmt::format("the skeleton has more than {} bones", std::numeric_limits<Index>::max() + 1));
  }
  return static_cast<Index>(mapping[bone]);
}

// The slots that the source lacks stay 0. Weights are normalised again only where four become two.
template <class Target, class Source>
Target ConvertBlend(const Source& source, std::span<const int> mapping) {
  Target target{};
  using Index = decltype(target.blendIndices)::value_type;
  // From one bone to four, one slot is filled; from four to two, the first two are, whichever
  // weigh most.
  const size_t slots = std::min(source.blendIndices.size(), target.blendIndices.size());
  for (size_t slot = 0; slot < slots; ++slot) {
    target.blendWeights[slot] = FloatToHalf(WeightOf(source, slot));
    // The bone is mapped even if its weight is 0, so unused slots must name a valid bone too.
    target.blendIndices[slot] = MapBone<Index>(source.blendIndices[slot], mapping);
  }
  // Weights of 0.5, 0.3, 0.1 and 0.1 become 0.625 and 0.375. If the first two are both 0, the
  // first bone gets the full weight, which avoids a division by zero.
  if (slots < source.blendIndices.size()) {
    const float sum = WeightOf(source, 0) + WeightOf(source, 1);
    target.blendWeights[0] = FloatToHalf(sum > 0 ? WeightOf(source, 0) / sum : 1);
    target.blendWeights[1] = FloatToHalf(sum > 0 ? WeightOf(source, 1) / sum : 0);
  }
  return target;
}

template <class Target>
void CopyBlend(const MeshDataWrapper& source, std::span<Target> target, CopyRange range, std::span<const int> mapping) {
  // The argument only carries the source's vertex type; its value is not used.
  const auto from = [&]<class Source>(Source) {
    CopyElements(source.meshData->Stream<Source>(2), target, range,
                 [mapping](const Source& vertex) { return ConvertBlend<Target>(vertex, mapping); });
  };
  switch (GetSupportedBlendWeightCount(*source.meshData)) {
    case 1: return from(VertexDataBI());
    case 2: return source.stream2Compressed ? from(VertexDataCompressedBWBI2()) : from(VertexDataBWBI2());
    // This is the case of four weights, as Validate has turned away meshes for which the count is
    // -1.
    default: return source.stream2Compressed ? from(VertexDataCompressedBWBI4()) : from(VertexDataBWBI4());
  }
}

}  // namespace

std::vector<VertexAttributeDescriptor> CreateVertexAttributeDescriptors(int skinWeightCount) {
  Layout layout = SurfaceLayout();
  for (const Layout& stream : {PaintLayout(/*compressed=*/true), BlendLayout(skinWeightCount, /*compressed=*/true)}) {
    layout.insert(layout.end(), stream.begin(), stream.end());
  }
  return layout;
}

// Returns 1, 2 or 4, or -1 for a mesh that can't be used. One index is accepted only without a
// weight attribute, two or four only with one.
int GetSupportedBlendWeightCount(const PackedMesh& mesh) {
  const VertexAttributeDescriptor* indices = mesh.Find(Attribute::BlendIndices);
  if (!indices) return -1;
  const int count = indices->components;
  const bool isSupported = mesh.Find(Attribute::BlendWeight) ? count == 2 || count == 4 : count == 1;
  return isSupported ? count : -1;
}

MeshDataWrapper MeshDataWrapper::Validate(std::shared_ptr<const PackedMesh> meshData, std::string_view name) {
  const PackedMesh& mesh = *meshData;
  if (mesh.Find(Attribute::Extra)) {
    throw NotSupported(fmt::format("{} has not supported verterx attribute : {}", name, NameOf(Attribute::Extra)));
  }
  // A count of -1 needs no check of its own: the layout built from it below matches no mesh, so
  // the mesh is rejected there.
  const int weights = GetSupportedBlendWeightCount(mesh);
  const bool stream1Compressed = StreamIs(mesh, PaintLayout(/*compressed=*/true));
  // With one bone both variants are the same, so the flag stays false and the uncompressed
  // comparison accepts the stream.
  const bool stream2Compressed = weights > 1 && StreamIs(mesh, BlendLayout(weights, /*compressed=*/true));
  const bool isAccepted = StreamIs(mesh, SurfaceLayout()) &&
                          (stream1Compressed || StreamIs(mesh, PaintLayout(/*compressed=*/false))) &&
                          (stream2Compressed || StreamIs(mesh, BlendLayout(weights, /*compressed=*/false)));
  if (!isAccepted) throw NotSupported(fmt::format("{} doesn't have the vertex layout of a skinned mesh", name));
  // CopyIndices reads the source's indices as 16-bit values.
  if (mesh.FormatOfIndices() != IndexFormat::UInt16) throw NotSupported(fmt::format("{} has 32-bit indices", name));
  return {std::move(meshData), stream1Compressed, stream2Compressed};
}

void CopyVertices(const MeshDataWrapper& source, PackedMesh& target, CopyRange range,
                  std::span<const int> boneIndexMapping) {
  const PackedMesh& mesh = *source.meshData;
  CopyElements(mesh.Stream<VertexDataPNT>(0), target.Stream<VertexDataPNT>(0), range, std::identity());

  const std::span paint = target.Stream<VertexDataCompressedCTT>(1);
  if (source.stream1Compressed) {
    CopyElements(mesh.Stream<VertexDataCompressedCTT>(1), paint, range, std::identity());
  } else {
    CopyElements(mesh.Stream<VertexDataCTT>(1), paint, range, &Compress);
  }

  // The target's own layout decides how many weights are written, whatever the source has.
  if (GetSupportedBlendWeightCount(target) == 4) {
    CopyBlend(source, target.Stream<VertexDataCompressedBWBI4>(2), range, boneIndexMapping);
  } else {
    CopyBlend(source, target.Stream<VertexDataCompressedBWBI2>(2), range, boneIndexMapping);
  }
}

// The offset moves indices from the source's vertex numbers to the target's, and may be negative.
// If a sub-mesh starts at vertex 100 and is placed at 40, the offset is -60 and index 105 becomes
// 45. The sum is an int, so it is narrowed only after the offset has been added.
void CopyIndices(const MeshDataWrapper& source, PackedMesh& target, CopyRange range, int indexMappingOffset) {
  const auto into = [&]<class Index>(std::span<Index> indices) {
    CopyElements(source.meshData->Indices<uint16_t>(), indices, range,
                 [=](uint16_t index) { return static_cast<Index>(index + indexMappingOffset); });
  };
  target.FormatOfIndices() == IndexFormat::UInt16 ? into(target.Indices<uint16_t>()) : into(target.Indices<uint32_t>());
}

}  // namespace Qel
