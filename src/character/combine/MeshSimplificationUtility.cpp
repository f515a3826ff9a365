/*
 * Makes a simplified copy of a combined mesh. A job decimates the separate sub-meshes from their
 * positions alone, then builds a new packed mesh from the vertices that remain and the new
 * triangle lists. The vertices go in before the indices, because the sub-mesh table and the index
 * format depend on the target's vertex count. The target asset is set once, after the job has
 * succeeded, so an exception in the job passes through the await before the target is touched.
 */
#include "character/combine/MeshSimplificationUtility.h"

#include "character/combine/VertexStreams.h"
#include "engine/decimation/Decimate.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

// One list for each sub-mesh keeps them apart, so triangles[i] of the result still belongs to
// source.subMeshes[i].
DecimatedMesh DecimateSubMeshes(const PackedMesh& source, size_t subMeshCount, float quality) {
  std::vector<Vec3> positions;
  for (const VertexDataPNT& vertex : source.Stream<VertexDataPNT>(0)) positions.push_back(vertex.position);
  std::vector<std::vector<uint32_t>> triangles;
  for (size_t i = 0; i < subMeshCount; ++i) triangles.push_back(source.ReadIndices(source.subMeshes[i].indices));
  return Decimate(positions, triangles, quality);
}

// The remaining vertices keep all their attributes, but only their first two bones.
void FillVertexBuffer(const PackedMesh& source, std::span<const uint32_t> sourceVertices, PackedMesh& target) {
  // Streams 0 and 1 are copied without conversion, so the source must already have the compressed
  // layout for its colours and UVs.
  const std::span surface = source.Stream<VertexDataPNT>(0);
  const std::span paint = source.Stream<VertexDataCompressedCTT>(1);
  const std::vector<Vec4> weights = source.ReadAttribute(Attribute::BlendWeight);
  const std::vector<Vec4> bones = source.ReadAttribute(Attribute::BlendIndices);
  target.SetVertexBufferParams(sourceVertices.size(), CreateVertexAttributeDescriptors(2));
  for (size_t to = 0; to < sourceVertices.size(); ++to) {
    // The new vertex `to` is a copy of the source vertex `from`; the new triangle lists count in
    // `to`.
    const uint32_t from = sourceVertices[to];
    target.Stream<VertexDataPNT>(0)[to] = surface[from];
    target.Stream<VertexDataCompressedCTT>(1)[to] = paint[from];
    target.Stream<VertexDataCompressedBWBI2>(2)[to] = {
        {FloatToHalf(weights.at(from).x), FloatToHalf(weights[from].y)},
        {static_cast<uint16_t>(bones.at(from).x), static_cast<uint16_t>(bones[from].y)}};
  }
}

// Also describes the sub-meshes.
void FillIndexBuffer(const PackedMesh& source, std::span<const std::vector<uint32_t>> triangles, PackedMesh& target) {
  // The sub-meshes share one vertex list, so each gets the full vertex range and not a slice of
  // its own.
  const auto vertexCount = static_cast<uint32_t>(target.VertexCount());
  uint32_t total = 0;
  for (size_t i = 0; i < triangles.size(); ++i) {
    const auto count = static_cast<uint32_t>(triangles[i].size());
    // Lists of 300 and 120 indices get the ranges {0, 300} and {300, 120}, and the sub-mesh for
    // the whole mesh then gets {0, 420}.
    target.subMeshes.push_back({source.subMeshes[i].bounds, {total, count}, 0, vertexCount});
    total += count;
  }
  // There are fewer lists than source sub-meshes when the last one was left out. It needs no
  // indices of its own, as its range covers those of the others.
  if (triangles.size() < source.subMeshes.size()) {
    target.subMeshes.push_back({source.subMeshes.back().bounds, {0, total}, 0, vertexCount});
  }
  target.SetIndexBufferParams(total, PackedMesh::IndexFormatFor(vertexCount));
  for (size_t i = 0; i < triangles.size(); ++i) target.WriteIndices(target.subMeshes[i].indices.start, triangles[i]);
}

PackedMesh Simplify(const PackedMesh& source, float quality, bool specialLastSubMesh) {
  // The flag counts as 1: with it, a source of three sub-meshes has two decimated. Otherwise the
  // triangles of the last one, which repeat the others, would be decimated and stored twice.
  const DecimatedMesh decimated = DecimateSubMeshes(source, source.subMeshes.size() - specialLastSubMesh, quality);
  PackedMesh target;
  FillVertexBuffer(source, decimated.sourceVertices, target);
  FillIndexBuffer(source, decimated.triangles, target);
  // The remaining vertices keep their source positions, so the source's bounds still enclose them.
  // The bone indices don't change either, so the bind poses stay valid.
  target.bounds = source.bounds;
  target.bindPoses = source.bindPoses;
  return target;
}

}  // namespace

Task<> MeshSimplificationUtility::SimplifyAsync(AssetRef<Mesh> sourceMesh, float quality, AssetRef<Mesh> targetMesh,
                                                bool specialLastSubMesh) {
  // The packed data is fetched here, before the job starts, and the job holds on to that instead
  // of the asset.
  Task<PackedMesh> job =
      RunJob([=, source = sourceMesh->Packed()] { return Simplify(*source, quality, specialLastSubMesh); });
  PackedMesh simplified = co_await std::move(job);
  targetMesh->SetPacked(std::move(simplified));
}

}  // namespace Qel
