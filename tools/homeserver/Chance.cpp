/*
 * Draws random indices from one generator, which is seeded at the first draw and then shared by
 * all callers.
 */
#include "tools/homeserver/Chance.h"

#include <random>

namespace Qel::Serving {
namespace {

std::mt19937_64& Generator() {
  static std::mt19937_64 generator{std::random_device()()};
  return generator;
}

}  // namespace

size_t DrawByWeight(std::span<const double> weights) {
  return std::discrete_distribution<size_t>(weights.begin(), weights.end())(Generator());
}

// The bounds are inclusive, hence the - 1. A count of 0 would wrap around to the largest size_t.
size_t DrawIndex(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(Generator()); }

}  // namespace Qel::Serving
