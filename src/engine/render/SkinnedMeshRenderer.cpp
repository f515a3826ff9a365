/*
 * Draws a mesh bent by bones and blend shapes. Submit lets FollowMesh start afresh if the packed
 * mesh has changed, then calls Prepare once per pipeline round, however many cameras see the mesh.
 * Prepare poses the bones and, where needed, rebuilds the vertices on the CPU and streams them.
 * Bake goes through the same steps but hands the vertices back. Blend shapes must come before
 * bones, since their deltas are added to the rest pose.
 */
#include "engine/render/SkinnedMeshRenderer.h"

#include "engine/fields/Fields.h"
#include "engine/gpu/Skinning.h"
#include "engine/render/RenderPipeline.h"

namespace Qel {
namespace {

constexpr float FullWeight = 100;
constexpr float RoomForPoses = 1.5f;

const Registered<SkinnedMeshRenderer> registered;

std::vector<SkinWeights> UnpackWeights(const PackedMesh& mesh) {
  const std::vector<Vec4> bones = mesh.ReadAttribute(Attribute::BlendIndices);
  const std::vector<Vec4> weights = mesh.ReadAttribute(Attribute::BlendWeight);
  std::vector<SkinWeights> unpacked(bones.size());
  for (size_t vertex = 0; vertex < bones.size(); ++vertex) {
    for (int i = 0; i < 4; ++i) {
      unpacked[vertex].bones[i] = static_cast<uint16_t>(bones[vertex][i]);
      if (!weights.empty()) unpacked[vertex].weights[i] = weights[vertex][i];
    }
  }
  return unpacked;
}

}  // namespace

void SkinnedMeshRenderer::Fields(FieldVisitor& f) {
  MeshRenderer::Fields(f);
  f("bones", bones);
  f("rootBone", rootBone);
  f("localBounds", localBounds);
  f("quality", quality);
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
  // Explicit bounds are in the space of the root bone, or of the object if there is none.
  if (localBounds || !mesh) return {localBounds.value_or(Bounds()), (rootBone ? rootBone : object)->LocalToWorld()};
  const Bounds roomy{mesh->LocalBounds().center, mesh->LocalBounds().extents * RoomForPoses};
  const size_t root = std::ranges::find(bones, rootBone) - bones.begin();
  const std::vector<Mat4>& bindPoses = mesh->BindPoses();
  // A root bone that isn't in `bones` yields an index of bones.size(), which fails this test.
  const bool followsRoot = rootBone && root < std::min(bones.size(), bindPoses.size());
  // The bind pose takes the mesh's box into the bone's space and the bone carries it into the
  // world, so the box follows the bone.
  return {roomy, followsRoot ? rootBone->LocalToWorld() * bindPoses[root] : object->LocalToWorld()};
}

void SkinnedMeshRenderer::SetBlendShapeWeight(size_t shape, float weight) {
  constexpr size_t MaxShapes = 1024;  // an index of -1 must not ask for all memory
  if (shape >= MaxShapes) return;
  // Shapes below the new one start at 0: setting shape 3 first makes room for four weights.
  if (shape >= blendShapeWeights.size()) blendShapeWeights.resize(shape + 1);
  blendShapeWeights[shape] = weight;
}

void SkinnedMeshRenderer::Submit(const CameraFrame&, DrawList& list) {
  if (!mesh) return;
  FollowMesh();
  const int64_t round = RenderPipeline::I()->Round();
  // The exchange marks the round as done while testing it, so a second camera in the same round
  // reuses the result.
  if (std::exchange(preparedInRound, round) != round) Prepare();
  SubmitSubMeshes(list, stream, object->LocalToWorld(), skinsInShader ? &skin : nullptr);
}

void SkinnedMeshRenderer::ReleaseStreams() {
  source.reset();
  stream = {};
  streamedWeights.clear();
  // Assigning a new vector gives the memory back; clear() would keep the capacity.
  vertices = std::vector<SurfaceVertex>();
  unpackedWeights = std::vector<SkinWeights>();
}

void SkinnedMeshRenderer::FollowMesh() {
  if (source == mesh->Packed()) return;
  ReleaseStreams();
  source = mesh->Packed();
  stream.SetPacked(source);
  // A mesh with more bones than a Skin holds is bent on the CPU.
  skinsInShader =
      Skinning::I()->inShader && source->Find(Attribute::BlendIndices) && source->bindPoses.size() <= Skin::MaxBones;
  // No round has this number, so the new mesh is prepared even if the old one already was in this
  // round.
  preparedInRound = -1;
}

void SkinnedMeshRenderer::Prepare() {
  const bool skinsOnCpu = !skinsInShader && source->Find(Attribute::BlendIndices);
  // Weights that were never set equal the empty streamedWeights, so a mesh at rest keeps its
  // packed stream.
  const bool shapesChanged = !source->blendShapes.empty() && streamedWeights != blendShapeWeights;
  PoseBones();
  if (!skinsOnCpu && !shapesChanged) return;
  // Needed for CPU skinning even if no weight changed: ApplyBones bends `vertices` in place, so
  // each round has to start from the rest pose again.
  ApplyBlendShapes();
  if (skinsOnCpu) ApplyBones();
  streamedWeights = blendShapeWeights;
  stream.ReplaceFirstStream(
      {reinterpret_cast<const uint8_t*>(vertices.data()), vertices.size() * sizeof(SurfaceVertex)});
}

// Needs a mesh. The result is this renderer's own buffer, which the next Bake or CPU update
// overwrites.
const std::vector<SurfaceVertex>& SkinnedMeshRenderer::Bake() {
  FollowMesh();
  PoseBones();
  ApplyBlendShapes();
  ApplyBones();
  return vertices;
}

void SkinnedMeshRenderer::PoseBones() {
  const VertexAttributeDescriptor* indices = source->Find(Attribute::BlendIndices);
  if (!indices) return;
  // The enum's values are the bone counts themselves, so TwoBones on a mesh with four weights
  // gives 2.
  skin.weightCount =
      quality == SkinQuality::Auto ? indices->components : std::min(indices->components, static_cast<int>(quality));
  skin.boneRows.resize(source->bindPoses.size() * Skin::RowsPerBone);
  const Mat4 worldToLocal = object->WorldToLocal();
  for (size_t i = 0; i < source->bindPoses.size(); ++i) {
    const Mat4& bindPose = source->bindPoses[i];
    if (bindPose[3][3] == 0) continue;  // a bone without a bind pose moves no vertex
    const bool exists = i < bones.size() && bones[i];
    // Read from the right: mesh to bone, bone to world, world to this object. The model matrix
    // given in Submit then applies as for an unbent mesh. Transposing puts the rows next to each
    // other for the copy.
    const Mat4 rows = exists ? glm::transpose(worldToLocal * bones[i]->LocalToWorld() * bindPose) : Mat4();
    std::copy_n(&rows[0], Skin::RowsPerBone, &skin.boneRows[i * Skin::RowsPerBone]);
  }
}

void SkinnedMeshRenderer::ApplyBlendShapes() {
  const std::span rest = source->Stream<SurfaceVertex>(0);
  vertices.assign(rest.begin(), rest.end());
  for (size_t shape = 0; shape < source->blendShapes.size(); ++shape) {
    // A weight of 50 adds half of each delta.
    const float share = BlendShapeWeight(shape) / FullWeight;
    if (share == 0) continue;
    for (const BlendShape::Delta& delta : source->blendShapes[shape].deltas) {
      vertices[delta.vertex].position += delta.position * share;
      vertices[delta.vertex].normal += delta.normal * share;
    }
  }
}

void SkinnedMeshRenderer::ApplyBones() {
  if (unpackedWeights.empty()) unpackedWeights = UnpackWeights(*source);
  for (size_t i = 0; i < unpackedWeights.size(); ++i) {
    const auto& [boneIndices, weights] = unpackedWeights[i];
    Vec4 x, y, z;
    float total = 0;
    // The first weight of zero ends the list, so used weights must come first, and the strongest
    // before the others if `quality` is to drop the weakest.
    for (int k = 0; k < skin.weightCount && weights[k] > 0; ++k) {
      const Vec4* rows = &skin.boneRows[boneIndices[k] * Skin::RowsPerBone];
      x += rows[0] * weights[k];
      y += rows[1] * weights[k];
      z += rows[2] * weights[k];
      total += weights[k];
    }
    const auto bent = [&](const Vec4& v) { return Vec3(glm::dot(x, v), glm::dot(y, v), glm::dot(z, v)); };
    // Dividing makes up for dropped weights: of 0.5, 0.3 and 0.2, two bones leave a total of 0.8.
    vertices[i].position = bent(Vec4(vertices[i].position, 1)) / total;
    // The w of 0 keeps the bones' translation out of the normal.
    vertices[i].normal = bent(Vec4(vertices[i].normal, 0));  // shaders normalise it
  }
}

}  // namespace Qel
