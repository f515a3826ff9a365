#include "shell/settings/GraphicsSettings.h"

#include "engine/app/Screen.h"
#include "engine/render/Camera.h"
#include "shell/GameManager.h"

namespace Qel::GraphicsSettings {
namespace {

using Level = Config::Resolution::Level;

// One value each for Low, Medium and High.
template <class T>
using ByLevel = std::array<T, 3>;

// The sizes for screens up to this ratio of the long side to the short one.
struct AspectBand {
  float widest;
  ByLevel<Vec2Int> sizes;
};

constexpr int ByAspect = 0;  // a long side that follows from the short one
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
  const Vec2Int size = glm::max(Screen::I()->Size(), 1);
  return {std::max(size.x, size.y), std::min(size.x, size.y)};
}

}  // namespace

Vec2Int GetResolution(Level level) {
  const Vec2 native = NativeResolution();
  if (level < Level::Low || level > Level::High) return native;
  const auto index = static_cast<size_t>(level);
  const float aspect = native.x / native.y;
  for (const AspectBand& band : Bands) {
    if (aspect > band.widest) continue;
    const Vec2Int size = band.sizes[index];
    return size.x == ByAspect ? Vec2Int(aspect * size.y, size.y) : size;
  }
  return native * SharesOfWiderScreens[index];
}

void AdjustResolution(Level level) {
  Camera* camera = Reach(GameManager::I(), &GameManager::mainCamera);
  if (camera) camera->renderScale = std::min(1.0f, static_cast<float>(GetResolution(level).y) / NativeResolution().y);
}

}  // namespace Qel::GraphicsSettings
