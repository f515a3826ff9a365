#pragma once

#include <string>
#include <vector>

#include "engine/gpu/PropertyBlock.h"

namespace Qel {

// What the text of a .shader file says, once its includes are pasted in. It is GLSL ES 3.00 with a few more
// directives (docs/rendering.md):
//
//   #queue Transparent
//   #property vec4 _Color "#ffffff"
//   varying vec2 vUv;                     // text before a pass or a stage is shared by all that follow
//   #pass Forward
//   #blend Alpha
//   #vertex
//   void main() { vUv = aUv; gl_Position = _ViewProjection * aModel * vec4(aPosition, 1.0); }
//   #fragment
//   void main() { fragColor = _Color; }
struct ShaderSource {
  struct Uniform {
    std::string name;
    UniformType type;
  };
  struct Property {
    std::string name;
    bool isTexture;  // then it is of that one colour
    Vec4 initial;
  };
  struct Pass {
    std::string tag;
    RenderState state;
    std::string shared;
    std::string vertex;
    std::string fragment;
  };

  // Throws std::runtime_error, which quotes the line.
  static ShaderSource Parse(std::string_view text);

  int queue = RenderQueue::Opaque;
  std::vector<Uniform> uniforms;
  std::vector<Property> properties;
  std::string shared;
  std::vector<Pass> passes;
};

}  // namespace Qel
