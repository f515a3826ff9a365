/*
 * Translates layers between names, numbers and JSON, for single layers and for masks. NamedLayers
 * fills the one table of names that the conversions in both directions look up.
 */
#include "engine/scene/Layers.h"

#include <algorithm>
#include <array>

namespace Qel {
namespace {

// Initialised at compile time, so a global NamedLayers in another file can't run before it and
// have its names overwritten.
constinit std::array<std::string_view, Layers::Count> names = [] {
  std::array<std::string_view, Layers::Count> own;
  own[Layers::Default] = "Default";
  own[Layers::UI] = "UI";
  return own;
}();

}  // namespace

int Layers::Named(std::string_view name) {
  const auto found = std::ranges::find(names, name);
  // Unnamed layers hold empty names, so an empty name would otherwise find the first of them.
  return name.empty() || found == names.end() ? None : static_cast<int>(found - names.begin());
}

std::string_view Layers::NameOf(int layer) { return LayerMask::All().Contains(layer) ? names[layer] : ""; }

int Layers::FromJson(const Json& json) {
  const int64_t layer = json.IsText() ? Named(json.AsText()) : json.AsInteger();
  // The range is checked before the cast to int, and an unknown name fails here too, as None is
  // -1.
  if (layer < 0 || layer >= Count) throw JsonError("there is no layer " + json.ToText());
  return static_cast<int>(layer);
}

Json Layers::ToJson(int layer) { return NameOf(layer).empty() ? Json(layer) : Json(NameOf(layer)); }

NamedLayers::NamedLayers(std::initializer_list<Entry> entries) {
  for (const auto& [layer, name] : entries) names.at(layer) = name;
}

void FieldKind<LayerMask>::Read(LayerMask& mask, const Json& json, FieldReader& reader) {
  LayerMask read;
  if (json == Json("all")) {
    read = LayerMask::All();
  } else if (json.IsObject()) {
    // What "except" holds is read as a mask of its own, then inverted: ["UI"] gives all bits but
    // bit 5.
    Read(read, json.At("except"), reader);
    read = ~read;
  } else {
    for (const Json& layer : json.AsArray()) read = read | LayerMask::Of(Layers::FromJson(layer));
  }
  // Assigned last, so an exception leaves the old mask in place.
  mask = read;
}

Json FieldKind<LayerMask>::Write(LayerMask mask, const FieldWriter&) {
  if (mask == LayerMask::All()) return "all";
  Json::Array layers;
  for (int layer = 0; layer < Layers::Count; ++layer) {
    if (mask.Contains(layer)) layers.push_back(Layers::ToJson(layer));
  }
  return layers;
}

}  // namespace Qel
