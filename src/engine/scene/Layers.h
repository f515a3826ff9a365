#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

#include "engine/fields/FieldIo.h"

namespace Qel {

// Every scene object is on one of 32 layers. Cameras and physics filter objects by layer.
namespace Layers {

inline constexpr int Count = 32;
inline constexpr int None = -1;
// The engine's own two; a game names the others with NamedLayers.
inline constexpr int Default = 0;
inline constexpr int UI = 5;

// None for an unknown name.
int Named(std::string_view name);
// Empty for a layer without a name.
std::string_view NameOf(int layer);
// From a name or a number; throws JsonError.
int FromJson(const Json& json);
Json ToJson(int layer);

}  // namespace Layers

// Gives layers their names, before any template is read: `const NamedLayers layers({{8, "Player"}, {9, "Fx"}});`
struct NamedLayers {
  struct Entry {
    int layer;
    std::string_view name;  // a literal
  };
  explicit NamedLayers(std::initializer_list<Entry> entries);
};

// A set of layers. As a field it is a list of names or numbers, "all", or {"except": [...]}.
struct LayerMask {
  static constexpr LayerMask All() { return {~0u}; }
  // Layers::None adds nothing.
  static constexpr LayerMask Of(std::convertible_to<int> auto... layers) {
    return {(0u | ... | (layers >= 0 && layers < Layers::Count ? 1u << layers : 0u))};
  }

  constexpr bool Contains(int layer) const { return (bits & Of(layer).bits) != 0; }
  constexpr LayerMask operator|(LayerMask other) const { return {bits | other.bits}; }
  constexpr LayerMask operator&(LayerMask other) const { return {bits & other.bits}; }
  constexpr LayerMask operator~() const { return {~bits}; }
  bool operator==(const LayerMask&) const = default;

  uint32_t bits = 0;
};

template <class T>
struct FieldKind;
template <>
struct FieldKind<LayerMask> {
  static void Read(LayerMask& mask, const Json& json, FieldReader& reader);
  static Json Write(LayerMask mask, const FieldWriter&);
};

}  // namespace Qel
