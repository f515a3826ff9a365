#pragma once

#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace Qel {

// The pose of a skinned mesh for one draw. With it, any vertex shader sees aPosition and aNormal already skinned.
struct Skin {
  // What fits into the smallest uniform buffer that a driver may have.
  static constexpr size_t MaxBones = 341;
  static constexpr size_t RowsPerBone = 3;

  // GLSL to put before and after a vertex shader. It does nothing unless `Defines` stands before it.
  static std::string_view ShaderPrologue();
  static std::string_view ShaderEpilogue();
  std::string_view Defines() const;

  std::vector<Vec4> boneRows;  // the upper three rows of each bone's matrix
  int weightCount = 4;         // how many bones of a vertex count: 1, 2 or 4
};

}  // namespace Qel
