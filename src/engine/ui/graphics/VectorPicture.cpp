#include "engine/ui/graphics/VectorPicture.h"

#include <stdexcept>

#include <librsvg/rsvg.h>

#include "engine/base/Finally.h"

namespace Qel {
namespace {

// Cairo's pixels are premultiplied, with alpha in the highest byte.
Color32 Straight(uint32_t pixel) {
  const uint32_t alpha = pixel >> 24;
  const auto channel = [&](int shift) {
    return static_cast<uint8_t>(alpha ? (pixel >> shift & 255) * 255 / alpha : 0);
  };
  return {channel(16), channel(8), channel(0), static_cast<uint8_t>(alpha)};
}

// Filtering also mixes in the colour of transparent pixels, so those next to the drawing get the drawing's colour.
void BleedColors(Image& image) {
  for (int y = 0; y < image.size.y; ++y) {
    for (int x = 0; x < image.size.x; ++x) {
      if (image.At(x, y).a > 0) continue;
      for (const Vec2Int& step : {Vec2Int(1, 0), Vec2Int(-1, 0), Vec2Int(0, 1), Vec2Int(0, -1)}) {
        const Vec2Int at = glm::clamp(Vec2Int(x, y) + step, Vec2Int(0), image.size - 1);
        const Color32 neighbour = image.At(at.x, at.y);
        if (neighbour.a > 0) image.At(x, y) = {neighbour.r, neighbour.g, neighbour.b, 0};
      }
    }
  }
}

}  // namespace

VectorPicture::VectorPicture(ByteView document) {
  GError* error = nullptr;
  RsvgHandle* parsed = document.empty() ? nullptr : rsvg_handle_new_from_data(document.data(), document.size(), &error);
  const Finally release([&error] { g_clear_error(&error); });
  if (!parsed) throw std::runtime_error(error ? g_strchomp(error->message) : "it is empty");
  handle.reset(parsed, &g_object_unref);

  double width = 0;
  double height = 0;
  if (!rsvg_handle_get_intrinsic_size_in_pixels(parsed, &width, &height)) {
    RsvgRectangle viewBox{};
    rsvg_handle_get_intrinsic_dimensions(parsed, nullptr, nullptr, nullptr, nullptr, nullptr, &viewBox);
    width = viewBox.width;
    height = viewBox.height;
  }
  if (!(width > 0 && height > 0)) throw std::runtime_error("it has neither a size nor a view box");
  size = {width, height};
}

Image VectorPicture::Rasterize(Vec2Int pixels) const {
  std::vector<uint32_t> drawn(static_cast<size_t>(pixels.x) * pixels.y);
  cairo_surface_t* surface = cairo_image_surface_create_for_data(
      reinterpret_cast<uint8_t*>(drawn.data()), CAIRO_FORMAT_ARGB32, pixels.x, pixels.y, pixels.x * sizeof(uint32_t));
  cairo_t* context = cairo_create(surface);
  cairo_scale(context, pixels.x / size.x, pixels.y / size.y);
  const RsvgRectangle viewport{0, 0, size.x, size.y};
  rsvg_handle_render_document(static_cast<RsvgHandle*>(handle.get()), context, &viewport, nullptr);
  cairo_destroy(context);
  cairo_surface_destroy(surface);

  Image image = Image::Filled(pixels, {});
  // An Image begins with its lowest row. Flip afterwards: with a flipped transform, librsvg stops at the first element
  // that has an opacity.
  for (int y = 0; y < pixels.y; ++y) {
    for (int x = 0; x < pixels.x; ++x) image.At(x, pixels.y - 1 - y) = Straight(drawn[y * pixels.x + x]);
  }
  BleedColors(image);
  return image;
}

}  // namespace Qel
