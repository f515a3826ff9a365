#pragma once

#include "engine/gpu/Material.h"

namespace Qel {

// One texture property of a material, and the side of its atlas in texels.
struct TextureCombineDescriptor {
  std::string name = "_MainTex";
  int size = 1024;
};

// A material whose textures are atlases of several other materials' textures.
struct AtlasMaterial {
  AssetRef<Material> material;
  std::vector<AssetRef<Texture>> textures;  // one for each descriptor
  std::vector<Rect> rects;                  // each source's rectangle in the atlases, from 0 to 1
};

// Copies `reference`, and gives the copy one atlas for each descriptor, in which every source has a cell of a square
// grid. The cell of a face texture goes into _FaceUvRect. Throws std::runtime_error if a source lacks a texture.
AtlasMaterial CombineMaterials(const Material& reference, std::span<const AssetRef<Material>> sources,
                               std::span<const TextureCombineDescriptor> descriptors);

}  // namespace Qel
