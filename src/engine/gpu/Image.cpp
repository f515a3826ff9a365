/*
 * Converts between picture files and Image, whose rows run from the bottom while the files' run
 * from the top, so both ways flip them. Decode checks the signature, then the size in the header,
 * and only then unpacks the pixels, so that a picture over MaxSide is refused before memory is
 * spent on it. What can't be read or written throws std::runtime_error.
 */
#include "engine/gpu/Image.h"

#include <limits>
#include <memory>
#include <stdexcept>

#include <fmt/format.h>
#include <stb_image.h>
#include <stb_image_write.h>

namespace Qel {
namespace {

constexpr int Channels = 4;

// The decoder knows more formats, but no content uses them and they have had less scrutiny.
bool IsPngOrJpeg(ByteView file) {
  return AsText(file).starts_with("\x89PNG") || AsText(file).starts_with("\xff\xd8\xff");
}

}  // namespace

Image Image::Filled(Vec2Int size, Color32 color) {
  return {size, std::vector<Color32>(static_cast<size_t>(size.x) * size.y, color)};
}

Image Image::Decode(ByteView file) {
  if (!IsPngOrJpeg(file) || !std::in_range<int>(file.size())) throw std::runtime_error("it is no PNG or JPEG picture");
  const int length = static_cast<int>(file.size());
  Vec2Int size;
  if (!stbi_info_from_memory(file.data(), length, &size.x, &size.y, nullptr)) {
    throw std::runtime_error("the picture's header is damaged");
  }
  if (size.x > MaxSide || size.y > MaxSide) {
    throw std::runtime_error(fmt::format("a picture of {} x {} is too large", size.x, size.y));
  }
  // Asking for four channels makes stb_image add what the file lacks, such as an alpha of 255, so
  // that each pixel fills one Color32. The pointer frees the buffer even if Filled throws.
  const std::unique_ptr<stbi_uc, void (*)(void*)> decoded(
      stbi_load_from_memory(file.data(), length, &size.x, &size.y, nullptr, Channels), &stbi_image_free);
  if (!decoded) {
    const char* reason = stbi_failure_reason();
    throw std::runtime_error(fmt::format("the picture is damaged ({})", reason ? reason : "no reason given"));
  }

  Image image = Filled(size, {});
  const size_t rowBytes = static_cast<size_t>(size.x) * Channels;
  // With three rows, the decoded row 0 lands in row 2.
  for (int y = 0; y < size.y; ++y) std::memcpy(&image.At(0, size.y - 1 - y), decoded.get() + y * rowBytes, rowBytes);
  return image;
}

Bytes Image::EncodePng() const {
  Bytes file;
  // The encoder may hand over the file in several pieces, so each is appended.
  const auto append = [](void* context, void* data, int count) {
    auto& bytes = *static_cast<Bytes*>(context);
    bytes.insert(bytes.end(), static_cast<uint8_t*>(data), static_cast<uint8_t*>(data) + count);
  };
  // A PNG begins with the top row, so the stride is negative.
  if (pixels.empty() ||
      !stbi_write_png_to_func(append, &file, size.x, size.y, Channels, &At(0, size.y - 1), -size.x * Channels)) {
    throw std::runtime_error("the picture can't be encoded");
  }
  return file;
}

}  // namespace Qel
