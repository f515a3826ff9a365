#pragma once

#include <optional>
#include <span>
#include <stdexcept>
#include <string>

#include "engine/gpu/Image.h"
#include "engine/gpu/RenderState.h"

namespace Qel {

// Thrown if graphics can't be initialised, or the driver rejects a shader.
struct GpuError : std::runtime_error {
  using runtime_error::runtime_error;
};

enum class TextureFormat : uint8_t {
  Rgba8,
  Alpha8,   // reads as white with that alpha: glyphs and masks. Not for targets
  Rgba16F,  // for targets that hold more than white
  Depth,    // with a stencil
};
enum class TextureFilter : uint8_t {
  Point,
  Bilinear,
  Trilinear,  // with mipmaps
  Shadow,     // depth for a sampler2DShadow
};
enum class TextureWrap : uint8_t { Clamp, Repeat };

struct TextureDescription {
  Vec2Int size{1, 1};
  TextureFormat format = TextureFormat::Rgba8;
  TextureFilter filter = TextureFilter::Bilinear;
  TextureWrap wrap = TextureWrap::Clamp;
  int samples = 1;  // a target with more can't be read by a shader, only copied

  bool operator==(const TextureDescription&) const = default;
};

// The inputs of a vertex shader: aPosition, aNormal, aColor and so on. Missing ones read as (0, 0, 0, 1), a missing
// colour as white.
enum class Attribute : uint8_t { Position, Normal, Color, Uv, Uv2, Extra, Tangent, BlendWeight, BlendIndices };
// How a component is stored. A shader gets every one as a float.
enum class VertexFormat : uint8_t { Float32, Float16, UNorm8, UInt8, UInt16, UInt32 };
enum class IndexFormat : uint8_t { UInt16, UInt32 };

constexpr size_t SizeOf(IndexFormat format) { return format == IndexFormat::UInt16 ? 2 : 4; }

struct VertexAttribute {
  Attribute attribute;
  int components;
  size_t offset;
  VertexFormat format = attribute == Attribute::Color ? VertexFormat::UNorm8 : VertexFormat::Float32;
};

// The vertices of one stream.
struct VertexLayout {
  size_t stride = 0;
  std::span<const VertexAttribute> attributes;  // they outlive the layout
};

// Three indices make a triangle.
struct IndexRange {
  uint32_t start = 0;
  uint32_t count = 0;

  bool operator==(const IndexRange&) const = default;
};

enum class UniformType : uint8_t { Float, Int, Vec2, Vec3, Vec4, Mat4, Sampler };
enum class ResourceKind : uint8_t { Texture, Geometry, Program };
using ResourceId = uint32_t;  // 0 is none

// All that the engine asks of a graphics driver. Gpu owns it; only this folder calls it.
class Device {
 public:
  virtual ~Device() = default;

  virtual ResourceId CreateTexture(const TextureDescription& description) = 0;
  // Whole rows, from `firstRow` on.
  virtual void WriteTexture(ResourceId texture, int firstRow, int rowCount, ByteView pixels) = 0;
  virtual Image ReadTexture(ResourceId texture) = 0;
  // Stretches colours, and resolves samples. Depth is copied between equal sizes only.
  virtual void CopyTexture(ResourceId from, ResourceId to) = 0;

  virtual ResourceId CreateGeometry(std::span<const VertexLayout> streams) = 0;
  virtual void WriteVertices(ResourceId geometry, size_t stream, ByteView vertices) = 0;
  virtual void WriteIndices(ResourceId geometry, ByteView indices, IndexFormat format) = 0;

  // Throws GpuError with the shader compiler's message.
  virtual ResourceId CreateProgram(const std::string& vertexSource, const std::string& fragmentSource) = 0;
  // Negative if the program doesn't use it.
  virtual int FindUniform(ResourceId program, const std::string& name) = 0;

  virtual void Delete(ResourceKind kind, ResourceId resource) = 0;

  // One of the two may be none.
  virtual void SetTarget(ResourceId color, ResourceId depth) = 0;
  virtual void SetScissor(const std::optional<Rect>& pixels) = 0;
  virtual void Clear(const std::optional<Color>& color, bool depth) = 0;
  virtual void SetState(const RenderState& state) = 0;
  virtual void UseProgram(ResourceId program) = 0;
  // Of the program in use. Only Vec4 comes in arrays.
  virtual void SetUniform(int location, UniformType type, std::span<const float> values) = 0;
  virtual void BindTexture(int unit, ResourceId texture) = 0;
  // For the skinned draws that follow: Skin::boneRows.
  virtual void SetBones(std::span<const Vec4> rows) = 0;
  // Once for each matrix, which the shader gets as aModel.
  virtual void Draw(ResourceId geometry, IndexRange range, std::span<const Mat4> models) = 0;

  virtual void CopyToWindow(ResourceId texture) = 0;
  // Waits for the frame before this one, so that the picture never lags further behind the game.
  virtual void EndFrame() = 0;
  // The driver has thrown away all that this device made.
  virtual bool IsLost() = 0;
};

}  // namespace Qel
