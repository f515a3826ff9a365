#pragma once

#include "engine/gpu/Resource.h"
#include "engine/object/Asset.h"

namespace Qel {

// A picture for shaders: a .png, .jpg or .texture file, or MakeAsset<Texture>(Image::Decode(bytes)). It keeps its
// pixels, and hands them to the device when it is next drawn with. Colours are sRGB with straight alpha.
class Texture : public Asset {
 public:
  explicit Texture(const Image& image, TextureFilter filter = TextureFilter::Bilinear,
                   TextureWrap wrap = TextureWrap::Clamp);
  // Rgba8 or Alpha8, all zero.
  explicit Texture(const TextureDescription& description);

  // The checkerboard that replaces a broken picture.
  static AssetRef<Texture> Placeholder();

  const TextureDescription& Description() const { return description; }
  Vec2Int Size() const { return description.size; }

  // Takes the image's size too.
  void SetImage(const Image& image);
  // Overwrites a part with rows in its own format, the lowest first. Throws std::out_of_range.
  void Write(Vec2Int corner, Vec2Int size, ByteView rows);
  virtual Image ReadPixels() const;

  ResourceId OnDevice(Device& device) const;

 protected:
  struct WithoutPixels {};
  Texture(const TextureDescription& description, WithoutPixels);

 private:
  struct Rows {
    int first;
    int end;
  };

  size_t RowBytes() const;

  TextureDescription description;
  Bytes pixels;
  mutable Resource resource;
  // What the device doesn't have yet. Places far apart stay apart: an atlas gets a few small pictures in a frame.
  mutable std::vector<Rows> staleRows;
};

// A texture that is drawn into. Its pixels live on the device alone, and begin as transparent black.
class RenderTexture : public Texture {
 public:
  enum class WithDepth { No, Yes };

  // A camera's target needs no depth of its own.
  explicit RenderTexture(const TextureDescription& description, WithDepth withDepth = WithDepth::No);

  // Waits for the device; transparent black without one. For Rgba8 with one sample.
  Image ReadPixels() const override;
  RenderTexture* Depth() const { return depth.Get(); }

 private:
  AssetRef<RenderTexture> depth;
};

}  // namespace Qel
