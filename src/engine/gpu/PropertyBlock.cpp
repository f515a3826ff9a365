/*
 * Stores uniform values in two parallel lists, where the value at an index belongs to the id at
 * the same index. Each id occurs once, since SetValue overwrites an existing one, and lookups are
 * linear searches through the ids.
 */
#include "engine/gpu/PropertyBlock.h"

#include "engine/fields/Fields.h"

namespace Qel {

// A number fills only x, so 0.5 becomes (0.5, 0, 0, 0). Text is read as a colour, and a list
// shorter than four leaves the remaining components at their default.
Vec4 PropertyBlock::VectorFromJson(const Json& json) {
  if (json.IsNumber()) return {json.AsFloat(), 0, 0, 0};
  if (json.IsText()) {
    const auto color = ValueFromJson<Color>(json);
    return {color.r, color.g, color.b, color.a};
  }
  const Json::Array& numbers = json.AsArray();
  if (std::cmp_greater(numbers.size(), Vec4::length())) throw JsonError("expected four numbers at most");
  Vec4 vector;
  for (int i = 0; i < std::ssize(numbers); ++i) vector[i] = numbers[i].AsFloat();
  return vector;
}

void PropertyBlock::SetValue(PropertyId id, Value value) {
  if (const auto found = std::ranges::find(ids, id); found != ids.end()) {
    values[found - ids.begin()] = std::move(value);
  } else {
    ids.push_back(id);
    values.push_back(std::move(value));
  }
}

void PropertyBlock::Remove(PropertyId id) {
  const auto found = std::ranges::find(ids, id);
  if (found == ids.end()) return;
  // The value goes first: erasing the id invalidates `found`, from which the index is computed.
  values.erase(values.begin() + (found - ids.begin()));
  ids.erase(found);
}

void PropertyBlock::Clear() {
  ids.clear();
  values.clear();
}

// The pointer is good only until the block is next changed, as the list of values may move.
const PropertyBlock::Value* PropertyBlock::Find(PropertyId id) const {
  const auto found = std::ranges::find(ids, id);
  return found == ids.end() ? nullptr : &values[found - ids.begin()];
}

Vec4 PropertyBlock::GetVector(PropertyId id) const {
  // get_if gives null for a null pointer as well as for another type, so a missing id and a matrix
  // both end up as the default.
  const auto* vector = std::get_if<Vec4>(Find(id));
  return vector ? *vector : Vec4();
}

Color PropertyBlock::GetColor(PropertyId id) const {
  const Vec4 vector = GetVector(id);
  return {vector.r, vector.g, vector.b, vector.a};
}

AssetRef<Texture> PropertyBlock::GetTexture(PropertyId id) const {
  const auto* texture = std::get_if<AssetRef<Texture>>(Find(id));
  return texture ? *texture : nullptr;
}

}  // namespace Qel
