#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/base/Math.h"

namespace Qel {

// A Color in four bytes, as pixels and vertices hold it.
struct Color32 {
  uint8_t r = 255, g = 255, b = 255, a = 255;

  static Color32 From(const Color& color) { return {Byte(color.r), Byte(color.g), Byte(color.b), Byte(color.a)}; }
  Color ToColor() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
  bool operator==(const Color32&) const = default;

 private:
  static uint8_t Byte(float value) { return value > 0 ? static_cast<uint8_t>(std::min(value, 1.0f) * 255 + 0.5f) : 0; }
};

// Pixels in memory, row by row from the bottom: (0, 0) is the lower left corner, as everywhere. A plain value that any
// thread may work on.
struct Image {
  static constexpr int MaxSide = 8192;

  static Image Filled(Vec2Int size, Color32 color);
  // From a PNG or JPEG file. Throws std::runtime_error.
  static Image Decode(ByteView file);
  Bytes EncodePng() const;

  Color32& At(int x, int y) { return pixels[static_cast<size_t>(y) * size.x + x]; }
  const Color32& At(int x, int y) const { return pixels[static_cast<size_t>(y) * size.x + x]; }
  ByteView AsBytes() const {
    return {reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * sizeof(Color32)};
  }

  Vec2Int size;
  std::vector<Color32> pixels;
};

}  // namespace Qel
