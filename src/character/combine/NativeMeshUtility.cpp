#include "character/combine/NativeMeshUtility.h"

#include <fmt/format.h>

#include "character/combine/VertexStreams.h"
#include "engine/task/Combine.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

// One source sub-mesh, and where it goes.
struct InputSubMeshContext {
  MeshDataWrapper source;
  SubMeshDescriptor subMesh;
  std::vector<int> boneIndexMapping;
  uint32_t mappedBaseVertexBufferIndex = 0;
  uint32_t mappedBaseIndexBufferIndex = 0;
};

// What the jobs of one combine share. Each job writes a part of the target that no other job touches.
struct Combine {
  std::vector<InputSubMeshContext> inputs;
  PackedMesh target;
};

void Enclose(Bounds& bounds, const Bounds& other) {
  if (bounds == Bounds()) bounds = other;
  bounds.Encapsulate(other.Min());
  bounds.Encapsulate(other.Max());
}

// Places the sorted sources one after the other, and gives the target its sub-meshes and bounds.
void CreateSubMeshMapping(std::span<const MeshCombineDescriptor> descriptors, Combine& combine) {
  std::vector<SubMeshDescriptor>& groups = combine.target.subMeshes;
  SubMeshDescriptor whole;
  for (const MeshCombineDescriptor& descriptor : descriptors) {
    const auto source = MeshDataWrapper::Validate(descriptor.mesh->Packed(), descriptor.mesh->Describe());
    const SubMeshDescriptor& subMesh = source.meshData->subMeshes.at(descriptor.subMeshIndex);
    combine.inputs.push_back({source, subMesh, descriptor.boneIndexMapping, whole.vertexCount, whole.indices.count});
    if (descriptor.combinedSubMeshIndex > groups.size()) throw std::invalid_argument("a group has no sub-mesh");
    if (descriptor.combinedSubMeshIndex == groups.size()) {
      groups.push_back({.indices = {whole.indices.count, 0}, .firstVertex = whole.vertexCount});
    }
    for (SubMeshDescriptor* output : {&groups.back(), &whole}) {
      output->indices.count += subMesh.indices.count;
      output->vertexCount += subMesh.vertexCount;
      Enclose(output->bounds, subMesh.bounds);
    }
  }
  groups.push_back(whole);
  combine.target.bounds = whole.bounds;
}

void CopySubMesh(const InputSubMeshContext& input, PackedMesh& target) {
  const auto& [source, subMesh, mapping, baseVertex, baseIndex] = input;
  CopyVertices(source, target, {subMesh.vertexCount, subMesh.firstVertex, baseVertex}, mapping);
  CopyIndices(source, target, {subMesh.indices.count, subMesh.indices.start, baseIndex},
              static_cast<int>(baseVertex) - static_cast<int>(subMesh.firstVertex));
}

// Returns one shape for each name, in the order of their first appearance. A shape stores only the vertices that it
// moves, so those of other parts need no zero deltas.
std::vector<BlendShape> CombineBlendShapes(std::span<const InputSubMeshContext> inputSubMeshContexts) {
  std::vector<BlendShape> combined;
  for (const InputSubMeshContext& input : inputSubMeshContexts) {
    const std::vector<BlendShape>& shapes = input.source.meshData->blendShapes;
    const uint32_t first = input.subMesh.firstVertex;
    for (auto shape = shapes.begin(); shape != shapes.end(); ++shape) {
      auto target = std::ranges::find(combined, shape->name, &BlendShape::name);
      if (target == combined.end()) target = combined.insert(combined.end(), {shape->name});
      // If a mesh has two shapes of one name, the last one counts.
      if (std::ranges::find(shape + 1, shapes.end(), shape->name, &BlendShape::name) != shapes.end()) continue;
      for (const auto& [vertex, position, normal] : shape->deltas) {
        if (vertex < first || vertex - first >= input.subMesh.vertexCount) continue;
        target->deltas.push_back({vertex - first + input.mappedBaseVertexBufferIndex, position, normal});
      }
    }
  }
  return combined;
}

Task<> CombineAndApplyBlendShapesAsync(std::shared_ptr<Combine> combine) {
  return RunJob([combine] { combine->target.blendShapes = CombineBlendShapes(combine->inputs); });
}

void EnsureValidContext(const MeshCombineContext& context) {
  const int weights = context.skinWeightsCount;
  if (weights != 2 && weights != 4) throw NotSupported(fmt::format("{}={}", "SkinWeightsCount", weights));
}

// A bone that no source names keeps a zero matrix. A later mesh overwrites an earlier one's.
std::vector<Mat4> CreateBindposes(std::span<const InputSubMeshContext> inputs) {
  std::vector<Mat4> bindPoses;
  for (const InputSubMeshContext& input : inputs) {
    const std::vector<Mat4>& own = input.source.meshData->bindPoses;
    for (size_t bone = 0; bone < input.boneIndexMapping.size(); ++bone) {
      const auto index = static_cast<size_t>(input.boneIndexMapping[bone]);
      if (index >= bindPoses.size()) bindPoses.resize(index + 1, Mat4(0));
      if (bone < own.size()) bindPoses[index] = own[bone];
    }
  }
  return bindPoses;
}

}  // namespace

Task<> NativeMeshUtility::CombineAsync(std::vector<MeshCombineDescriptor> descriptors, MeshCombineContext context,
                                       AssetRef<Mesh> targetMesh) {
  EnsureValidContext(context);
  std::ranges::stable_sort(descriptors, {}, &MeshCombineDescriptor::combinedSubMeshIndex);

  const auto combine = std::make_shared<Combine>();
  PackedMesh& target = combine->target;
  CreateSubMeshMapping(descriptors, *combine);
  const SubMeshDescriptor whole = target.subMeshes.back();
  target.SetVertexBufferParams(whole.vertexCount, CreateVertexAttributeDescriptors(context.skinWeightsCount));
  target.SetIndexBufferParams(whole.indices.count, PackedMesh::IndexFormatFor(whole.vertexCount));

  std::vector<Task<>> jobs;
  for (size_t i = 0; i < combine->inputs.size(); ++i) {
    jobs.push_back(RunJob([combine, i] { CopySubMesh(combine->inputs[i], combine->target); }));
  }
  if (context.combineBlendShapes) jobs.push_back(CombineAndApplyBlendShapesAsync(combine));
  co_await All(std::move(jobs));

  target.bindPoses = CreateBindposes(combine->inputs);
  targetMesh->SetPacked(std::move(target));
}

}  // namespace Qel
