/*
 * Turns a RenderState into OpenGL calls and leaves out the groups whose values haven't changed.
 * Set compares what is wanted with `present`, sends each group that differs, and then remembers
 * the whole; SetScissor does the same for its rectangle. This holds only while nothing else
 * changes these settings in the context, which must be current for every call.
 */
#include "engine/gpu/GlState.h"

#include <epoxy/gl.h>

namespace Qel {
namespace {

void Switch(GLenum capability, bool on) { (on ? glEnable : glDisable)(capability); }

// The values of Compare are in OpenGL's order.
GLenum ToGl(Compare compare) { return GL_NEVER + static_cast<GLenum>(compare); }

// Alpha tells how much of the target is covered, so that an opaque picture stays opaque.
void SetBlend(Blend blend) {
  Switch(GL_BLEND, blend != Blend::Off);
  switch (blend) {
    case Blend::Off: return;
    // Alpha 0.5 over an opaque target gives 0.5 + 1 * 0.5 = 1; with the color's factors it would
    // be 0.25 + 0.5 = 0.75.
    case Blend::Alpha: return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    case Blend::Premultiplied: return glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    case Blend::Additive: return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    case Blend::Multiply: return glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    case Blend::Screen: return glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_COLOR, GL_ZERO, GL_ONE);
  }
}

void SetStencil(const Stencil& stencil) {
  constexpr GLenum Writes[] = {GL_KEEP, GL_REPLACE, GL_INCR, GL_DECR};
  Switch(GL_STENCIL_TEST, stencil != Stencil{});
  glStencilFunc(ToGl(stencil.test), stencil.value, ~0u);
  glStencilOp(GL_KEEP, GL_KEEP, Writes[static_cast<size_t>(stencil.write)]);
}

void SetDepth(Compare test, bool write) {
  // OpenGL writes no depth while the test is off, so writing with Always still needs it on.
  Switch(GL_DEPTH_TEST, test != Compare::Always || write);
  glDepthFunc(ToGl(test));
  glDepthMask(write);
}

}  // namespace

GlState::GlState() {
  glFrontFace(GL_CW);
  glDisable(GL_DITHER);
  glEnable(GL_CULL_FACE);
  // Sent without a comparison, since Set would skip a first state whose depth values equal those
  // in `present`.
  SetDepth(present.depthTest, present.depthWrite);
}

void GlState::Set(const RenderState& wanted) {
  if (wanted.blend != present.blend) SetBlend(wanted.blend);
  if (wanted.cull != present.cull) {
    Switch(GL_CULL_FACE, wanted.cull != Cull::Off);
    glCullFace(wanted.cull == Cull::Front ? GL_FRONT : GL_BACK);
  }
  if (wanted.depthTest != present.depthTest || wanted.depthWrite != present.depthWrite) {
    SetDepth(wanted.depthTest, wanted.depthWrite);
  }
  if (const bool on = wanted.colorWrite; on != present.colorWrite) glColorMask(on, on, on, on);
  if (wanted.stencil != present.stencil) SetStencil(wanted.stencil);
  if (wanted.depthOffset != present.depthOffset) {
    Switch(GL_POLYGON_OFFSET_FILL, wanted.depthOffset != 0);
    glPolygonOffset(wanted.depthOffset, wanted.depthOffset);
  }
  present = wanted;
}

void GlState::SetScissor(const std::optional<Rect>& pixels) {
  if (std::exchange(scissor, pixels) == pixels) return;
  Switch(GL_SCISSOR_TEST, pixels.has_value());
  if (!pixels) return;
  // Rounding the corners, not the size, lets neighbors meet: 0 to 10.4 and 10.4 to 20 become 0 to
  // 10 and 10 to 20.
  const auto whole = [](Vec2 corner) { return Vec2Int(glm::round(glm::clamp(corner, 0.0f, float{INT16_MAX}))); };
  const Vec2Int min = whole(pixels->Min());
  const Vec2Int size = glm::max(whole(pixels->Max()) - min, 0);
  glScissor(min.x, min.y, size.x, size.y);
}

}  // namespace Qel
