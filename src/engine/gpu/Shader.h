#pragma once

#include <deque>
#include <optional>

#include "engine/gpu/ShaderSource.h"

namespace Qel {

// What a pass is for: the word after #pass. Any other word is for a renderer feature to ask for.
namespace PassTag {
inline constexpr PropertyId Forward = "Forward";  // all of these are drawn by a camera, in their order
inline constexpr PropertyId ShadowCaster = "ShadowCaster";
}  // namespace PassTag

// A .shader file: passes, which are compiled when they are first drawn with a set of keywords.
class Shader : public Asset {
 public:
  // One pass on the device.
  struct Program {
    struct Uniform {
      PropertyId id;  // of the texture, where it is that one's _TexelSize
      UniformType type;
      bool isTexelSize;
      int location;
      std::vector<float> sent;
    };

    size_t pass;
    std::string keywords;
    Resource resource;
    std::vector<Uniform> uniforms;
  };

  explicit Shader(ShaderSource source);

  // The built-in "Shaders/<name>.shader"; empty if there is none.
  static AssetRef<Shader> Find(std::string_view name);
  // The pink shader that replaces a broken one.
  static AssetRef<Shader> Placeholder();
  bool IsPlaceholder() const { return isPlaceholder; }

  // What Find takes, such as "Hidden/FastBlur".
  std::string FullName() const;
  int Queue() const { return source.queue; }
  size_t PassCount() const { return source.passes.size(); }
  PropertyId TagOf(size_t pass) const { return tags[pass]; }
  const RenderState& StateOf(size_t pass) const { return source.passes[pass].state; }
  std::optional<size_t> FindPass(PropertyId tag) const;
  bool HasUniform(PropertyId id) const;
  const PropertyBlock& Defaults() const { return defaults; }

  // `keywords` is GLSL that defines them. Null if the driver refuses this shader, which is logged once.
  Program* OnDevice(Device& device, size_t pass, const std::string& keywords) const;

 private:
  Program Compile(Device& device, size_t pass, const std::string& keywords) const;

  const ShaderSource source;
  std::vector<PropertyId> tags;
  std::vector<PropertyId> uniformIds;
  PropertyBlock defaults;
  bool isPlaceholder = false;
  mutable std::deque<Program> programs;
  mutable bool refused = false;
};

}  // namespace Qel
