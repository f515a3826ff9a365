#pragma once

#include <memory>

#include "engine/gpu/Image.h"

namespace Qel {

// An SVG document. Sprites share it; one thread at a time may use it.
class VectorPicture {
 public:
  // Throws std::runtime_error.
  explicit VectorPicture(ByteView document);

  // Its width and height, or else those of its view box.
  Vec2 Size() const { return size; }
  Image Rasterize(Vec2Int pixels) const;

 private:
  std::shared_ptr<void> handle;
  Vec2 size;
};

}  // namespace Qel
