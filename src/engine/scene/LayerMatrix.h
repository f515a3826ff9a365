#pragma once

#include <array>
#include <initializer_list>

#include "engine/scene/Layers.h"

namespace Qel {

// Which layers meet in physics, by contact or by trigger. A game has one as a constant, and it holds for as long as
// it lives; without one, every layer meets every other.
class LayerMatrix {
 public:
  // Meeting is mutual, so each pair is named once.
  struct Row {
    int layer;
    LayerMask meets;
  };

  // Queries pass through triggers, except through those on `targetLayers`, such as hit boxes.
  LayerMatrix(std::initializer_list<Row> rows, LayerMask targetLayers);
  ~LayerMatrix() { present = previous; }
  LayerMatrix(const LayerMatrix&) = delete;
  LayerMatrix& operator=(const LayerMatrix&) = delete;

  static LayerMask CollidingWith(int layer) { return present ? present->met[layer] : LayerMask::All(); }
  static LayerMask TargetLayers() { return present ? present->targetLayers : LayerMask{}; }

 private:
  static const LayerMatrix* present;

  const LayerMatrix* const previous = present;
  const LayerMask targetLayers;
  std::array<LayerMask, Layers::Count> met;
};

}  // namespace Qel
