/*
 * Renders the studio's camera into an image and writes it as a PNG. GetCapture renders, reads the
 * pixels back, lays the scaled logo over them and then crops; SaveCapture may shrink the result
 * before it is encoded. The order matters: cropping can cut the logo off, and the trim fields
 * count in pixels of the full picture and not of the thumbnail. GetCapture needs a camera with a
 * target, which SaveCapture checks for beforehand.
 */
#include "devtools/studio/Capture.h"

#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/storage/Files.h"

namespace Qel {
namespace {

const Registered<Capture> registered;

// Each pixel is the mean of those that it covers, weighted by their alpha.
Image CreateThumbnailTexture(const Image& image, float scale) {
  // Rounding down could leave a side with no pixels: 100 by 3 at a scale of 0.25 becomes 25 by 1.
  Image scaled = Image::Filled(glm::max(Vec2Int(Vec2(image.size) * scale), 1), {});
  for (int y = 0; y < scaled.size.y; ++y) {
    for (int x = 0; x < scaled.size.x; ++x) {
      // The integer division shares out the source without gaps: from 5 columns to 2, the first
      // pixel covers columns 0 and 1, the second 2 to 4.
      const Vec2Int from = Vec2Int(x, y) * image.size / scaled.size;
      // When enlarging, the range could be empty, so it holds at least one source pixel.
      const Vec2Int to = glm::max(Vec2Int(x + 1, y + 1) * image.size / scaled.size, from + 1);
      Color sum{0, 0, 0, 0};
      for (int row = from.y; row < to.y; ++row) {
        for (int column = from.x; column < to.x; ++column) {
          const Color color = image.At(column, row).ToColor();
          sum = sum + color.WithAlpha(1) * color.a;
        }
      }
      const auto count = static_cast<float>((to.x - from.x) * (to.y - from.y));
      // Dividing by the summed alpha takes the weights out of the colour again. An opaque red
      // pixel and a clear one give pure red at half alpha, with no dark fringe. If all are clear,
      // the factor 0 avoids a division by zero.
      scaled.At(x, y) = Color32::From((sum * (sum.a > 0 ? 1 / sum.a : 0)).WithAlpha(sum.a / count));
    }
  }
  return scaled;
}

void DrawIntoLowerRight(const Image& logo, Image& picture) {
  const int left = picture.size.x - logo.size.x;
  for (int y = 0; y < std::min(logo.size.y, picture.size.y); ++y) {
    // A logo wider than the picture loses its left part: 50 columns over 30 make left -20, and x
    // begins at 20.
    for (int x = std::max(-left, 0); x < logo.size.x; ++x) {
      const Color over = logo.At(x, y).ToColor();
      Color32& pixel = picture.At(left + x, y);
      // The logo's alpha serves as the weight, and its colour is taken as opaque, so the logo also
      // covers a transparent background.
      pixel = Color32::From(Lerp(pixel.ToColor(), over.WithAlpha(1), over.a));
    }
  }
}

// What lies outside the image is left out.
Image Trimmed(const Image& image, Vec2Int start, Vec2Int size) {
  start = glm::clamp(start, Vec2Int(), image.size - 1);
  // With a width of 100, a start of 90 and a size of 30, 10 columns remain. At least one pixel is
  // kept each way.
  Image trimmed = Image::Filled(glm::clamp(size, Vec2Int(1), image.size - start), {});
  for (int y = 0; y < trimmed.size.y; ++y)
    std::copy_n(&image.At(start.x, start.y + y), trimmed.size.x, &trimmed.At(0, y));
  return trimmed;
}

}  // namespace

void Capture::Fields(FieldVisitor& f) {
  f("camera", camera);
  f("backgroundColor", backgroundColor);
  f("logo", logo);
  f("logoScale", logoScale);
  f("isThumbnail", isThumbnail);
  f("thumbnailScale", thumbnailScale);
  f("isTrim", isTrim);
  f("trimSize", trimSize);
  f("trimStartPosition", trimStartPosition);
}

Image Capture::GetCapture() const {
  // The background is exchanged while the lambda is being made, thus before the rendering, and put
  // back when the function is left, also by an exception.
  const Finally restore(
      [this, before = std::exchange(camera->background, backgroundColor)] { camera->background = before; });
  camera->Render();
  Image picture = camera->target->ReadPixels();
  if (logo) DrawIntoLowerRight(CreateThumbnailTexture(logo->ReadPixels(), logoScale), picture);
  return isTrim ? Trimmed(picture, trimStartPosition, trimSize) : picture;
}

void Capture::SaveCapture(const std::filesystem::path& parent, std::string_view fileName) const {
  if (!camera || !camera->target) return;
  const Image picture = isThumbnail ? CreateThumbnailTexture(GetCapture(), thumbnailScale) : GetCapture();
  ReplaceFile(parent / (std::string(fileName) + ".png"), picture.EncodePng());
}

}  // namespace Qel
