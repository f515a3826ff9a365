#pragma once

#include <cstddef>
#include <span>

namespace Qel::Serving {

// The index of one of `weights`, each drawn as often as it is heavy. There must be one above 0.
size_t DrawByWeight(std::span<const double> weights);
// An index below `count`, each equally likely.
size_t DrawIndex(size_t count);

}  // namespace Qel::Serving
