#pragma once

#include <span>
#include <vector>

#include "engine/gpu/VertexStream.h"
#include "engine/render/RenderPass.h"
#include "render/outline/OutlineController.h"

namespace Qel {

// What the outline passes draw: renderers whose shader has this pass, chosen by these rendering layers.
namespace OutlineLayers {
inline constexpr PropertyId Tag = "Chara_Dummy";
inline constexpr uint32_t ColorSlots = 0x1fe;
inline constexpr uint32_t Other = 0x100;  // a colour that no rule names, and excluders while they are drawn
inline constexpr uint32_t CharacterOutline = 0x200;
inline constexpr uint32_t NotOutlined = 0x400;
}  // namespace OutlineLayers

// Draws the outlines of an OutlineController. The renderers' shapes go into a mask, each in its line's colour; the
// line is then found at the mask's edge, only within the patches of the screen that the renderers cover.
class OutlineFx : public RendererFeature {
 public:
  static void ResetRenderingLayerMask(Renderer& renderer);

  void Fields(FieldVisitor& f) override;
  void AddRenderPasses(CameraFrame& frame) override;

  // Keeps a reference to the controller, so renderers that are added later show at once. The excluders are copied.
  void AddRenderers(OutlineController& source);
  void Clear();
  // Makes the driver compile every pass, by drawing these shapes without changing the picture.
  void WarmUp(CameraFrame& frame, std::initializer_list<const VertexStream*> shapes);

  AssetRef<Texture> noiseTexture;  // roughens the edge of the cut-out look

 private:
  // What renderers must share to be drawn together.
  struct OutlineRenderColorInfo {
    bool operator==(const OutlineRenderColorInfo&) const = default;

    Color color;
    Color blendColor;
    float blendRate = 0;
    float width = 0;  // in whole pixels of the mask
    size_t pass = 0;
    uint32_t slot = 0;
  };
  struct Shown {
    Renderer* renderer;
    OutlineRenderColorInfo look;
  };
  // Pixels of the mask that may hold a line of one width.
  struct Patch {
    Rect area;
    float width;
  };

  void Execute(CameraFrame& frame);
  void Collect(const CameraFrame& frame, const Vec2& maskSize, float lineWidth);
  void AddPatch(Patch patch);
  void DrawExcluders(CameraFrame& frame, const Material& material, const Vec2& maskSize);
  void DrawShapes(CameraFrame& frame, Material& material);
  void DrawSolidLines(CameraFrame& frame, const Material& material, const Vec2& maskSize);

  Ref<OutlineController> controller;
  std::vector<Ref<Renderer>> objectExcluderList;

  // These are filled for each camera, and keep their memory.
  std::vector<Shown> shown;
  std::vector<Patch> patches;
  std::vector<StreamVertex> vertices;
  std::vector<uint32_t> indices;
  VertexStream stream;
};

}  // namespace Qel
