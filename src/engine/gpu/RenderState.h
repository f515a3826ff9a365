#pragma once

#include <cstdint>

namespace Qel {

enum class Blend : uint8_t { Off, Alpha, Premultiplied, Additive, Multiply, Screen };
// The faces that are left out. Seen from its front, a triangle runs clockwise.
enum class Cull : uint8_t { Off, Back, Front };
enum class Compare : uint8_t { Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
// What becomes of the stencil value where a pixel is drawn.
enum class StencilWrite : uint8_t { Keep, Replace, Increment, Decrement };

struct Stencil {
  Compare test = Compare::Always;
  StencilWrite write = StencilWrite::Keep;
  uint8_t value = 0;

  bool operator==(const Stencil&) const = default;
};

// How the pixels of a shader's pass meet those of the target.
struct RenderState {
  Blend blend = Blend::Off;
  Cull cull = Cull::Back;
  Compare depthTest = Compare::LessEqual;
  bool depthWrite = true;
  bool colorWrite = true;
  Stencil stencil;
  float depthOffset = 0;  // away from the camera, in steps of the surface's slope

  bool operator==(const RenderState&) const = default;
};

// Things are drawn by rising queue. Up to LastOpaque they are grouped by material; beyond, the farthest come first.
namespace RenderQueue {
inline constexpr int Opaque = 2000;
inline constexpr int Cutout = 2450;
inline constexpr int LastOpaque = 2500;
inline constexpr int Decal = 2600;
inline constexpr int Transparent = 3000;
inline constexpr int Overlay = 4000;
}  // namespace RenderQueue

}  // namespace Qel
