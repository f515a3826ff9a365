#pragma once

#include <array>
#include <initializer_list>

#include "engine/scene/Layers.h"

namespace Qel {

// Defines which layers collide or trigger each other. The game declares one as a constant, and it applies while it
// exists. Without one, all layers collide.
class LayerMatrix {
 public:
  // Collision is symmetric, so each pair is listed once.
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
