/*
 * Carries out the device's calls with OpenGL. Textures and geometries have ids of their own that
 * lead to GL names in two maps, while a program's id is its GL name. Framebuffers are made on
 * demand for each pair of colour and depth and kept until one of the two is deleted. A texture is
 * cleared before its first use unless something was written to it, and copies and such clears go
 * through Into, which puts the current target and scissor back. The functions at the end create
 * the device and adapt memory use to software renderers.
 */
#include "engine/gpu/GlDevice.h"

#include <algorithm>
#include <map>
#include <unordered_map>

#include <epoxy/gl.h>
#include <fmt/format.h>
#include <malloc.h>

#include "engine/base/Finally.h"
#include "engine/gpu/GlState.h"
#include "engine/gpu/Gpu.h"
#include "engine/gpu/Skin.h"
#include "engine/gpu/Skinning.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

// The model matrix follows the last attribute. BlendIndices is 8, so its four columns take
// locations 9 to 12, and a new attribute behind it moves them.
constexpr GLuint ModelLocation = static_cast<GLuint>(Attribute::BlendIndices) + 1;
constexpr GLuint ModelColumns = 4;
// Textures are created and updated on the last unit that every driver has. No shader uses that unit.
constexpr int WorkUnit = 31;
constexpr int Megabyte = 1 << 20;

// While a buffer is bound, GL reads this pointer argument as an offset in bytes.
const void* BufferOffset(size_t bytes) { return reinterpret_cast<const void*>(bytes); }

// Of the current context.
std::string_view RendererName() {
  // Null if no context is current.
  const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return name ? name : "";
}

bool DrawsWithCpu() {
  const std::string_view renderer = RendererName();
  return std::ranges::any_of(std::array{"llvmpipe", "softpipe", "SwiftShader"},
                             [&](const char* driver) { return renderer.find(driver) != std::string_view::npos; });
}

// A software renderer allocates and frees megabytes in every frame. If those go back to the system, each of their
// pages faults again in a later frame.
void KeepFreedMemory() {
  // Blocks under 32 MB now come from the heap instead of a mapping of their own, which would be
  // returned to the system when freed. The heap's free end is given back only once it exceeds 256
  // MB.
  mallopt(M_MMAP_THRESHOLD, 32 * Megabyte);
  mallopt(M_TRIM_THRESHOLD, 256 * Megabyte);
}

GLenum TypeOf(VertexFormat format) {
  switch (format) {
    case VertexFormat::Float32: return GL_FLOAT;
    case VertexFormat::Float16: return GL_HALF_FLOAT;
    // Both are stored as bytes; the normalized flag in CreateGeometry tells them apart.
    case VertexFormat::UNorm8:
    case VertexFormat::UInt8: return GL_UNSIGNED_BYTE;
    case VertexFormat::UInt16: return GL_UNSIGNED_SHORT;
    case VertexFormat::UInt32: return GL_UNSIGNED_INT;
  }
}

std::string InfoLog(GLuint object, PFNGLGETSHADERINFOLOGPROC get) {
  // Zeroed, so that an object without a log gives an empty string. Longer logs are cut off at 1023
  // characters.
  std::array<char, 1024> text{};
  get(object, text.size(), nullptr, text.data());
  const std::string_view log = text.data();
  return std::string(log.substr(0, log.find('\n')));
}

// The compiler's line numbers refer to generated source, so the error quotes the line itself.
std::string_view LineBlamedBy(const std::string& log, std::string_view source) {
  // For a log such as "ERROR: 0:12: ..." the number is 12. Without a "0:" it is 0, and the first
  // line is quoted.
  const size_t colon = log.find("0:");
  const int number = colon == std::string::npos ? 0 : std::atoi(&log[colon + 2]);
  // After the last line, find returns npos; adding 1 wraps that to 0, so nothing more is removed
  // and the last line is quoted.
  for (int line = 1; line < number; ++line) source.remove_prefix(source.find('\n') + 1);
  return source.substr(0, source.find('\n'));
}

void AttachStage(GLuint program, GLenum stage, const std::string& source) {
  const GLuint shader = glCreateShader(stage);
  // Runs on success too: GL keeps an attached shader alive until its program is deleted, so the
  // program then owns it.
  const Finally deleted([shader] { glDeleteShader(shader); });
  const char* text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint compiled = GL_FALSE;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
  if (!compiled) {
    const std::string log = InfoLog(shader, glGetShaderInfoLog);
    throw GpuError(fmt::format("{} near '{}'", log, LineBlamedBy(log, source)));
  }
  glAttachShader(program, shader);
}

void SetSampling(const TextureDescription& description) {
  const bool isShadow = description.filter == TextureFilter::Shadow;
  // OpenGL ES can't filter depth linearly unless it compares, so plain depth is read by point
  // whatever filter was asked for.
  const bool isPoint =
      description.filter == TextureFilter::Point || (description.format == TextureFormat::Depth && !isShadow);
  const GLint magnify = isPoint ? GL_NEAREST : GL_LINEAR;
  const GLint wrap = description.wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, magnify);
  // Mipmaps matter only when a texture shrinks, so Trilinear changes just this filter and
  // magnifies like Bilinear.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                  description.filter == TextureFilter::Trilinear ? GL_LINEAR_MIPMAP_LINEAR : magnify);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  // With this, a lookup returns the result of comparing depths instead of the depth itself.
  if (isShadow) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  if (description.format == TextureFormat::Alpha8) {
    // The format stores a single channel, red. Colour reads as 1 and alpha as that channel, so
    // shaders treat it like any other texture.
    for (const GLenum channel : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B}) {
      glTexParameteri(GL_TEXTURE_2D, channel, GL_ONE);
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
  }
}

// This class and GlState are the only code that calls OpenGL.
class GlDevice final : public Device {
 public:
  GlDevice() {
    // Rows arrive without padding. By default GL expects each to start at a multiple of four
    // bytes, which would skew an Alpha8 texture 5 pixels wide.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // The value of a disabled colour array. GL's own default is black.
    glVertexAttrib4f(static_cast<GLuint>(Attribute::Color), 1, 1, 1, 1);
    glGenBuffers(1, &instanceBuffer);
    glGenBuffers(1, &boneBuffer);
    // This also binds the buffer to GL_UNIFORM_BUFFER itself, which SetBones relies on when it
    // writes without binding.
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, boneBuffer);
  }

  ResourceId CreateTexture(const TextureDescription& description) override {
    GlTexture texture{description};
    const Vec2Int size = description.size;
    // Shaders never read a multisampled target, so a renderbuffer is enough. The same test must
    // decide wherever the name is used, because renderbuffers and textures have separate names.
    if (description.samples > 1) {
      glGenRenderbuffers(1, &texture.name);
      glBindRenderbuffer(GL_RENDERBUFFER, texture.name);
      glRenderbufferStorageMultisample(GL_RENDERBUFFER, description.samples, FormatOf(description), size.x, size.y);
    } else {
      const bool hasMipmaps = description.filter == TextureFilter::Trilinear;
      // One level for each halving down to a single pixel: for 256 x 100 the bit width of 256
      // gives 9 levels, from 256 to 1.
      const int levels = hasMipmaps ? std::bit_width(static_cast<unsigned>(std::max(size.x, size.y))) : 1;
      glGenTextures(1, &texture.name);
      Bind(WorkUnit, texture.name);
      glTexStorage2D(GL_TEXTURE_2D, levels, FormatOf(description), size.x, size.y);
      SetSampling(description);
    }
    textures[++lastId] = texture;
    return lastId;
  }

  void WriteTexture(ResourceId id, int firstRow, int rowCount, ByteView pixels) override {
    GlTexture& texture = textures.at(id);
    const GLenum channels = texture.description.format == TextureFormat::Alpha8 ? GL_RED : GL_RGBA;
    Bind(WorkUnit, texture.name);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, firstRow, texture.description.size.x, rowCount, channels, GL_UNSIGNED_BYTE,
                    pixels.data());
    // Only level 0 is written, so the smaller levels are made again after each write.
    if (texture.description.filter == TextureFilter::Trilinear) glGenerateMipmap(GL_TEXTURE_2D);
    texture.isDefined = true;
  }

  Image ReadTexture(ResourceId id) override {
    Image image = Image::Filled(Defined(id).description.size, {});
    // Needed although a new framebuffer is bound for reading when it is made, since one from the
    // cache isn't.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, FramebufferOf(id));
    glReadPixels(0, 0, image.size.x, image.size.y, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    return image;
  }

  void CopyTexture(ResourceId from, ResourceId to) override {
    // The copy covers the whole target, so clearing it first would be wasted.
    textures.at(to).isDefined = true;
    Blit(from, FramebufferOf(to), textures.at(to).description.size);
  }

  ResourceId CreateGeometry(std::span<const VertexLayout> streams) override {
    GlGeometry geometry;
    geometry.streams.resize(streams.size());
    glGenVertexArrays(1, &geometry.array);
    glGenBuffers(static_cast<GLsizei>(streams.size()), geometry.streams.data());
    glGenBuffers(1, &geometry.indices);
    glBindVertexArray(geometry.array);
    // The vertex array remembers this binding, so Draw and WriteIndices reach the index buffer by
    // binding the array alone.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, geometry.indices);
    for (size_t stream = 0; stream < streams.size(); ++stream) {
      glBindBuffer(GL_ARRAY_BUFFER, geometry.streams[stream]);
      for (const auto& [attribute, components, offset, format] : streams[stream].attributes) {
        glEnableVertexAttribArray(static_cast<GLuint>(attribute));
        // Each pointer remembers the buffer bound to GL_ARRAY_BUFFER at this moment, so the
        // stream's buffer must be bound first. A UNorm8 of 255 reaches the shader as 1, a UInt8 as
        // 255.
        glVertexAttribPointer(static_cast<GLuint>(attribute), components, TypeOf(format),
                              format == VertexFormat::UNorm8, static_cast<GLsizei>(streams[stream].stride),
                              BufferOffset(offset));
      }
    }
    // All geometries share this buffer for their matrices; Draw refills it each time, and the
    // pointers set here stay valid.
    glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer);
    for (GLuint column = 0; column < ModelColumns; ++column) {
      glVertexAttribPointer(ModelLocation + column, 4, GL_FLOAT, /*normalized=*/false, sizeof(Mat4),
                            BufferOffset(column * sizeof(Vec4)));
      glEnableVertexAttribArray(ModelLocation + column);
      // Moves on once per instance instead of once per vertex.
      glVertexAttribDivisor(ModelLocation + column, 1);
    }
    geometries[++lastId] = geometry;
    return lastId;
  }

  void WriteVertices(ResourceId id, size_t stream, ByteView vertices) override {
    glBindBuffer(GL_ARRAY_BUFFER, geometries.at(id).streams.at(stream));
    glBufferData(GL_ARRAY_BUFFER, std::ssize(vertices), vertices.data(), GL_DYNAMIC_DRAW);
  }

  void WriteIndices(ResourceId id, ByteView indices, IndexFormat format) override {
    geometries.at(id).indexFormat = format;
    // Binds the geometry's index buffer with it. Without this, the data would go to whichever
    // geometry was bound last.
    glBindVertexArray(geometries.at(id).array);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, std::ssize(indices), indices.data(), GL_DYNAMIC_DRAW);
  }

  ResourceId CreateProgram(const std::string& vertexSource, const std::string& fragmentSource) override {
    GLuint program = glCreateProgram();
    // Holds `program` by reference. If a stage or the link throws, the program is deleted; on
    // success the exchange below leaves 0, which glDeleteProgram ignores.
    const Finally deletedOnFailure([&program] { glDeleteProgram(program); });
    AttachStage(program, GL_VERTEX_SHADER, vertexSource);
    AttachStage(program, GL_FRAGMENT_SHADER, fragmentSource);
    glLinkProgram(program);
    GLint linked = GL_FALSE;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked) throw GpuError(InfoLog(program, glGetProgramInfoLog));
    return std::exchange(program, 0);
  }

  int FindUniform(ResourceId program, const std::string& name) override {
    return glGetUniformLocation(program, name.c_str());
  }

  void Delete(ResourceKind kind, ResourceId id) override {
    if (kind == ResourceKind::Texture) {
      DeleteTexture(id);
    } else if (kind == ResourceKind::Geometry) {
      const GlGeometry geometry = geometries.extract(id).mapped();
      glDeleteVertexArrays(1, &geometry.array);
      glDeleteBuffers(static_cast<GLsizei>(geometry.streams.size()), geometry.streams.data());
      glDeleteBuffers(1, &geometry.indices);
    } else {
      // GL may give a deleted program's name to a new one. If `programInUse` still held it,
      // UseProgram would take the new program for the current one and skip the call.
      if (programInUse == id) UseProgram(0);
      glDeleteProgram(id);
    }
  }

  void SetTarget(ResourceId color, ResourceId depth) override {
    // Comes before the new target is bound, because a first clear ends by binding the old one
    // again.
    if (color) Defined(color);
    if (depth) Defined(depth);
    target = FramebufferOf(color, depth);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
    const Vec2Int size = textures.at(color ? color : depth).description.size;
    // The viewport belongs to the context, not to the framebuffer, so it must follow each change
    // of target.
    glViewport(0, 0, size.x, size.y);
  }

  void SetScissor(const std::optional<Rect>& pixels) override { state.SetScissor(pixels); }

  void Clear(const std::optional<Color>& color, bool depth) override {
    state.Set({});  // glClear respects the write masks
    if (color) glClearColor(color->r, color->g, color->b, color->a);
    // Bits for an attachment that the framebuffer lacks have no effect.
    glClear((color ? GL_COLOR_BUFFER_BIT : 0) | (depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0));
  }

  void SetState(const RenderState& wanted) override { state.Set(wanted); }

  void UseProgram(ResourceId program) override {
    // `programInUse` must mirror GL exactly, so no other method may call glUseProgram.
    if (std::exchange(programInUse, program) != program) glUseProgram(program);
  }

  void SetUniform(int location, UniformType type, std::span<const float> values) override {
    switch (type) {
      case UniformType::Float: return glUniform1f(location, values[0]);
      case UniformType::Int:
      // Property values are all floats; rounding keeps one that is just below a whole number from
      // being cut to the next lower one.
      case UniformType::Sampler: return glUniform1i(location, static_cast<GLint>(std::lround(values[0])));
      case UniformType::Vec2: return glUniform2fv(location, 1, values.data());
      case UniformType::Vec3: return glUniform3fv(location, 1, values.data());
      // Eight floats fill two elements of an array, four a single vector.
      case UniformType::Vec4: return glUniform4fv(location, static_cast<GLsizei>(values.size() / 4), values.data());
      case UniformType::Mat4: return glUniformMatrix4fv(location, 1, /*transpose=*/false, values.data());
    }
  }

  void BindTexture(int unit, ResourceId id) override {
    const GlTexture& texture = Defined(id);
    if (texture.description.samples > 1) throw GpuError("a shader can't read a target with several samples");
    Bind(unit, texture.name);
  }

  void SetBones(std::span<const Vec4> rows) override {
    // New storage each time, so that the driver need not wait for the draws that read the old one.
    glBufferData(GL_UNIFORM_BUFFER, Skin::MaxBones * Skin::RowsPerBone * sizeof(Vec4), nullptr, GL_STREAM_DRAW);
    // Often fewer rows than the buffer holds; what lies behind them stays undefined, so no vertex
    // may refer to a bone beyond them.
    glBufferSubData(GL_UNIFORM_BUFFER, 0, static_cast<GLsizeiptr>(rows.size_bytes()), rows.data());
  }

  void Draw(ResourceId id, IndexRange range, std::span<const Mat4> models) override {
    const GlGeometry& geometry = geometries.at(id);
    glBindVertexArray(geometry.array);
    // A single matrix goes through the buffer too: with another vertex layout, drivers would compile the shader again.
    glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer);
    glBufferData(GL_ARRAY_BUFFER, models.size_bytes(), models.data(), GL_STREAM_DRAW);
    const GLenum indexType = geometry.indexFormat == IndexFormat::UInt16 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT;
    // The offset is in bytes: a range that starts at index 6 begins at byte 12 with 16-bit indices
    // and at byte 24 with 32-bit ones.
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(range.count), indexType,
                            BufferOffset(range.start * SizeOf(geometry.indexFormat)),
                            static_cast<GLsizei>(models.size()));
  }

  // Framebuffer 0 is the window. The picture keeps its own size and starts at the lower left
  // corner, without stretching.
  void CopyToWindow(ResourceId id) override { Blit(id, 0, textures.at(id).description.size); }

  void EndFrame() override {
    // One second, so that a driver that hangs slows the game down but doesn't stop it for good.
    constexpr GLuint64 PatienceNanoseconds = 1'000'000'000;
    // Sets a fence behind this frame's commands and takes the one of the frame before, which is
    // null in the first frame.
    const GLsync before = std::exchange(frameEnd, glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0));
    // Makes sure the new fence is submitted, because the wait in the next frame doesn't flush by
    // itself.
    glFlush();
    if (!before) return;
    glClientWaitSync(before, 0, PatienceNanoseconds);
    glDeleteSync(before);
  }

  // The extension's function has this name; the one without "KHR" exists only from OpenGL ES 3.2 on.
  bool IsLost() override { return tellsOfResets && glGetGraphicsResetStatusKHR() != GL_NO_ERROR; }

 private:
  struct GlTexture {
    TextureDescription description;
    GLuint name = 0;  // a renderbuffer's name if it is multisampled
    // Set by a write, by a copy into the texture, or by the clear in Defined.
    bool isDefined = false;
  };
  struct GlGeometry {
    GLuint array = 0;
    std::vector<GLuint> streams;
    GLuint indices = 0;
    IndexFormat indexFormat = IndexFormat::UInt32;
  };

  GLenum FormatOf(const TextureDescription& description) const {
    switch (description.format) {
      case TextureFormat::Rgba8: return GL_RGBA8;
      case TextureFormat::Alpha8: return GL_R8;
      // Without the extension GL can't draw into float textures. Such a target then holds eight
      // bits per channel and cuts values above 1.
      case TextureFormat::Rgba16F: return drawsFloats ? GL_RGBA16F : GL_RGBA8;
      case TextureFormat::Depth:
        // Shadow maps have no stencil, which FramebufferOf must know to choose the attachment
        // point.
        return description.filter == TextureFilter::Shadow ? GL_DEPTH_COMPONENT16 : GL_DEPTH24_STENCIL8;
    }
  }

  static void Bind(int unit, GLuint name) {
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, name);
  }

  // A new texture contains undefined memory, so it is cleared before its first use.
  const GlTexture& Defined(ResourceId id) {
    GlTexture& texture = textures.at(id);
    if (!std::exchange(texture.isDefined, true)) {
      // Clear resets the render state, and this may run in the middle of preparing a draw, so the
      // state is saved around it.
      const RenderState before = state.Present();
      Into(FramebufferOf(id), [this] { Clear(Color{0, 0, 0, 0}, /*depth=*/true); });
      state.Set(before);
    }
    return texture;
  }

  // Runs `work` on the whole of another framebuffer, then restores the current target.
  void Into(GLuint framebuffer, auto work) {
    // Both clears and blits are cut by the scissor, which would leave part of the other
    // framebuffer untouched.
    const std::optional<Rect> scissor = state.Scissor();
    state.SetScissor(std::nullopt);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    work();
    // The viewport needs no restoring, since neither clears nor blits depend on it.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
    state.SetScissor(scissor);
  }

  void Blit(ResourceId from, GLuint framebuffer, Vec2Int size) {
    const TextureDescription& source = Defined(from).description;
    const GLbitfield what =
        source.format == TextureFormat::Depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : GL_COLOR_BUFFER_BIT;
    // Comes after the source is defined and the destination's framebuffer made, as both may bind
    // something else for reading. Into changes only the framebuffer for drawing.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, FramebufferOf(from));
    Into(framebuffer, [&] {
      // GL allows linear filtering for colours only, and samples are resolved only between equal
      // sizes. Equal sizes need no filter anyway.
      glBlitFramebuffer(0, 0, source.size.x, source.size.y, 0, 0, size.x, size.y, what,
                        source.size == size ? GL_NEAREST : GL_LINEAR);
    });
  }

  GLuint FramebufferOf(ResourceId id) {
    return textures.at(id).description.format == TextureFormat::Depth ? FramebufferOf(0, id) : FramebufferOf(id, 0);
  }

  GLuint FramebufferOf(ResourceId color, ResourceId depth) {
    // A pair not seen before is inserted as 0, which marks it as still to be made. The reference
    // goes into the map, so glGenFramebuffers fills the entry directly.
    GLuint& framebuffer = framebuffers[{color, depth}];
    if (framebuffer) return framebuffer;
    glGenFramebuffers(1, &framebuffer);
    // Bound for reading, so that making a framebuffer leaves the current draw target alone. Attach
    // uses the same binding point.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    if (color) Attach(GL_COLOR_ATTACHMENT0, textures.at(color));
    if (depth) {
      const bool hasStencil = FormatOf(textures.at(depth).description) == GL_DEPTH24_STENCIL8;
      Attach(hasStencil ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT, textures.at(depth));
    }
    return framebuffer;
  }

  static void Attach(GLenum place, const GlTexture& texture) {
    if (texture.description.samples > 1) {
      glFramebufferRenderbuffer(GL_READ_FRAMEBUFFER, place, GL_RENDERBUFFER, texture.name);
    } else {
      glFramebufferTexture2D(GL_READ_FRAMEBUFFER, place, GL_TEXTURE_2D, texture.name, 0);
    }
  }

  void DeleteTexture(ResourceId id) {
    // A texture may belong to several pairs, for instance one depth with different colours, so
    // each entry is checked on both sides.
    std::erase_if(framebuffers, [&](const auto& entry) {
      const auto& [attached, framebuffer] = entry;
      if (attached.first != id && attached.second != id) return false;
      // GL falls back to framebuffer 0 when the bound one is deleted, and `target` follows, or
      // Into would later restore a name that is gone.
      if (target == framebuffer) target = 0;
      glDeleteFramebuffers(1, &framebuffer);
      return true;
    });
    const GlTexture texture = textures.extract(id).mapped();
    (texture.description.samples > 1 ? glDeleteRenderbuffers : glDeleteTextures)(1, &texture.name);
  }

  // Asked when the device is constructed, so a context must be current by then.
  const bool drawsFloats = epoxy_has_gl_extension("GL_EXT_color_buffer_float");
  const bool tellsOfResets = epoxy_has_gl_extension("GL_KHR_robustness");
  GlState state;
  std::unordered_map<ResourceId, GlTexture> textures;
  std::unordered_map<ResourceId, GlGeometry> geometries;
  std::map<std::pair<ResourceId, ResourceId>, GLuint> framebuffers;  // by colour and depth
  ResourceId lastId = 0;
  GLuint instanceBuffer = 0;
  GLuint boneBuffer = 0;  // the only uniform buffer, so it stays bound
  GLsync frameEnd = nullptr;
  GLuint target = 0;
  GLuint programInUse = 0;
};

}  // namespace

std::unique_ptr<Device> MakeGlDevice() {
  // Reads the renderer's name, so the context must be current before this call.
  Skinning::I()->inShader = !DrawsWithCpu();
  if (DrawsWithCpu()) KeepFreedMemory();
  return std::make_unique<GlDevice>();
}

std::string GraphicsDeviceName() {
  // The cast gives null for another kind of device and for none at all; the name is then empty.
  return std::string(dynamic_cast<GlDevice*>(Gpu::CurrentDevice()) ? RendererName() : "");
}

bool IsSoftwareRenderer() { return dynamic_cast<GlDevice*>(Gpu::CurrentDevice()) && DrawsWithCpu(); }

// Has a job touch memory ahead of time, so that later frames don't pay for its page faults. The
// caller holds the blocks and returns them to the heap by dropping the pointer. Gives null unless
// a software renderer draws.
std::shared_ptr<void> ReserveRendererMemory() {
  constexpr int Megabytes = 160;  // two frames of 150,000 triangles, and the players who appear
  if (!IsSoftwareRenderer()) return nullptr;
  // Allocated here, because each thread has a heap of its own.
  const auto blocks = std::make_shared<std::vector<std::unique_ptr<char[]>>>(Megabytes);
  // Blocks of 1 MB stay below the threshold set in KeepFreedMemory, so they come from the heap and
  // remain with the process when freed. They are left unwritten here, which moves the page faults
  // into the job.
  for (auto& block : *blocks) block = std::make_unique_for_overwrite<char[]>(Megabyte);
  // The job has its own share of the blocks, so they outlive it even if the caller drops the
  // result early.
  RunJob([blocks] {
    for (const auto& block : *blocks) std::fill_n(block.get(), Megabyte, 1);
  }).Ignore();
  return blocks;
}

}  // namespace Qel
