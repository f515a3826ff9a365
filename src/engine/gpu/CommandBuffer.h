#pragma once

#include "engine/gpu/Material.h"
#include "engine/gpu/Mesh.h"
#include "engine/gpu/Skin.h"

namespace Qel {

// One draw call. `commands.Draw({.stream = quads, .range = batch.range, .material = *material, .properties = &block})`
struct DrawCommand {
  const VertexStream& stream;
  IndexRange range;
  const Material& material;
  size_t pass = 0;                 // one that the shader doesn't have draws nothing
  std::span<const Mat4> models{};  // one for each instance; none means the identity. All mirrored, or none
  const PropertyBlock* properties = nullptr;
  const Skin* skin = nullptr;  // for a stream with blend weights
};

// Issues draw commands, in FrameStage::Draw. Gpu owns the only instance. Each command goes to the driver at once, with
// the values that materials and globals have at that moment.
//
// Targets hold sRGB values, and blend them as a painting program does. A shader that lights converts for itself.
class CommandBuffer {
 public:
  struct Statistics {
    int drawCalls = 0;
    int64_t triangles = 0;
  };

  CommandBuffer(Device& device, PropertyBlock& globals);

  // With its own depth, if it has one. A new target has no scissor.
  void SetTarget(RenderTexture& color) { SetTarget(&color, color.Depth()); }
  // Both of one size; one of them may be null.
  void SetTarget(RenderTexture* color, RenderTexture* depth);
  // In the target's pixels.
  void SetScissor(const std::optional<Rect>& pixels) { device.SetScissor(pixels); }
  void ClearColor(const Color& color) {
    if (!skipsPixels) device.Clear(color, /*depth=*/false);
  }
  // Clears the stencil too.
  void ClearDepth() {
    if (!skipsPixels) device.Clear(std::nullopt, /*depth=*/true);
  }
  // Sets the globals _View, _Projection, _ViewProjection and _InverseViewProjection.
  void SetViewProjection(const Mat4& view, const Mat4& projection);

  void Draw(const DrawCommand& command);
  void DrawMesh(const Mesh& mesh, size_t subMesh, const Material& material, size_t pass, std::span<const Mat4> models,
                const PropertyBlock* properties = nullptr);
  // Covers the target; for shaders that include "Shaders/Include/Fullscreen.glsl".
  void DrawFullscreen(const Material& material, size_t pass = 0, const PropertyBlock* properties = nullptr);
  // DrawFullscreen into `target`, without depth, with `source` as _MainTex. It stays the target.
  void Blit(Texture& source, RenderTexture& target, const Material& material, size_t pass = 0);
  // Without a shader; stretches colours if it must.
  void Copy(const Texture& source, RenderTexture& target);

  // Returns a pooled target with undefined content. It is valid until Release, or until the camera has finished.
  RenderTexture& Temporary(const TextureDescription& description);
  void Release(const RenderTexture& temporary);
  void ReleaseTemporaries();

  // Frees the temporaries that nobody has asked for in a while, and starts counting anew.
  void BeginFrame();
  const Statistics& FrameStatistics() const { return statistics; }

  PropertyBlock& globals;     // Gpu's
  std::string globalDefines;  // GLSL for all shaders, as the keywords of a material are for one
  bool skipsPixels = false;   // draws, clears and copies are checked and counted, but change no pixel

 private:
  struct PooledTarget {
    AssetRef<RenderTexture> texture;
    bool lent = false;
    int idleFrames = 0;
  };

  void SendUniforms(Shader::Program& program, const Material& material, const PropertyBlock* properties);
  const Texture& TextureIn(const PropertyBlock::Value* value) const;
  void Send(Shader::Program::Uniform& uniform, std::span<const float> values);

  Device& device;
  std::string defines;  // of the present draw
  VertexStream fullscreenTriangle;
  PropertyBlock blitProperties;
  const AssetRef<Texture> white;
  const AssetRef<Material> placeholder;
  std::vector<PooledTarget> pool;
  Statistics statistics;
};

}  // namespace Qel
