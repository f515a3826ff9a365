/*
 * Reads .mat files into materials and settles what applies when a material's own settings meet its
 * shader's. MakeMaterial reads the plain fields first, puts a placeholder where the shader is
 * missing, then sets properties and keywords, and at last enters the material in LoadedMaterials.
 * StateOf and Holder prefer the material's own values and fall back on the shader's.
 */
#include "engine/gpu/Material.h"

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"
#include "engine/gpu/LoadedMaterials.h"

namespace Qel {
namespace {

void ReadProperties(Material& material, const Json& json, FieldReader& reader) {
  for (const auto& [name, value] : json.AsObject()) {
    reader.Within(name, [&] {
      const PropertyId id = PropertyId::Named(name);
      // Text that begins with '@' names a texture; other values, such as "#ff8800", become
      // vectors. If no texture comes of the name, the placeholder stands in, so that the property
      // is still set.
      if (value.IsText() && value.AsText().starts_with('@')) {
        const AssetRef<Texture> texture = reader.AssetNamed(value).As<Texture>();
        material.Set(id, texture ? texture : Texture::Placeholder());
      } else {
        material.Set(id, PropertyBlock::VectorFromJson(value));
      }
    });
  }
}

AssetRef<Asset> MakeMaterial(const Json& json, const std::string& path, const FieldReader::AssetFinder& needed) {
  const AssetRef<Material> material = MakeAsset<Material>();
  FieldReader reader(path, needed);
  reader.ReadRecord(AnyRecord(*material), json, {"properties", "keywords"});
  if (!material->shader) material->shader = Shader::Placeholder();
  if (const Json* properties = json.Find("properties")) ReadProperties(*material, *properties, reader);
  if (const Json* keywords = json.Find("keywords")) {
    for (const Json& keyword : keywords->AsArray()) material->SetKeyword(keyword.AsText(), true);
  }
  LoadedMaterials::I()->Add(*material);
  return material;
}

const AssetReader reader(
    ".mat", [](const AssetData& data) { return DraftFromJson(data, &MakeMaterial); }, &Material::Placeholder);

}  // namespace

AssetRef<Material> Material::Placeholder() { return MakeAsset<Material>(Shader::Placeholder()); }

AssetRef<Material> Material::Copy() const {
  const AssetRef<Material> copy = MakeAsset<Material>(shader);
  copy->properties = properties;
  copy->queue = queue;
  copy->blend = blend;
  copy->cull = cull;
  copy->depthTest = depthTest;
  copy->depthWrite = depthWrite;
  copy->stencil = stencil;
  copy->copyName = Name() + " (Instance)";
  copy->keywords = keywords;
  copy->keywordDefines = keywordDefines;
  return copy;
}

// Rebuilds the text from the sorted set, so that the order of the calls doesn't matter: B then A
// gives the same defines as A then B. A call that changes nothing leaves the text alone.
void Material::SetKeyword(const std::string& keyword, bool on) {
  const bool changed = on ? keywords.insert(keyword).second : keywords.erase(keyword) > 0;
  if (!changed) return;
  keywordDefines.clear();
  for (const std::string& each : keywords) keywordDefines += fmt::format("#define {} 1\n", each);
}

// Needs a shader, unlike Queue and Holder.
RenderState Material::StateOf(size_t pass) const {
  RenderState state = shader->StateOf(pass);
  if (shader->TagOf(pass) != PassTag::Forward) return state;
  state.blend = blend.value_or(state.blend);
  state.cull = cull.value_or(state.cull);
  state.depthTest = depthTest.value_or(state.depthTest);
  state.depthWrite = depthWrite.value_or(state.depthWrite);
  state.stencil = stencil.value_or(state.stencil);
  return state;
}

void Material::Fields(FieldVisitor& f) {
  f("shader", shader);
  f("queue", queue);
  f("blend", blend);
  f("cull", cull);
  f("depthTest", depthTest);
  f("depthWrite", depthWrite);
}

// Without a shader the material's own block answers, even for a property it lacks.
const PropertyBlock& Material::Holder(PropertyId id) const {
  return properties.Find(id) || !shader ? properties : shader->Defaults();
}

}  // namespace Qel
