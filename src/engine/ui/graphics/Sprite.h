#pragma once

#include <memory>

#include "engine/gpu/Texture.h"
#include "engine/ui/layout/Anchors.h"

namespace Qel {

class VectorPicture;

// What a SpriteImage shows. An .svg file is drawn at the size at which it is shown, and batches with texts and shapes.
// A .sprite file names a picture, and may tell a part of it and the borders that slicing keeps:
//   {"picture": "@UI/Sheet.png", "rect": [0, 0, 64, 64], "border": 16}    or    {"picture": "@UI/Frame.svg", ...}
class Sprite : public Asset {
 public:
  struct Region {
    Texture* texture = nullptr;  // null if there is nothing to show
    Rect uv;
  };
  struct Slice {
    bool IsEmpty() const { return !(rect.width > 0 && rect.height > 0); }

    Rect rect;
    Rect uv;
  };

  // Without a `rect`, all of the texture.
  explicit Sprite(AssetRef<Texture> texture, std::optional<Rect> rect = {}, Insets border = {});
  explicit Sprite(std::shared_ptr<VectorPicture> picture, Insets border = {});

  Vec2 Size() const { return rect.Size(); }
  const Insets& Border() const { return border; }
  // Returns the texture region to use for showing it at about this size.
  Region RegionFor(Vec2 pixels) const;
  // How it covers `area` while its borders keep their size. They shrink where that is too small for them.
  std::array<Slice, 9> Slices(const Rect& area, const Rect& uv) const;
  // From 0 to 1, at this share of its size. It needs no device; the first call makes a copy of the pixels.
  float AlphaAt(Vec2 share) const;

  static AssetRef<Asset> FromJson(const Json& json, const std::string& path, const FieldReader::AssetFinder& needed);

 private:
  const AssetRef<Texture> texture;
  const std::shared_ptr<VectorPicture> picture;
  const Rect rect;
  const Insets border;
  mutable std::optional<Image> readable;
};

}  // namespace Qel
