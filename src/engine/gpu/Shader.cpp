/*
 * Builds shaders from .shader text and compiles their passes when they are first asked for.
 * Loading takes two steps: a draft lists the included files, and once those are at hand, their
 * text is pasted in and the whole is parsed. OnDevice finds or compiles the program for a pass and
 * its keywords, with Compile joining the preludes, the skinning code and the pass's text. Programs
 * belong to one device, so they are dropped and compiled again when it has been replaced.
 */
#include "engine/gpu/Shader.h"

#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "engine/gpu/Skin.h"
#include "engine/gpu/Words.h"

namespace Qel {
namespace {

constexpr std::string_view Folder = "Shaders/";
constexpr std::string_view Extension = ".shader";
constexpr std::string_view TexelSizeSuffix = "_TexelSize";
constexpr size_t MaxTextSize = 1 << 20;  // nested includes could double the size at every level

// The text starts right after the bracket because GLSL wants #version before everything else.
constexpr std::string_view Prelude = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
)";
// The locations are those of `Attribute`, with the instance's matrix after them.
constexpr std::string_view VertexPrelude = R"(#define VERTEX
#define varying out
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec4 aColor;
layout(location = 3) in vec2 aUv;
layout(location = 4) in vec4 aUv2;
layout(location = 5) in vec4 aExtra;
layout(location = 6) in vec4 aTangent;
layout(location = 7) in vec4 aBlendWeight;
layout(location = 8) in vec4 aBlendIndices;
layout(location = 9) in mat4 aModel;
)";
// With `varying` defined as out for the vertex stage and as in here, shared text can declare a
// varying once for both stages.
constexpr std::string_view FragmentPrelude = R"(#define FRAGMENT
#define varying in
out vec4 fragColor;
)";

// Built in, so that it is available when files are not.
constexpr std::string_view PlaceholderText = R"(
uniform mat4 _ViewProjection;
#pass Forward
#cull Off
#vertex
void main() { gl_Position = _ViewProjection * aModel * vec4(aPosition, 1.0); }
#fragment
void main() { fragColor = vec4(1.0, 0.0, 1.0, 1.0); }
)";

// A .glsl file, with its own includes pasted in.
struct ShaderInclude : Asset {
  explicit ShaderInclude(std::string text) : text(std::move(text)) {}
  const std::string text;
};

std::optional<std::string_view> IncludedBy(std::string_view line) {
  Words words(line);
  if (words.Next() != "#include") return std::nullopt;
  const std::string_view quoted = words.Next();
  // Three characters are the least that can hold a path, as in "a". The check also rejects a lone
  // quote, which both starts and ends with one.
  if (quoted.size() < 3 || !quoted.starts_with('"') || !quoted.ends_with('"')) {
    throw std::runtime_error("a path in quotes is missing");
  }
  return quoted.substr(1, quoted.size() - 2);
}

// Pastes one level only: an include went through here when it was loaded itself, so its text is
// already whole. Every other line gets its newline back.
std::string WithIncludes(std::string_view text, const FieldReader::AssetFinder& needed) {
  std::string whole;
  Words::ForEachLine(text, [&](std::string_view line) {
    if (const auto path = IncludedBy(line)) {
      const AssetRef<ShaderInclude> include = needed(*path).As<ShaderInclude>();
      if (!include) throw std::runtime_error("the include is missing");
      whole += include->text;
    } else {
      whole.append(line).push_back('\n');
    }
    // Checked after each line, so that the text stops growing soon after it passes the limit.
    if (whole.size() > MaxTextSize) throw std::runtime_error("the text grows too long");
  });
  return whole;
}

// Only collects the paths at first, because the included assets may not be loaded yet. A path that
// occurs twice is needed once, but is still pasted at both places.
AssetDraft DraftWithIncludes(const AssetData& data, AssetRef<Asset> (*make)(std::string text)) {
  AssetDraft draft;
  Words::ForEachLine(AsText(data.bytes), [&draft](std::string_view line) {
    const auto path = IncludedBy(line);
    if (path && std::ranges::count(draft.needs, *path) == 0) draft.needs.emplace_back(*path);
  });
  // Runs after this function has returned, so it holds its own `data` instead of a reference.
  draft.finish = [data, make](const auto& needed) { return make(WithIncludes(AsText(data.bytes), needed)); };
  return draft;
}

AssetRef<Asset> MakeInclude(std::string text) { return MakeAsset<ShaderInclude>(std::move(text)); }
AssetRef<Asset> MakeShader(std::string text) { return MakeAsset<Shader>(ShaderSource::Parse(text)); }

// Both kinds of file share the draft and differ in what they make of the whole text. Only the
// shader names a placeholder.
const AssetReader includeReader(".glsl", [](const AssetData& data) { return DraftWithIncludes(data, &MakeInclude); });
const AssetReader shaderReader(
    Extension, [](const AssetData& data) { return DraftWithIncludes(data, &MakeShader); }, &Shader::Placeholder);

}  // namespace

// `tags` follows the order of the passes, so that an index found in it is valid for
// `source.passes` too.
Shader::Shader(ShaderSource parsed) : source(std::move(parsed)) {
  for (const ShaderSource::Pass& pass : source.passes) tags.push_back(PropertyId::Named(pass.tag));
  for (const ShaderSource::Uniform& uniform : source.uniforms) uniformIds.push_back(PropertyId::Named(uniform.name));
  for (const auto& [name, isTexture, initial] : source.properties) {
    // A texture's default is written as a colour, and becomes a texture of one pixel in that
    // colour.
    if (isTexture) {
      const Color32 color = Color32::From({initial.r, initial.g, initial.b, initial.a});
      defaults.Set(PropertyId::Named(name), MakeAsset<Texture>(Image::Filled({1, 1}, color)));
    } else {
      defaults.Set(PropertyId::Named(name), initial);
    }
  }
}

// The name lacks folder and extension: "Lit" looks for "Shaders/Lit.shader". Null if that path
// doesn't resolve.
AssetRef<Shader> Shader::Find(std::string_view name) {
  const auto path = BuiltinAssets::I()->Resolve(fmt::format("{}{}{}", Folder, name, Extension));
  return path ? BuiltinAssets::I()->LoadNow<Shader>(*path) : nullptr;
}

AssetRef<Shader> Shader::Placeholder() {
  const AssetRef<Shader> pink = MakeAsset<Shader>(ShaderSource::Parse(PlaceholderText));
  pink->isPlaceholder = true;
  return pink;
}

// The reverse of Find: "Shaders/UI/Text.shader" gives "UI/Text". A path without the folder or the
// extension keeps the rest as it is.
std::string Shader::FullName() const {
  std::string_view name = Path();
  if (name.starts_with(Folder)) name.remove_prefix(Folder.size());
  if (name.ends_with(Extension)) name.remove_suffix(Extension.size());
  return std::string(name);
}

std::optional<size_t> Shader::FindPass(PropertyId tag) const {
  const auto found = std::ranges::find(tags, tag);
  if (found == tags.end()) return std::nullopt;
  return found - tags.begin();
}

// Takes the name as declared, so a uniform that ends in _TexelSize is known here by its full name,
// unlike in Compile.
bool Shader::HasUniform(PropertyId id) const { return std::ranges::find(uniformIds, id) != uniformIds.end(); }

// Null means that there is nothing to draw with. A program stays in this shader's cache, so its
// pointer must not be kept across a change of device.
Shader::Program* Shader::OnDevice(Device& device, size_t pass, const std::string& keywords) const {
  if (refused) return nullptr;
  // A resource turns false once its device is gone. The programs share one device, so looking at
  // the first is enough.
  if (!programs.empty() && !programs.front().resource) programs.clear();
  for (Program& program : programs) {
    if (program.pass == pass && program.keywords == keywords) return &program;
  }
  try {
    // Compile runs before anything is added, so a failure leaves no half-made entry behind.
    return &programs.emplace_back(Compile(device, pass, keywords));
  } catch (const GpuError& error) {
    if (device.IsLost()) return nullptr;  // the shader is not at fault: compile it again on the next device
    // One failure stops the shader for every pass and set of keywords, which keeps the same error
    // from being logged at each draw.
    refused = true;
    Log::Error("{}: pass {}: {}", Describe(), pass, error.what());
    return nullptr;
  }
}

Shader::Program Shader::Compile(Device& device, size_t pass, const std::string& keywords) const {
  const ShaderSource::Pass& text = source.passes[pass];
  const std::string shared = source.shared + text.shared;
  // Keywords come after the preludes, since #version must stay first, and before the shared text,
  // so that it can test them. Both stages get the same keywords and shared text.
  const ResourceId id =
      device.CreateProgram(fmt::format("{}{}{}{}{}{}{}", Prelude, VertexPrelude, keywords, Skin::ShaderPrologue(),
                                       shared, text.vertex, Skin::ShaderEpilogue()),
                           fmt::format("{}{}{}{}{}", Prelude, FragmentPrelude, keywords, shared, text.fragment));
  // Owns the id from here on, so the program is deleted if a later step throws.
  Program program{pass, keywords, {ResourceKind::Program, id}};
  for (const auto& [name, type] : source.uniforms) {
    const int location = device.FindUniform(id, name);
    // The program has no place for this uniform, for instance because this pass doesn't use it, so
    // there is nothing to set.
    if (location < 0) continue;
    std::string_view property = name;
    const bool isTexelSize = property.ends_with(TexelSizeSuffix);
    // _MainTex_TexelSize is filed under the id of _MainTex, with the flag set and its own
    // location, so that a draw can look up the texture it describes.
    if (isTexelSize) property.remove_suffix(TexelSizeSuffix.size());
    program.uniforms.push_back({PropertyId::Named(property), type, isTexelSize, location});
  }
  return program;
}

}  // namespace Qel
