#pragma once

#include "engine/gpu/PackedMesh.h"

// The vertex records of character meshes, and the copies that convert between them. Stream 0 holds position, normal
// and tangent (PNT), stream 1 the colour and two texture coordinates (CTT), stream 2 blend weights and indices (BWBI).
// Any thread may call these functions.
namespace Qel {

using Half = uint16_t;

using VertexDataPNT = SurfaceVertex;

struct VertexDataCTT {
  Color32 color;
  Vec2 texCoord0;
  Vec4 texCoord1;
};

struct VertexDataCompressedCTT {
  Color32 color;
  std::array<Half, 2> texCoord0;
  std::array<uint8_t, 4> texCoord1;
};

// A vertex with one bone of weight 1.
struct VertexDataBI {
  std::array<uint32_t, 1> blendIndices;
};

template <class Weight, class Index, size_t count>
struct VertexDataBWBI {
  std::array<Weight, count> blendWeights;
  std::array<Index, count> blendIndices;
};
using VertexDataBWBI2 = VertexDataBWBI<float, uint32_t, 2>;
using VertexDataBWBI4 = VertexDataBWBI<float, uint32_t, 4>;
using VertexDataCompressedBWBI2 = VertexDataBWBI<Half, uint16_t, 2>;
using VertexDataCompressedBWBI4 = VertexDataBWBI<Half, uint8_t, 4>;

static_assert(sizeof(VertexDataPNT) == 40 && sizeof(VertexDataCTT) == 28 && sizeof(VertexDataCompressedCTT) == 12);
static_assert(sizeof(VertexDataCompressedBWBI2) == 8 && sizeof(VertexDataCompressedBWBI4) == 12);

// Thrown for a mesh layout or a request that the combine does not support.
struct NotSupported : std::runtime_error {
  using runtime_error::runtime_error;
};

// A source mesh whose layout has been checked.
struct MeshDataWrapper {
  // Throws NotSupported, with `name` in the message.
  static MeshDataWrapper Validate(std::shared_ptr<const PackedMesh> meshData, std::string_view name);

  std::shared_ptr<const PackedMesh> meshData;
  bool stream1Compressed = false;
  bool stream2Compressed = false;
};

// Which elements a copy reads and writes.
struct CopyRange {
  size_t length = 0;
  size_t sourceOffset = 0;
  size_t targetOffset = 0;
};

// The layout of a combined mesh with 2 or 4 weights for each vertex.
std::vector<VertexAttributeDescriptor> CreateVertexAttributeDescriptors(int skinWeightCount);
// Returns 1, 2 or 4, or -1 for a layout that is not supported.
int GetSupportedBlendWeightCount(const PackedMesh& mesh);

// Fills all three streams of `target`, which has a combined layout. Throws NotSupported if a vertex names a bone
// that `boneIndexMapping` lacks, or one whose new index doesn't fit the target's format.
void CopyVertices(const MeshDataWrapper& source, PackedMesh& target, CopyRange range,
                  std::span<const int> boneIndexMapping);
// Adds `indexMappingOffset` to every index.
void CopyIndices(const MeshDataWrapper& source, PackedMesh& target, CopyRange range, int indexMappingOffset);

}  // namespace Qel
