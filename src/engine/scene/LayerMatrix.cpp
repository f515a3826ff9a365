/*
 * Builds the table of colliding layers: a row of 8 that meets 9 sets bit 9 for layer 8 and bit 8
 * for layer 9.
 */
#include "engine/scene/LayerMatrix.h"

namespace Qel {

const LayerMatrix* LayerMatrix::present = nullptr;

LayerMatrix::LayerMatrix(std::initializer_list<Row> rows, LayerMask targetLayers) : targetLayers(targetLayers) {
  for (const Row& row : rows) {
    met.at(row.layer) = met.at(row.layer) | row.meets;
    for (int other = 0; other < Layers::Count; ++other) {
      if (row.meets.Contains(other)) met[other] = met[other] | LayerMask::Of(row.layer);
    }
  }
  // `previous` already holds the former matrix, which the destructor restores.
  present = this;
}

}  // namespace Qel
