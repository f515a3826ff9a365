#pragma once

#include <optional>
#include <set>

#include "engine/gpu/Shader.h"

namespace Qel {

class FieldVisitor;

// A shader with values for it: a .mat file, or MakeAsset<Material>(shader). Without a shader it draws nothing.
//   {"shader": "@Shaders/Toon.shader", "properties": {"_Color": "#ff8800", "_MainTex": "@Stage/Brick.texture"}}
class Material : public Asset {
 public:
  explicit Material(AssetRef<Shader> shader = nullptr) : shader(std::move(shader)) {}

  // Of the built-in shader of this name.
  static AssetRef<Material> OfShader(std::string_view shaderName) {
    return MakeAsset<Material>(Shader::Find(shaderName));
  }
  static AssetRef<Material> Placeholder();
  // Named "<name> (Instance)".
  AssetRef<Material> Copy() const;

  // The file's name, or a copy's.
  std::string Name() const { return copyName.empty() ? Asset::Name() : copyName; }
  bool IsCopy() const { return !copyName.empty(); }

  template <class T>
  void Set(PropertyId id, T&& value) {
    properties.Set(id, std::forward<T>(value));
  }
  bool HasProperty(PropertyId id) const { return shader && shader->HasUniform(id); }
  // Its own value, or else the shader's default.
  float GetFloat(PropertyId id) const { return Holder(id).GetFloat(id); }
  Vec4 GetVector(PropertyId id) const { return Holder(id).GetVector(id); }
  Color GetColor(PropertyId id) const { return Holder(id).GetColor(id); }
  AssetRef<Texture> GetTexture(PropertyId id) const { return Holder(id).GetTexture(id); }

  // The shader sees a keyword as a #define.
  void SetKeyword(const std::string& keyword, bool on);
  bool HasKeyword(const std::string& keyword) const { return keywords.contains(keyword); }
  const std::string& KeywordDefines() const { return keywordDefines; }

  int Queue() const { return queue ? *queue : shader ? shader->Queue() : RenderQueue::Opaque; }
  RenderState StateOf(size_t pass) const;

  void Fields(FieldVisitor& f);

  AssetRef<Shader> shader;
  PropertyBlock properties;
  // In place of the shader's; the states only for its Forward passes.
  std::optional<int> queue;
  std::optional<Blend> blend;
  std::optional<Cull> cull;
  std::optional<Compare> depthTest;
  std::optional<bool> depthWrite;
  std::optional<Stencil> stencil;

 private:
  const PropertyBlock& Holder(PropertyId id) const;

  std::string copyName;
  std::set<std::string> keywords;
  std::string keywordDefines;
};

}  // namespace Qel
