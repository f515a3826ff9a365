#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/gpu/PackedMesh.h"
#include "engine/gpu/VertexStream.h"
#include "engine/object/Asset.h"

namespace Qel {

// The bones that move one vertex. The weights add up to 1, and unused ones are 0.
struct SkinWeights {
  std::array<uint16_t, 4> bones{};
  std::array<float, 4> weights{1, 0, 0, 0};
};

// All of a mesh as a plain value, which any thread may build. A list by vertex is as long as `positions`, or empty.
struct MeshData {
  // From the text of a .mesh file (docs/rendering.md). Throws std::runtime_error.
  static MeshData Parse(std::string_view text);
  // Throws std::runtime_error if a list has the wrong length, or a number points at nothing.
  void Validate() const;
  // Smooth across shared vertices.
  void ComputeNormals();
  // In three streams of full precision: SurfaceVertex; the colour and both uvs, the second with four components; four
  // weights, the heaviest first, and their bones. Without a skin there is no third stream.
  PackedMesh Pack() const;

  std::vector<Vec3> positions;
  std::vector<Vec3> normals;
  std::vector<Color32> colors;
  std::vector<Vec2> uvs;
  std::vector<Vec2> uvs2;
  std::vector<SkinWeights> skin;

  std::vector<uint32_t> indices;
  std::vector<IndexRange> subMeshes;  // they may overlap; none means one of everything
  std::vector<Mat4> bindPoses;        // by bone: from the mesh's space to the bone's
  std::vector<BlendShape> blendShapes;
};

// A mesh's vertex as the device gets it.
struct MeshVertex {
  Vec3 position;
  Vec3 normal = Axis::Up;
  Color32 color;
  Vec2 uv;
  Vec2 uv2;

  static VertexLayout Layout();
};

// A shape that renderers share: a .mesh file, or MakeAsset<Mesh>(data). It may be given packed streams instead, and
// is then drawn from those.
class Mesh : public Asset {
 public:
  explicit Mesh(MeshData data = {});

  // The cube that stands in for a broken mesh.
  static AssetRef<Mesh> Placeholder();

  // Empty after SetPacked.
  const MeshData& Data() const { return *data; }
  // For jobs: stays as it is, whatever becomes of the mesh.
  std::shared_ptr<const MeshData> SharedData() const { return data; }
  // Validates it, and computes the bounds.
  void SetData(MeshData newData);
  // For jobs too. Of a mesh that was given MeshData, it is made at the first call.
  const std::shared_ptr<const PackedMesh>& Packed() const;
  // Takes the mesh as it is, with its bounds: the caller vouches for its indices.
  void SetPacked(PackedMesh newPacked);
  AssetRef<Mesh> Copy() const;

  const std::vector<Mat4>& BindPoses() const { return isPackedOnly ? packed->bindPoses : data->bindPoses; }
  const std::vector<BlendShape>& BlendShapes() const { return isPackedOnly ? packed->blendShapes : data->blendShapes; }

  const Bounds& LocalBounds() const { return bounds; }
  size_t SubMeshCount() const { return subMeshes.size(); }
  IndexRange SubMesh(size_t index) const { return subMeshes.at(index); }
  // An empty range hides it. Data() goes on telling the first one.
  void SetSubMesh(size_t index, IndexRange range);
  std::optional<size_t> FindBlendShape(std::string_view shapeName) const;

  std::vector<MeshVertex> Vertices() const;
  const VertexStream& Stream() const;

  std::string name;  // of one that is made in code

 private:
  std::shared_ptr<const MeshData> data;
  mutable std::shared_ptr<const PackedMesh> packed;
  bool isPackedOnly = false;
  std::vector<IndexRange> subMeshes;
  Bounds bounds;
  mutable std::optional<VertexStream> stream;  // made when it is first drawn
};

}  // namespace Qel
