#pragma once

#include <variant>
#include <vector>

#include "engine/base/Hash.h"
#include "engine/base/Json.h"
#include "engine/gpu/Texture.h"

namespace Qel {

// The name of a shader's uniform. A literal costs nothing.
struct PropertyId {
  consteval PropertyId(const char* name) : hash(NameHash(name)) {}
  static constexpr PropertyId Named(std::string_view name) { return PropertyId(NameHash(name)); }
  bool operator==(const PropertyId&) const = default;

  int32_t hash;

 private:
  constexpr explicit PropertyId(int32_t hash) : hash(hash) {}
};

// Values for uniforms. A draw takes each from the first that has it: its own block, its material, the global values,
// the shader's defaults. Colours reach the shader as they are, in sRGB.
class PropertyBlock {
 public:
  // Numbers, vectors and colours are all kept as a Vec4.
  using Value = std::variant<Vec4, Mat4, std::vector<Vec4>, AssetRef<Texture>>;

  // From a number, a list of up to four, or a colour. Throws JsonError.
  static Vec4 VectorFromJson(const Json& json);

  void Set(PropertyId id, float value) { SetValue(id, Vec4(value, 0, 0, 0)); }
  void Set(PropertyId id, const Vec2& value) { SetValue(id, Vec4(value, 0, 0)); }
  void Set(PropertyId id, const Vec3& value) { SetValue(id, Vec4(value, 0)); }
  void Set(PropertyId id, const Vec4& value) { SetValue(id, value); }
  void Set(PropertyId id, const Color& value) { SetValue(id, Vec4(value.r, value.g, value.b, value.a)); }
  void Set(PropertyId id, const Mat4& value) { SetValue(id, value); }
  void Set(PropertyId id, std::vector<Vec4> values) { SetValue(id, std::move(values)); }
  // An empty one reads as white.
  void Set(PropertyId id, AssetRef<Texture> texture) { SetValue(id, std::move(texture)); }
  void Set(PropertyId id, Texture& texture) { SetValue(id, AssetRef<Texture>(&texture)); }
  void SetValue(PropertyId id, Value value);
  void Remove(PropertyId id);
  void Clear();

  bool IsEmpty() const { return ids.empty(); }
  const Value* Find(PropertyId id) const;
  // Zero or empty for what is missing.
  Vec4 GetVector(PropertyId id) const;
  float GetFloat(PropertyId id) const { return GetVector(id).x; }
  Color GetColor(PropertyId id) const;
  AssetRef<Texture> GetTexture(PropertyId id) const;

 private:
  std::vector<PropertyId> ids;  // apart from the values, so that a search reads little memory
  std::vector<Value> values;
};

}  // namespace Qel
