#pragma once

#include <algorithm>
#include <functional>
#include <ranges>
#include <span>
#include <stdexcept>
#include <utility>
#include <vector>

#include "core/helpers/Numbers.h"
#include "engine/base/Random.h"

// What the standard library lacks for lists and maps. "The default" is the element's: 0, false or empty.
namespace Qel {

template <std::ranges::sized_range List>
bool Safe(const List& list, int64_t index) {
  return index >= 0 && index < std::ranges::ssize(list);
}

// The default for an index outside the list.
template <std::ranges::random_access_range List>
std::ranges::range_value_t<List> GetOrDefault(const List& list, int64_t index) {
  if (!Safe(list, index)) return {};
  return std::ranges::begin(list)[index];
}

// The default for a key that the map lacks.
template <class Map, class Key>
Map::mapped_type GetOrDefault(const Map& map, const Key& key) {
  const auto found = map.find(key);
  if (found == map.end()) return {};
  return found->second;
}

// The default for an empty list.
template <std::ranges::random_access_range List>
std::ranges::range_value_t<List> RandomElement(const List& list) {
  if (std::ranges::empty(list)) return {};
  return std::ranges::begin(list)[Random::Shared().Range(0, static_cast<int>(std::ranges::size(list)))];
}

// Every place swaps with any of the whole list, so some orders come a little more often than others.
template <std::ranges::random_access_range List>
void Shuffle(List& list) {
  const auto first = std::ranges::begin(list);
  const int count = static_cast<int>(std::ranges::size(list));
  for (int i = 0; i < count; ++i) std::ranges::iter_swap(first + i, first + Random::Shared().Range(0, count));
}

template <std::ranges::range List, class Value>
bool Contains(const List& list, const Value& value) {
  return std::find(std::ranges::begin(list), std::ranges::end(list), value) != std::ranges::end(list);
}

// Whether it was added.
template <class T>
bool AddIfNotContains(std::vector<T>& list, std::type_identity_t<T> value) {
  if (Contains(list, value)) return false;
  list.push_back(std::move(value));
  return true;
}

// Wraps around where it overflows.
template <std::ranges::range List, class Selector>
int32_t Sum(const List& list, Selector selector) {
  int32_t sum = 0;
  for (const auto& element : list) sum = WrappingAdd(sum, std::invoke(selector, element));
  return sum;
}

// Refills `buffer`, which the caller keeps so that no frame allocates.
template <std::ranges::range List, class Predicate, class T>
std::vector<T>& FindAll(List&& list, Predicate predicate, std::vector<T>& buffer) {
  buffer.clear();
  std::ranges::copy_if(list, std::back_inserter(buffer), predicate);
  return buffer;
}

// Views of consecutive groups; the last may be shorter.
template <std::ranges::contiguous_range List>
auto Chunk(List& list, int chunkSize) {
  if (chunkSize < 1) throw std::invalid_argument("Chunk size must be greater than 0. (chunkSize)");
  using Group = std::span<std::remove_reference_t<std::ranges::range_reference_t<List>>>;
  std::vector<Group> groups;
  for (Group rest = list; !rest.empty(); rest = rest.subspan(groups.back().size())) {
    groups.push_back(rest.first(std::min<size_t>(chunkSize, rest.size())));
  }
  return groups;
}

}  // namespace Qel
