/*
 * Packs the textures of several materials into atlases and puts these on a copy of a reference
 * material. A source has the same grid cell in every atlas, so one rectangle for each source
 * serves all the texture properties.
 */
#include "character/combine/TextureAtlas.h"

#include <regex>

namespace Qel {
namespace {

// Only the name decides: ch_1_ab2_fc3_x is a face texture.
bool IsFaceTexture(const Texture& texture) {
  static const std::regex FaceTextureNamePattern(R"(^ch_(\d+)_([a-zA-Z]+)(\d+)_(fc)(\d+)_.*)");
  return std::regex_match(texture.Name(), FaceTextureNamePattern);
}

std::vector<Rect> GridCells(size_t count) {
  // Five sources give three columns with cells of a third each way; source 4 lies at (1/3, 1/3),
  // and the last row stays empty.
  const auto columns = static_cast<size_t>(std::ceil(std::sqrt(count)));
  const float side = 1.0f / static_cast<float>(columns);
  std::vector<Rect> cells;
  for (size_t i = 0; i < count; ++i) {
    cells.push_back({static_cast<float>(i % columns) * side, static_cast<float>(i / columns) * side, side, side});
  }
  return cells;
}

void Stretch(const Image& image, const Rect& cell, Image& atlas) {
  const Vec2Int corner(cell.Min() * Vec2(atlas.size));
  // Both edges are rounded down alike, so neighbours meet without a gap: at 1024 texels and three
  // columns, cell 0 ends at texel 340 and cell 1 starts at 341.
  const Vec2Int size = glm::min(Vec2Int(cell.Max() * Vec2(atlas.size)), atlas.size) - corner;
  for (int y = 0; y < size.y; ++y) {
    for (int x = 0; x < size.x; ++x) {
      // Takes the nearest texel without filtering. From 512 texels to 341, column 100 reads column
      // 150.
      atlas.At(corner.x + x, corner.y + y) = image.At(x * image.size.x / size.x, y * image.size.y / size.y);
    }
  }
}

}  // namespace

AtlasMaterial CombineMaterials(const Material& reference, std::span<const AssetRef<Material>> sources,
                               std::span<const TextureCombineDescriptor> descriptors) {
  AtlasMaterial result{.material = reference.Copy(), .rects = GridCells(sources.size())};
  bool hasFace = false;
  for (const auto& [name, size] : descriptors) {
    Image atlas = Image::Filled({size, size}, {});
    for (size_t i = 0; i < sources.size(); ++i) {
      const AssetRef<Texture> texture = sources[i]->GetTexture(PropertyId::Named(name));
      if (!texture) throw std::runtime_error("Can't find texture " + name);
      Stretch(texture->ReadPixels(), result.rects[i], atlas);
      // The list of textures is empty only during the first descriptor, so only that property is
      // searched, and the first face found wins.
      if (result.textures.empty() && IsFaceTexture(*texture) && !std::exchange(hasFace, true)) {
        result.material->Set("_FaceUvRect", Vec4(result.rects[i].Min(), result.rects[i].Size()));
      }
    }
    result.textures.push_back(MakeAsset<Texture>(atlas));
    result.material->Set(PropertyId::Named(name), result.textures.back());
  }
  return result;
}

}  // namespace Qel
