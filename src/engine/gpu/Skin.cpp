/*
 * Supplies the GLSL that wraps a vertex shader so that it runs on skinned positions and normals.
 * The order is Defines, ShaderPrologue, the shader, ShaderEpilogue; the prologue renames the
 * shader's main, and the epilogue adds a real one that skins first.
 */
#include "engine/gpu/Skin.h"

namespace Qel {

// The shader's own main becomes a function that runs after the skinning, so no shader has to be written for it.
std::string_view Skin::ShaderPrologue() {
  // The GLSL below repeats this product as a plain number, so both must change together.
  static_assert(MaxBones * RowsPerBone == 1023);
  // Each column of the mat3x4 holds a matrix row, hence the vector stands on the left. Weights are
  // divided by their sum: 0.5 and 0.3 become 0.625 and 0.375.
  return R"(#ifdef SKINNED
layout(std140) uniform Bones { vec4 boneRows[1023]; };
vec3 skinnedPosition;
vec3 skinnedNormal;
mat3x4 BoneRows(float bone) {
  int first = int(bone) * 3;
  return mat3x4(boneRows[first], boneRows[first + 1], boneRows[first + 2]);
}
void SkinVertex() {
#if SKINNED == 1
  mat3x4 rows = BoneRows(aBlendIndices.x);
#elif SKINNED == 2
  vec2 weights = aBlendWeight.xy / (aBlendWeight.x + aBlendWeight.y);
  mat3x4 rows = BoneRows(aBlendIndices.x) * weights.x + BoneRows(aBlendIndices.y) * weights.y;
#else
  vec4 weights = aBlendWeight / dot(aBlendWeight, vec4(1.0));
  mat3x4 rows = BoneRows(aBlendIndices.x) * weights.x + BoneRows(aBlendIndices.y) * weights.y +
                BoneRows(aBlendIndices.z) * weights.z + BoneRows(aBlendIndices.w) * weights.w;
#endif
  skinnedPosition = vec4(aPosition, 1.0) * rows;
  skinnedNormal = vec4(aNormal, 0.0) * rows;
}
#define aPosition skinnedPosition
#define aNormal skinnedNormal
#define main ShaderMain
#endif
)";
}

std::string_view Skin::ShaderEpilogue() {
  return R"(#ifdef SKINNED
#undef main
void main() {
  SkinVertex();
  ShaderMain();
}
#endif
)";
}

// Any count but 1 or 2 takes the path with four weights.
std::string_view Skin::Defines() const {
  return weightCount == 1 ? "#define SKINNED 1\n" : weightCount == 2 ? "#define SKINNED 2\n" : "#define SKINNED 4\n";
}

}  // namespace Qel
