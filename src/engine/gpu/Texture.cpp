/*
 * Keeps a texture's pixels in memory and brings the device up to date when the texture is drawn
 * with. Write copies rows into `pixels` and notes them in `staleRows`; OnDevice creates the device
 * texture if there is none, sends those rows and forgets them. SetImage goes through Write too,
 * and drops the device texture if the description changes. A RenderTexture holds no pixels here,
 * so OnDevice sends nothing for it and reading it back asks the device.
 */
#include "engine/gpu/Texture.h"

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"
#include "engine/gpu/Gpu.h"

namespace Qel {
namespace {

size_t BytesPerPixel(TextureFormat format) { return format == TextureFormat::Alpha8 ? 1 : sizeof(Color32); }

// Returns its argument, so that a constructor can check the size before any pixels are allocated.
const TextureDescription& Checked(const TextureDescription& description) {
  const Vec2Int size = description.size;
  if (std::min(size.x, size.y) < 1 || std::max(size.x, size.y) > Image::MaxSide) {
    throw std::out_of_range(fmt::format("there is no texture of {} x {}", size.x, size.y));
  }
  return description;
}

AssetDraft DecodePicture(const AssetData& data) {
  // The picture is decoded here, while the draft is made; `finish` only builds the texture from
  // it.
  return {.finish = [image = Image::Decode(data.bytes)](const auto&) { return MakeAsset<Texture>(image); }};
}

// A .texture file: a picture, and how it is to be sampled.
struct TextureSettings {
  void Fields(FieldVisitor& f) {
    f("image", image);
    f("filter", filter);
    f("wrap", wrap);
  }

  AssetRef<Texture> image;
  TextureFilter filter = TextureFilter::Trilinear;
  TextureWrap wrap = TextureWrap::Repeat;
};

AssetRef<Asset> MakeWithSettings(const Json& json, const std::string& path, const FieldReader::AssetFinder& needed) {
  TextureSettings settings;
  FieldReader(path, needed).ReadRecord(AnyRecord(settings), json);
  if (!settings.image) throw JsonError("it has no image");
  // The new texture gets its own copy of the pixels, and doesn't need the one it was made from
  // afterwards.
  return MakeAsset<Texture>(settings.image->ReadPixels(), settings.filter, settings.wrap);
}

const AssetReader pngReader(".png", &DecodePicture, &Texture::Placeholder);
const AssetReader jpegReader(".jpg", &DecodePicture, &Texture::Placeholder);
const AssetReader settingsReader(
    ".texture", [](const AssetData& data) { return DraftFromJson(data, &MakeWithSettings); }, &Texture::Placeholder);

}  // namespace

// Empty `pixels` mark a texture that lives on the device alone: Write refuses it.
Texture::Texture(const TextureDescription& description, WithoutPixels) : description(Checked(description)) {}

Texture::Texture(const TextureDescription& description) : Texture(description, WithoutPixels{}) {
  pixels.resize(RowBytes() * Size().y);
}

Texture::Texture(const Image& image, TextureFilter filter, TextureWrap wrap)
    : description{.filter = filter, .wrap = wrap} {
  // SetImage takes filter and wrap from the description, so they are set before it runs.
  SetImage(image);
}

AssetRef<Texture> Texture::Placeholder() {
  constexpr int Checks = 8;
  Image image = Image::Filled({Checks, Checks}, {255, 0, 255, 255});
  for (int y = 0; y < Checks; ++y) {
    // Even rows darken x = 0, 2, 4, 6 and odd rows 1, 3, 5, 7.
    for (int x = y % 2; x < Checks; x += 2) image.At(x, y) = {32, 0, 32, 255};
  }
  return MakeAsset<Texture>(image, TextureFilter::Point, TextureWrap::Repeat);
}

void Texture::SetImage(const Image& image) {
  const TextureDescription fitting = Checked({image.size, TextureFormat::Rgba8, description.filter, description.wrap});
  // With the same description the device texture stays and just gets new rows. Otherwise OnDevice
  // makes another and discards the old stale rows, which may lie beyond the new height.
  if (fitting != description) resource = {};
  description = fitting;
  pixels.resize(RowBytes() * Size().y);
  Write({}, Size(), image.AsBytes());
}

void Texture::Write(Vec2Int corner, Vec2Int size, ByteView rows) {
  const size_t pixelBytes = BytesPerPixel(description.format);
  const size_t rowBytes = size.x * pixelBytes;
  // Subtracting the corner, once it is known not to be negative, avoids the overflow that corner +
  // size could have.
  const bool fits = glm::all(glm::greaterThanEqual(glm::min(corner, size), Vec2Int(0))) &&
                    glm::all(glm::lessThanEqual(size, Size() - corner));
  if (!fits || rows.size() != rowBytes * size.y || pixels.empty()) {
    throw std::out_of_range("the pixels don't fit into the texture");
  }
  // An empty part may have its corner at the far edge, where the index into `pixels` would be out
  // of range.
  if (rows.empty()) return;
  for (int y = 0; y < size.y; ++y) {
    std::memcpy(&pixels[(corner.y + y) * RowBytes() + corner.x * pixelBytes], &rows[y * rowBytes], rowBytes);
  }
  const Rows written{corner.y, corner.y + size.y};
  // Ranges that overlap or just meet are joined: 0 to 4 and 4 to 8 become 0 to 8. Only the first
  // match grows, so with 0 to 4 and 6 to 8 stale, writing 3 to 7 leaves 0 to 7 and 6 to 8; row 6
  // is then sent twice, with the same bytes.
  const auto touched = std::ranges::find_if(
      staleRows, [&](const Rows& stale) { return stale.first <= written.end && written.first <= stale.end; });
  if (touched == staleRows.end()) return staleRows.push_back(written);
  *touched = {std::min(touched->first, written.first), std::max(touched->end, written.end)};
}

Image Texture::ReadPixels() const {
  Image image = Image::Filled(Size(), {});
  if (description.format == TextureFormat::Alpha8) {
    // Only alpha is known; the colour stays as Filled left it.
    for (size_t i = 0; i < pixels.size(); ++i) image.pixels[i].a = pixels[i];
  } else {
    std::memcpy(image.pixels.data(), pixels.data(), pixels.size());
  }
  return image;
}

ResourceId Texture::OnDevice(Device& device) const {
  if (!resource) {
    resource = {ResourceKind::Texture, device.CreateTexture(description)};
    // A new device texture needs every row, which covers whatever was noted before.
    staleRows.clear();
    if (!pixels.empty()) staleRows.push_back({0, Size().y});
  }
  for (const auto [first, end] : staleRows) {
    const ByteView rows = ByteView(pixels).subspan(first * RowBytes(), (end - first) * RowBytes());
    device.WriteTexture(resource.Id(), first, end - first, rows);
  }
  staleRows.clear();
  return resource.Id();
}

size_t Texture::RowBytes() const { return description.size.x * BytesPerPixel(description.format); }

RenderTexture::RenderTexture(const TextureDescription& description, WithDepth withDepth)
    : Texture(description, WithoutPixels{}) {
  if (withDepth == WithDepth::Yes) {
    // The depth texture is made without a depth of its own, which ends the recursion. It shares
    // size and sample count with the colour, as both are drawn into together.
    depth = MakeAsset<RenderTexture>(
        TextureDescription{.size = description.size, .format = TextureFormat::Depth, .samples = description.samples});
  }
}

Image RenderTexture::ReadPixels() const {
  Device* device = Gpu::CurrentDevice();
  return device ? device->ReadTexture(OnDevice(*device)) : Image::Filled(Size(), {0, 0, 0, 0});
}

}  // namespace Qel
