// Served pictures are asked for as .png files, and kept in the tree as drawings.

#include "engine/assets/Baker.h"
#include "engine/ui/graphics/VectorPicture.h"

namespace Qel {
namespace {

Bytes BakePicture(BakeSource& source) {
  const VectorPicture picture(source.File().bytes);
  if (std::max(picture.Size().x, picture.Size().y) > Image::MaxSide) throw AssetError("the drawing is too large");
  return picture.Rasterize(Vec2Int(glm::ceil(picture.Size()))).EncodePng();
}

const Baker baker(".png.svg", ".png", &BakePicture);

}  // namespace
}  // namespace Qel
