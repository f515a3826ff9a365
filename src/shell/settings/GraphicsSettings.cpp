/*
 * Turns the player's resolution step into a pixel size, and that size into a render scale for the
 * main camera. The screen's aspect ratio picks a row of a table and the step picks the column;
 * screens wider than the last row take a share of their own size. Sizes have the long side first
 * however the device is held, so portrait and landscape give the same result. SetResolution stores
 * nothing but the scale, so a changed screen size needs a new call.
 */
#include "shell/settings/GraphicsSettings.h"

#include "engine/app/Screen.h"
#include "engine/render/Camera.h"
#include "shell/GameManager.h"

namespace Qel::GraphicsSettings {
namespace {

// One value each for Low, Medium and High.
template <class T>
using ByLevel = std::array<T, 3>;

// The sizes for screens up to this ratio of the long side to the short one.
struct AspectBand {
  float widest;
  ByLevel<Vec2Int> sizes;
};

constexpr int ByAspect = 0;  // a long side that follows from the short one
// Sorted by rising ratio, because the search takes the first row that is wide enough. A 1920x1080
// screen has about 1.778 and falls in the 1.78 row.
constexpr AspectBand Bands[] = {
    {1.35f, {{{640, 480}, {800, 600}, {1024, 768}}}},
    {1.5f, {{{720, 480}, {900, 600}, {960, 640}}}},
    {1.6f, {{{768, 480}, {1024, 640}, {1280, 800}}}},
    {1.78f, {{{768, 432}, {1024, 576}, {1280, 720}}}},
    {2.06f, {{{ByAspect, 480}, {ByAspect, 640}, {ByAspect, 720}}}},
    {2.17f, {{{812, 375}, {1218, 562}, {1705, 788}}}},
};
constexpr ByLevel<float> SharesOfWiderScreens{0.5f, 0.75f, 0.8f};

Vec2Int NativeResolution() {
  // At least 1 each way, so that the divisions by the short side never divide by zero.
  const Vec2Int size = glm::max(Screen::I()->Size(), 1);
  return {std::max(size.x, size.y), std::min(size.x, size.y)};
}

}  // namespace

ResolutionType CurrentResolutionType(const Config& config) {
  // The two enums number their values differently, with Low being 0 in one and 3 in the other, so
  // a cast can't replace this switch.
  switch (config.resolution.level) {
    case Config::Resolution::Level::Low: return ResolutionType::Low;
    case Config::Resolution::Level::Medium: return ResolutionType::Medium;
    case Config::Resolution::Level::High: return ResolutionType::High;
    default: return ResolutionType::Native;
  }
}

float GetAspect() {
  const Vec2 native = NativeResolution();
  return native.x / native.y;
}

bool IsPortraitMode() { return Screen::I()->Size().x < Screen::I()->Size().y; }

Vec2Int GetResolution(ResolutionType type) {
  const Vec2 native = NativeResolution();
  if (type == ResolutionType::Native) return native;
  const size_t index = type == ResolutionType::Low ? 0 : type == ResolutionType::Medium ? 1 : 2;
  const float aspect = GetAspect();
  for (const AspectBand& band : Bands) {
    if (aspect > band.widest) continue;
    const Vec2Int size = band.sizes[index];
    // On a 2160x1080 screen the ratio is 2, so Low becomes 960x480. A fraction of a pixel is
    // dropped.
    return size.x == ByAspect ? Vec2Int(aspect * size.y, size.y) : size;
  }
  // A 2400x1080 screen has a ratio of about 2.22, beyond every row, so High gives 1920x864.
  return native * SharesOfWiderScreens[index];
}

void SetResolution(Vec2Int size) {
  Camera* camera = Reach(GameManager::I(), &GameManager::mainCamera);
  // Only the height counts. On a 1080 high screen, 432 gives a scale of 0.4, and 1440 is held at
  // 1. The cast keeps the division from being one of integers, which would give 0 for every
  // smaller size.
  if (camera) camera->renderScale = std::min(1.0f, static_cast<float>(size.y) / NativeResolution().y);
}

}  // namespace Qel::GraphicsSettings
