#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/gpu/VertexStream.h"
#include "engine/object/Asset.h"

namespace Qel {

// The bones that move one vertex. The weights add up to 1, and unused ones are 0.
struct SkinWeights {
  std::array<uint16_t, 4> bones{};
  std::array<float, 4> weights{1, 0, 0, 0};
};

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

// All of a mesh as a plain value, which any thread may build. A list by vertex is as long as `positions`, or empty.
struct MeshData {
  // From the text of a .mesh file (docs/rendering.md). Throws std::runtime_error.
  static MeshData Parse(std::string_view text);
  // Throws std::runtime_error if a list has the wrong length, or a number points at nothing.
  void Validate() const;
  // Smooth across shared vertices.
  void ComputeNormals();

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

// A shape that renderers share: a .mesh file, or MakeAsset<Mesh>(data).
class Mesh : public Asset {
 public:
  explicit Mesh(MeshData data = {});

  // The cube that stands in for a broken mesh.
  static AssetRef<Mesh> Placeholder();

  const MeshData& Data() const { return *data; }
  // For jobs: stays as it is, whatever becomes of the mesh.
  std::shared_ptr<const MeshData> SharedData() const { return data; }
  // Validates it, and computes the bounds.
  void SetData(MeshData newData);

  const Bounds& LocalBounds() const { return bounds; }
  size_t SubMeshCount() const { return subMeshes.size(); }
  IndexRange SubMesh(size_t index) const { return subMeshes.at(index); }
  // An empty range hides it. Data() goes on telling the first one.
  void SetSubMesh(size_t index, IndexRange range);
  std::optional<size_t> FindBlendShape(std::string_view name) const;

  std::vector<MeshVertex> Vertices() const;
  const VertexStream& Stream() const;

 private:
  std::shared_ptr<const MeshData> data;
  std::vector<IndexRange> subMeshes;
  Bounds bounds;
  mutable std::optional<VertexStream> stream;  // made when it is first drawn
};

}  // namespace Qel
