#pragma once

#include "engine/object/Service.h"

namespace Qel {

// Where meshes are skinned. A graphics card does it in the vertex shader. A driver that draws with the CPU runs vertex
// shaders on the main thread, once in every pass, and reads bones from a buffer slowly: skinning once beforehand is six
// times faster there. Each new OpenGL device sets this for its driver.
struct Skinning : Service<Skinning> {
  bool inShader = true;  // a renderer reads it when it gets a mesh
};

}  // namespace Qel
