#include "engine/gpu/Mesh.h"

#include "engine/assets/AssetReader.h"

namespace Qel {
namespace {

void Require(bool holds, const char* complaint) {
  if (!holds) throw std::runtime_error(complaint);
}

bool LiesWithin(IndexRange range, const std::vector<uint32_t>& indices) {
  return uint64_t{range.start} + range.count <= indices.size() && range.count % 3 == 0;
}

AssetDraft DecodeMesh(const AssetData& data) {
  return {.finish = [parsed = MeshData::Parse(AsText(data.bytes))](const auto&) { return MakeAsset<Mesh>(parsed); }};
}

const AssetReader reader(".mesh", &DecodeMesh, &Mesh::Placeholder);

}  // namespace

void MeshData::Validate() const {
  const size_t count = positions.size();
  for (const size_t length : {normals.size(), colors.size(), uvs.size(), uvs2.size(), skin.size()}) {
    Require(length == 0 || length == count, "the lists by vertex differ in length");
  }
  Require(std::ranges::all_of(positions, &IsFinite), "a position is no number");
  Require(indices.size() % 3 == 0, "the indices make no whole triangles");
  for (const uint32_t index : indices) Require(index < count, "a triangle names a vertex that isn't there");
  for (const IndexRange range : subMeshes) Require(LiesWithin(range, indices), "a sub-mesh lies beyond the triangles");
  for (const SkinWeights& weights : skin) {
    Require(std::ranges::max(weights.bones) < bindPoses.size(), "a vertex names a bone that isn't there");
  }
  for (const BlendShape& shape : blendShapes) {
    for (const BlendShape::Delta& delta : shape.deltas) {
      Require(delta.vertex < count, "a blend shape names a vertex that isn't there");
    }
  }
}

void MeshData::ComputeNormals() {
  normals.assign(positions.size(), {});
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const Vec3 first = positions.at(indices[i]);
    const Vec3 byArea = glm::cross(positions.at(indices[i + 1]) - first, positions.at(indices[i + 2]) - first);
    for (size_t corner = 0; corner < 3; ++corner) normals[indices[i + corner]] += byArea;
  }
  for (Vec3& normal : normals) normal = SquaredLength(normal) > 0 ? glm::normalize(normal) : Axis::Up;
}

VertexLayout MeshVertex::Layout() {
  static constexpr VertexAttribute attributes[] = {{Attribute::Position, 3, offsetof(MeshVertex, position)},
                                                   {Attribute::Normal, 3, offsetof(MeshVertex, normal)},
                                                   {Attribute::Color, 4, offsetof(MeshVertex, color)},
                                                   {Attribute::Uv, 2, offsetof(MeshVertex, uv)},
                                                   {Attribute::Uv2, 2, offsetof(MeshVertex, uv2)}};
  return {sizeof(MeshVertex), attributes};
}

Mesh::Mesh(MeshData data) { SetData(std::move(data)); }

AssetRef<Mesh> Mesh::Placeholder() {
  MeshData cube;
  for (int corner = 0; corner < 8; ++corner) {
    cube.positions.push_back(Vec3(corner & 1, corner >> 1 & 1, corner >> 2) - 0.5f);
    cube.colors.push_back({255, 0, 255, 255});
  }
  cube.indices = {0, 2, 3, 0, 3, 1, 5, 7, 6, 5, 6, 4, 4, 6, 2, 4, 2, 0,
                  1, 3, 7, 1, 7, 5, 2, 6, 7, 2, 7, 3, 4, 0, 1, 4, 1, 5};
  cube.ComputeNormals();
  return MakeAsset<Mesh>(std::move(cube));
}

void Mesh::SetData(MeshData newData) {
  newData.Validate();
  if (newData.subMeshes.empty()) newData.subMeshes.push_back({0, static_cast<uint32_t>(newData.indices.size())});
  data = std::make_shared<const MeshData>(std::move(newData));
  subMeshes = data->subMeshes;
  bounds = {data->positions.empty() ? Vec3() : data->positions.front()};
  for (const Vec3& position : data->positions) bounds.Encapsulate(position);
  stream.reset();
}

void Mesh::SetSubMesh(size_t index, IndexRange range) {
  Require(LiesWithin(range, data->indices), "a sub-mesh lies beyond the triangles");
  subMeshes.at(index) = range;
}

std::optional<size_t> Mesh::FindBlendShape(std::string_view name) const {
  const auto found = std::ranges::find(data->blendShapes, name, &BlendShape::name);
  if (found == data->blendShapes.end()) return std::nullopt;
  return found - data->blendShapes.begin();
}

std::vector<MeshVertex> Mesh::Vertices() const {
  std::vector<MeshVertex> vertices(data->positions.size());
  const auto fill = [&vertices](auto field, const auto& values) {
    for (size_t i = 0; i < values.size(); ++i) vertices[i].*field = values[i];
  };
  fill(&MeshVertex::position, data->positions);
  fill(&MeshVertex::normal, data->normals);
  fill(&MeshVertex::color, data->colors);
  fill(&MeshVertex::uv, data->uvs);
  fill(&MeshVertex::uv2, data->uvs2);
  return vertices;
}

const VertexStream& Mesh::Stream() const {
  if (!stream) {
    stream.emplace();
    stream->SetVertices(Vertices());
    stream->SetIndices(data->indices);
  }
  return *stream;
}

}  // namespace Qel
