/*
 * Turns draw commands into device calls. Draw picks the shader variant from the global, material
 * and skin defines, then sets the render state, the program, its uniforms and the bones before it
 * issues the call; the mesh, fullscreen and blit methods all end there. Uniform values are looked
 * up by id through four property blocks, and one is sent only if it differs from what the program
 * last received. Temporary targets come from a pool that BeginFrame ages and trims.
 */
#include "engine/gpu/CommandBuffer.h"

#include <glm/gtc/type_ptr.hpp>

namespace Qel {
namespace {

// A target survives 30 calls of BeginFrame after it was last asked for; the 31st frees it.
constexpr int IdleFramesKept = 30;
const Mat4 Identity;

// A mirror turns clockwise into counter-clockwise.
Cull Mirrored(Cull cull) { return cull == Cull::Back ? Cull::Front : cull == Cull::Front ? Cull::Back : cull; }

// A value that is missing or of another type reads as the identity, or as zero.
std::span<const float> FloatsIn(const PropertyBlock::Value* value, UniformType type) {
  // Static, because the returned span points at it after the function has ended.
  static const Vec4 zero;
  if (type == UniformType::Mat4) {
    const auto* matrix = std::get_if<Mat4>(value);
    return {glm::value_ptr(matrix ? *matrix : Identity), 16};
  }
  // An empty list has no front to point at, so it falls through and reads as zero.
  if (const auto* list = std::get_if<std::vector<Vec4>>(value); list && !list->empty()) {
    return {glm::value_ptr(list->front()), list->size() * 4};
  }
  const auto* vector = std::get_if<Vec4>(value);
  return {glm::value_ptr(vector ? *vector : zero), 4};
}

}  // namespace

CommandBuffer::CommandBuffer(Device& device, PropertyBlock& globals)
    : globals(globals),
      device(device),
      white(MakeAsset<Texture>(Image::Filled({1, 1}, {}))),
      placeholder(Material::Placeholder()) {
  // One triangle reaches past the target, so there is no diagonal seam. Halfway along its edge, at
  // x = 1, u is 1, so the visible part has uv from 0 to 1.
  fullscreenTriangle.SetVertices(std::vector<StreamVertex>{{.position = {-1, -1, 0}, .uv = {0, 0}},
                                                           {.position = {-1, 3, 0}, .uv = {0, 2}},
                                                           {.position = {3, -1, 0}, .uv = {2, 0}}});
  fullscreenTriangle.SetIndices(std::array{0u, 1u, 2u});
}

void CommandBuffer::SetTarget(RenderTexture* color, RenderTexture* depth) {
  device.SetTarget(color ? color->OnDevice(device) : 0, depth ? depth->OnDevice(device) : 0);
  device.SetScissor(std::nullopt);
  const Vec2 size = (color ? color : depth)->Size();
  globals.Set("_TargetSize", Vec4(size, 1.0f / size));
}

void CommandBuffer::SetViewProjection(const Mat4& view, const Mat4& projection) {
  globals.Set("_View", view);
  globals.Set("_Projection", projection);
  globals.Set("_ViewProjection", projection * view);
  globals.Set("_InverseViewProjection", glm::inverse(projection * view));
}

void CommandBuffer::Draw(const DrawCommand& command) {
  const auto& [stream, range, material, pass, givenModels, properties, skin] = command;
  if (!material.shader || pass >= material.shader->PassCount() || range.count == 0) return;
  // Added in 64 bits, because a 32-bit sum could wrap round to a small number and pass the check.
  if (uint64_t{range.start} + range.count > stream.All().count) throw std::out_of_range("too few indices to draw");

  defines.assign(globalDefines).append(material.KeywordDefines());
  if (skin) defines.append(skin->Defines());
  Shader::Program* program = material.shader->OnDevice(device, pass, defines);
  if (!program) {
    // Only a forward pass shows the placeholder; other passes and fullscreen draws are left out.
    // The comparison with the placeholder itself ends the recursion if that has no program either.
    const bool shows = material.shader->TagOf(pass) == PassTag::Forward && &stream != &fullscreenTriangle;
    if (shows && &material != placeholder.Get()) Draw({stream, range, *placeholder, 0, givenModels, nullptr, skin});
    return;
  }
  const std::span<const Mat4> models = givenModels.empty() ? std::span(&Identity, 1) : givenModels;
  ++statistics.drawCalls;
  // Six indices drawn with ten models count as 20 triangles.
  statistics.triangles += range.count / 3 * std::ssize(models);
  // By now the range is checked, the program looked up and the draw counted, so these happen even
  // when no pixel is drawn.
  if (skipsPixels) return;

  RenderState state = material.StateOf(pass);
  // A negative determinant means a mirrored model. The first one decides for all instances, since
  // the state is set once per call.
  if (glm::determinant(Mat3(models.front())) < 0) state.cull = Mirrored(state.cull);

  device.SetState(state);
  device.UseProgram(program->resource.Id());
  SendUniforms(*program, material, properties);
  if (skin) device.SetBones(skin->boneRows);
  device.Draw(stream.OnDevice(device), range, models);
}

void CommandBuffer::DrawMesh(const Mesh& mesh, size_t subMesh, const Material& material, size_t pass,
                             std::span<const Mat4> models, const PropertyBlock* properties) {
  if (!models.empty()) Draw({mesh.Stream(), mesh.SubMesh(subMesh), material, pass, models, properties});
}

void CommandBuffer::DrawFullscreen(const Material& material, size_t pass, const PropertyBlock* properties) {
  Draw({fullscreenTriangle, fullscreenTriangle.All(), material, pass, {}, properties});
}

void CommandBuffer::Blit(Texture& source, RenderTexture& target, const Material& material, size_t pass) {
  SetTarget(&target, nullptr);
  // The block is a member that is reused, so it is cleared after the draw and keeps no reference
  // to `source`.
  blitProperties.Set("_MainTex", source);
  DrawFullscreen(material, pass, &blitProperties);
  blitProperties.Clear();
}

void CommandBuffer::Copy(const Texture& source, RenderTexture& target) {
  if (!skipsPixels) device.CopyTexture(source.OnDevice(device), target.OnDevice(device));
}

RenderTexture& CommandBuffer::Temporary(const TextureDescription& description) {
  // Only a free target with an equal description fits: size, format, filter, wrap and samples must
  // all match.
  auto found = std::ranges::find_if(
      pool, [&](const PooledTarget& each) { return !each.lent && each.texture->Description() == description; });
  if (found == pool.end()) found = pool.insert(pool.end(), {MakeAsset<RenderTexture>(description)});
  found->lent = true;
  found->idleFrames = 0;
  return *found->texture;
}

void CommandBuffer::Release(const RenderTexture& temporary) {
  for (PooledTarget& each : pool) {
    if (each.texture.Get() == &temporary) each.lent = false;
  }
}

void CommandBuffer::ReleaseTemporaries() {
  for (PooledTarget& each : pool) each.lent = false;
}

void CommandBuffer::BeginFrame() {
  ReleaseTemporaries();
  for (PooledTarget& each : pool) ++each.idleFrames;
  std::erase_if(pool, [](const PooledTarget& each) { return each.idleFrames > IdleFramesKept; });
  statistics = {};
}

void CommandBuffer::SendUniforms(Shader::Program& program, const Material& material, const PropertyBlock* properties) {
  // In order of precedence: the values of this draw, of the material, the globals, then the
  // shader's defaults. The first block that has the id wins.
  const std::array<const PropertyBlock*, 4> blocks{properties, &material.properties, &globals,
                                                   &material.shader->Defaults()};
  int nextUnit = 0;
  for (Shader::Program::Uniform& uniform : program.uniforms) {
    const PropertyBlock::Value* value = nullptr;
    for (const PropertyBlock* block : blocks) {
      if (!value && block) value = block->Find(uniform.id);
    }
    if (uniform.isTexelSize) {
      const Vec2 size = TextureIn(value).Size();
      Send(uniform, std::array{1 / size.x, 1 / size.y, size.x, size.y});
    } else if (uniform.type == UniformType::Sampler) {
      // Units are handed out in the order of the program's samplers, so the same sampler gets the
      // same unit in each draw and its uniform is sent only once.
      device.BindTexture(nextUnit, TextureIn(value).OnDevice(device));
      Send(uniform, std::array{static_cast<float>(nextUnit++)});
    } else {
      Send(uniform, FloatsIn(value, uniform.type));
    }
  }
}

const Texture& CommandBuffer::TextureIn(const PropertyBlock::Value* value) const {
  const auto* texture = std::get_if<AssetRef<Texture>>(value);
  // A missing value, one of another type and an empty reference all read as white, which leaves a
  // colour multiplied by it unchanged.
  return texture && *texture ? **texture : *white;
}

void CommandBuffer::Send(Shader::Program::Uniform& uniform, std::span<const float> values) {
  // A program keeps its uniforms while others are in use, so `sent` stays right between draws. It
  // must change only together with the device's value.
  if (std::ranges::equal(uniform.sent, values)) return;
  uniform.sent.assign(values.begin(), values.end());
  device.SetUniform(uniform.location, uniform.type, values);
}

}  // namespace Qel
