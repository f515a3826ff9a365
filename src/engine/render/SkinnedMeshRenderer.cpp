#include "engine/render/SkinnedMeshRenderer.h"

#include "engine/fields/Fields.h"
#include "engine/render/RenderPipeline.h"

namespace Qel {
namespace {

constexpr float FullWeight = 100;
constexpr float RoomForPoses = 1.5f;

const Registered<SkinnedMeshRenderer> registered;

}  // namespace

void SkinnedMeshRenderer::Fields(FieldVisitor& f) {
  MeshRenderer::Fields(f);
  f("bones", bones);
  f("rootBone", rootBone);
  f("localBounds", localBounds);
  f("blendShapeWeights", blendShapeWeights);
}

Bounds SkinnedMeshRenderer::WorldBounds() const {
  const auto [bounds, space] = BoundsAndTheirSpace();
  return bounds.Transformed(space);
}

Sphere SkinnedMeshRenderer::WorldSphere() const {
  const auto [bounds, space] = BoundsAndTheirSpace();
  return Sphere::Around(bounds, space);
}

std::pair<Bounds, Mat4> SkinnedMeshRenderer::BoundsAndTheirSpace() const {
  if (localBounds || !mesh) return {localBounds.value_or(Bounds()), (rootBone ? rootBone : object)->LocalToWorld()};
  const Bounds roomy{mesh->LocalBounds().center, mesh->LocalBounds().extents * RoomForPoses};
  const size_t root = std::ranges::find(bones, rootBone) - bones.begin();
  const std::vector<Mat4>& bindPoses = mesh->Data().bindPoses;
  const bool followsRoot = rootBone && root < std::min(bones.size(), bindPoses.size());
  return {roomy, followsRoot ? rootBone->LocalToWorld() * bindPoses[root] : object->LocalToWorld()};
}

void SkinnedMeshRenderer::SetBlendShapeWeight(size_t shape, float weight) {
  constexpr size_t MaxShapes = 1024;  // an index of -1 must not ask for all memory
  if (shape >= MaxShapes) return;
  if (shape >= blendShapeWeights.size()) blendShapeWeights.resize(shape + 1);
  blendShapeWeights[shape] = weight;
}

void SkinnedMeshRenderer::Submit(const CameraFrame&, DrawList& list) {
  if (!mesh) return;
  const int64_t round = RenderPipeline::I()->Round();
  if (streamedInRound != round || bakedFrom != mesh->SharedData()) {
    stream.SetVertices(Bake());
    streamedInRound = round;
  }
  SubmitSubMeshes(list, stream, object->LocalToWorld());
}

const std::vector<MeshVertex>& SkinnedMeshRenderer::Bake() {
  if (bakedFrom != mesh->SharedData()) {
    bakedFrom = mesh->SharedData();
    vertices = mesh->Vertices();
    stream.SetIndices(bakedFrom->indices);
  }
  for (size_t i = 0; i < vertices.size(); ++i) {
    vertices[i].position = bakedFrom->positions[i];
    vertices[i].normal = bakedFrom->normals.empty() ? Axis::Up : bakedFrom->normals[i];
  }
  ApplyBlendShapes();
  if (!bakedFrom->skin.empty()) ApplyBones();
  return vertices;
}

void SkinnedMeshRenderer::ApplyBlendShapes() {
  for (size_t shape = 0; shape < bakedFrom->blendShapes.size(); ++shape) {
    const float share = BlendShapeWeight(shape) / FullWeight;
    if (share == 0) continue;
    for (const BlendShape::Delta& delta : bakedFrom->blendShapes[shape].deltas) {
      vertices[delta.vertex].position += delta.position * share;
      vertices[delta.vertex].normal += delta.normal * share;
    }
  }
}

void SkinnedMeshRenderer::ApplyBones() {
  const Mat4 worldToLocal = object->WorldToLocal();
  boneMatrices.assign(bakedFrom->bindPoses.size(), Mat4());
  for (size_t i = 0; i < std::min(boneMatrices.size(), bones.size()); ++i) {
    if (bones[i]) boneMatrices[i] = worldToLocal * bones[i]->LocalToWorld() * bakedFrom->bindPoses[i];
  }
  for (size_t i = 0; i < vertices.size(); ++i) {
    const SkinWeights& skin = bakedFrom->skin[i];
    Mat4 blended = boneMatrices[skin.bones[0]] * skin.weights[0];
    for (size_t k = 1; k < skin.bones.size(); ++k) {
      if (skin.weights[k] != 0) blended += boneMatrices[skin.bones[k]] * skin.weights[k];
    }
    vertices[i].position = TransformPoint(blended, vertices[i].position);
    vertices[i].normal = TransformVector(blended, vertices[i].normal);  // shaders normalise it
  }
}

}  // namespace Qel
