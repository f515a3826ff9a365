#include "engine/volume/Bloom.h"

#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"

namespace Qel {
namespace {

const RegisteredVolumeComponents<Bloom> registered;

enum Pass { KeepBright, Shrink, Grow };

constexpr int FirstDivisor = 4;
constexpr int SmallestSide = 6;  // so the widest glow covers the same fraction of the picture at any size
constexpr size_t MaxLevels = 8;

}  // namespace

// Halves the picture again and again; then each level, from the smallest up, is blended into the one above.
RenderTexture& Bloom::DrawGlow(CameraFrame& frame) const {
  CommandBuffer& commands = frame.commands;
  Material& material = RenderPipeline::I()->SharedMaterial("Hidden/PostProcessing/Bloom");
  material.Set("_Bloom", Vec3(Color{*threshold}.ToLinear().r, *clamp, Lerp(0.05f, 0.95f, *scatter)));

  std::array<RenderTexture*, MaxLevels> levels{};
  size_t count = 0;
  Vec2Int size = glm::max(frame.ColorTarget().Size() / FirstDivisor, 1);
  do {
    levels[count] = &commands.Temporary({size, TextureFormat::Rgba16F});
    commands.Blit(count == 0 ? frame.ColorTarget() : *levels[count - 1], *levels[count], material,
                  count == 0 ? KeepBright : Shrink);
    size /= 2;
  } while (++count < MaxLevels && std::min(size.x, size.y) >= SmallestSide);

  while (--count > 0) {
    commands.Blit(*levels[count], *levels[count - 1], material, Grow);
    commands.Release(*levels[count]);
  }
  return *levels[0];
}

}  // namespace Qel
