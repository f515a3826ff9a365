/*
 * Holds a mesh in up to three forms and checks its data on the way in. SetData validates a
 * MeshData and drops what was made from the last one; Packed and Stream then build the packed
 * buffers and the vertex stream when first asked, and keep them. After SetPacked the packed
 * buffers are the only source, the MeshData is empty, and `isPackedOnly` tells the other methods
 * where to look. Pack relies on Validate, since it indexes the lists unchecked.
 */
#include "engine/gpu/Mesh.h"

#include "engine/assets/AssetReader.h"

namespace Qel {
namespace {

void Require(bool holds, const char* complaint) {
  if (!holds) throw std::runtime_error(complaint);
}

bool LiesWithin(IndexRange range, size_t indexCount) {
  // The sum is made in 64 bits, as in 32 a start of 4294967295 and a count of 3 would wrap to 2
  // and pass.
  return uint64_t{range.start} + range.count <= indexCount && range.count % 3 == 0;
}

struct PaintVertex {
  Color32 color;
  Vec2 uv;
  Vec4 uv2;
};

struct SkinVertex {
  std::array<float, 4> weights;
  std::array<uint32_t, 4> bones;
};

// Equal weights keep their order, as the index decides between them: 0.2, 0.5, 0.2, 0.1 gives the
// order 1, 0, 2, 3.
SkinVertex HeaviestFirst(const SkinWeights& skin) {
  std::array order{0, 1, 2, 3};
  std::ranges::sort(order,
                    [&](int a, int b) { return std::pair(-skin.weights[a], a) < std::pair(-skin.weights[b], b); });
  SkinVertex vertex;
  for (size_t i = 0; i < order.size(); ++i) {
    vertex.weights[i] = skin.weights[order[i]];
    vertex.bones[i] = skin.bones[order[i]];
  }
  return vertex;
}

// Bounds and vertex range come only from the vertices that the indices name: 4, 5 and 7 give a
// first vertex of 4 and a count of 4, with the unused 6 in between. An empty range returns early,
// as it has no smallest index.
SubMeshDescriptor DescribeSubMesh(const MeshData& mesh, IndexRange range) {
  if (range.count == 0) return {.indices = range};
  const std::span used = std::span(mesh.indices).subspan(range.start, range.count);
  const auto [first, last] = std::ranges::minmax(used);
  Vec3 min = mesh.positions[first], max = min;
  for (const uint32_t index : used) {
    min = glm::min(min, mesh.positions[index]);
    max = glm::max(max, mesh.positions[index]);
  }
  return {Bounds::MinMax(min, max), range, first, last - first + 1};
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
  for (const IndexRange range : subMeshes)
    Require(LiesWithin(range, indices.size()), "a sub-mesh lies beyond the triangles");
  for (const SkinWeights& weights : skin) {
    // Bones of weight zero count too, so skin without bind poses is refused.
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
    // The cross product is as long as twice the triangle's area, so larger triangles weigh more in
    // a shared corner's normal. at() throws on a bad index, since this may run before Validate.
    const Vec3 byArea = glm::cross(positions.at(indices[i + 1]) - first, positions.at(indices[i + 2]) - first);
    for (size_t corner = 0; corner < 3; ++corner) normals[indices[i + corner]] += byArea;
  }
  // A vertex in no triangle, or only in ones without area, has a sum of zero, which can't be
  // normalized.
  for (Vec3& normal : normals) normal = SquaredLength(normal) > 0 ? glm::normalize(normal) : Axis::Up;
}

PackedMesh MeshData::Pack() const {
  using enum VertexFormat;
  // Each vertex struct is written straight into its stream, so its fields must match the layout's
  // entries for that stream in order and size. Lists that are empty get defaults, such as white
  // and an upward normal.
  std::vector<VertexAttributeDescriptor> layout{
      {Attribute::Position, Float32, 3, 0}, {Attribute::Normal, Float32, 3, 0}, {Attribute::Tangent, Float32, 4, 0},
      {Attribute::Color, UNorm8, 4, 1},     {Attribute::Uv, Float32, 2, 1},     {Attribute::Uv2, Float32, 4, 1}};
  if (!skin.empty())
    layout.insert(layout.end(), {{Attribute::BlendWeight, Float32, 4, 2}, {Attribute::BlendIndices, UInt32, 4, 2}});

  PackedMesh packed;
  packed.SetVertexBufferParams(positions.size(), std::move(layout));
  const std::span surface = packed.Stream<SurfaceVertex>(0);
  const std::span paint = packed.Stream<PaintVertex>(1);
  for (size_t i = 0; i < positions.size(); ++i) {
    surface[i] = {positions[i], normals.empty() ? Axis::Up : normals[i]};
    paint[i] = {colors.empty() ? Color32() : colors[i], uvs.empty() ? Vec2() : uvs[i],
                uvs2.empty() ? Vec4() : Vec4(uvs2[i], 0, 0)};
  }
  if (!skin.empty()) std::ranges::transform(skin, packed.Stream<SkinVertex>(2).begin(), &HeaviestFirst);
  packed.SetIndexBufferParams(indices.size(), PackedMesh::IndexFormatFor(positions.size()));
  packed.WriteIndices(0, indices);
  for (const IndexRange range : subMeshes) packed.subMeshes.push_back(DescribeSubMesh(*this, range));
  // Covers only the vertices in triangles, whereas SetData takes in every position.
  packed.bounds = DescribeSubMesh(*this, {0, static_cast<uint32_t>(indices.size())}).bounds;
  packed.bindPoses = bindPoses;
  packed.blendShapes = blendShapes;
  return packed;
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
    // Each bit of the number picks a side on one axis: corner 5 is 101 in binary, which gives
    // (0.5, -0.5, 0.5).
    cube.positions.push_back(Vec3(corner & 1, corner >> 1 & 1, corner >> 2) - 0.5f);
    cube.colors.push_back({255, 0, 255, 255});
  }
  // Wound so that the normals point outward: 0, 2, 3 gives (0, 0, -1).
  cube.indices = {0, 2, 3, 0, 3, 1, 5, 7, 6, 5, 6, 4, 4, 6, 2, 4, 2, 0,
                  1, 3, 7, 1, 7, 5, 2, 6, 7, 2, 7, 3, 4, 0, 1, 4, 1, 5};
  cube.ComputeNormals();
  return MakeAsset<Mesh>(std::move(cube));
}

void Mesh::SetData(MeshData newData) {
  // Comes first, so that bad data throws and leaves the mesh as it was.
  newData.Validate();
  if (newData.subMeshes.empty()) newData.subMeshes.push_back({0, static_cast<uint32_t>(newData.indices.size())});
  data = std::make_shared<const MeshData>(std::move(newData));
  subMeshes = data->subMeshes;
  // Starts at a vertex, as starting at zero would stretch the bounds to the origin.
  bounds = {data->positions.empty() ? Vec3() : data->positions.front()};
  for (const Vec3& position : data->positions) bounds.Encapsulate(position);
  packed.reset();
  isPackedOnly = false;
  stream.reset();
}

const std::shared_ptr<const PackedMesh>& Mesh::Packed() const {
  if (!packed) packed = std::make_shared<const PackedMesh>(data->Pack());
  return packed;
}

void Mesh::SetPacked(PackedMesh newPacked) {
  Require(!newPacked.subMeshes.empty(), "it has no sub-mesh");
  // Must come before the lines below, as it resets `packed` and `isPackedOnly`.
  SetData({});
  packed = std::make_shared<const PackedMesh>(std::move(newPacked));
  isPackedOnly = true;
  bounds = packed->bounds;
  subMeshes.clear();
  for (const SubMeshDescriptor& subMesh : packed->subMeshes) subMeshes.push_back(subMesh.indices);
}

AssetRef<Mesh> Mesh::Copy() const {
  const AssetRef<Mesh> copy = MakeAsset<Mesh>(*data);
  if (isPackedOnly) copy->SetPacked(*packed);
  return copy;
}

void Mesh::SetSubMesh(size_t index, IndexRange range) {
  Require(LiesWithin(range, isPackedOnly ? packed->IndexCount() : data->indices.size()),
          "a sub-mesh lies beyond the triangles");
  subMeshes.at(index) = range;
}

std::optional<size_t> Mesh::FindBlendShape(std::string_view shapeName) const {
  const auto found = std::ranges::find(BlendShapes(), shapeName, &BlendShape::name);
  if (found == BlendShapes().end()) return std::nullopt;
  return found - BlendShapes().begin();
}

std::vector<MeshVertex> Mesh::Vertices() const {
  std::vector<MeshVertex> vertices(data->positions.size());
  // Lists that are empty leave MeshVertex's defaults in place.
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

// The reference holds until the next SetData or SetPacked, which discard the stream.
const VertexStream& Mesh::Stream() const {
  if (stream) return *stream;
  stream.emplace();
  if (isPackedOnly) {
    stream->SetPacked(packed);
  } else {
    stream->SetVertices(Vertices());
    stream->SetIndices(data->indices);
  }
  return *stream;
}

}  // namespace Qel
