/*
 * Draws the outlines of the controller's renderers into the picture before post-processing.
 * Collect works out which renderers are in view, how each looks, and which screen rectangles, the
 * patches, their lines can reach. Excluders and shapes are then drawn into a temporary mask, and
 * the lines are made from that mask, either directly inside the patches or by blurring it.
 * Rendering layer bits on the renderers select what each draw call picks up, so the steps depend
 * on the masks that the previous step left behind.
 */
#include "render/outline/OutlineFx.h"

#include "engine/fields/Fields.h"
#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"
#include "engine/volume/VolumeStack.h"

namespace Qel {
namespace {

// These are pass indices of the highlight shader. The gap from 4 to 6 belongs to the passes named
// in OutlineRenderInfo.
enum HighlightPass : size_t { Composite, CutoutComposite, Occlusion, Excluder, SolidLine = 7 };
// Each blur type takes two consecutive passes, 1 and 2 or 3 and 4, so DrawBlurredLines adds 1 to
// the first.
enum BlurPass : size_t { Shrink, Gauss, CheapGauss = 3 };

constexpr std::string_view HighlightShader = "Hidden/OutlineHighlight_SRP";
constexpr float LineShare = 0.003f;  // a line of width 1, as a share of the picture's long side
constexpr float WidestLine = 16;     // pixels
constexpr float SmallestScale = 0.001f;

const Registered<OutlineFx> registered;
const RegisteredVolumeComponents<OutlineFxVolume> registeredVolume;

// Turns a colour into its layer bit: index 0 gives 2, index 2 gives 8. A colour outside the list
// shares the layer Other.
uint32_t SlotOf(const Color& color) {
  const std::vector<Color>& colors = OutlineRules::I()->slotColors;
  const auto found = std::ranges::find_if(colors, [&](const Color& slot) { return IsSameOutlineColor(slot, color); });
  return found == colors.end() ? OutlineLayers::Other : 2u << (found - colors.begin());
}

// The pixels that a renderer may cover in a picture of this size. Empty if it is not in the picture.
std::optional<Rect> CoveredPixels(const Renderer& renderer, const CameraFrame& frame, const Vec2& size) {
  if (!renderer.IsActiveAndEnabled() || !renderer.IsVisible()) return std::nullopt;
  // Rejects an object only if all three axes are scaled down to almost nothing; a flat one still
  // counts.
  if (!glm::any(glm::greaterThan(glm::abs(renderer.object->WorldScale()), Vec3(SmallestScale)))) return std::nullopt;
  const Mat4 toClip = frame.projection * frame.view;
  const Bounds box = renderer.WorldBounds();
  Vec2 min(1), max(-1);
  for (int corner = 0; corner < 8; ++corner) {
    // The three bits of the number choose the minimum or maximum on x, y and z: corner 5 is
    // maximum x, minimum y, maximum z.
    const Vec4 clip = toClip * Vec4(box.Min() + box.Size() * Vec3(corner & 1, corner >> 1 & 1, corner >> 2), 1);
    if (clip.w <= 0) return Rect::MinMax({}, size);  // what reaches behind the camera may be anywhere
    min = glm::min(min, Vec2(clip) / clip.w);
    max = glm::max(max, Vec2(clip) / clip.w);
  }
  if (min.x >= max.x || min.y >= max.y) return std::nullopt;
  // Maps -1..1 to pixels after clamping to the picture: -0.5..0.5 across a width of 800 becomes
  // 200..600.
  return Rect::MinMax((glm::max(min, -1.0f) + 1.0f) / 2.0f * size, (glm::min(max, 1.0f) + 1.0f) / 2.0f * size);
}

bool Overlap(const Rect& a, const Rect& b) {
  return glm::all(glm::lessThan(a.Min(), b.Max())) && glm::all(glm::lessThan(b.Min(), a.Max()));
}

// Blurs a shrunken copy of the mask, then combines it with the full mask. Execute must have set
// the mask as _SecondaryTex on the material before this runs.
void DrawBlurredLines(CameraFrame& frame, const Material& material, RenderTexture& mask,
                      const OutlineFxVolume& volume) {
  CommandBuffer& commands = frame.commands;
  Material& blur = RenderPipeline::I()->SharedMaterial("Hidden/FastBlur");
  const Vec2Int shrunk(Vec2(mask.Size()) * *volume.outlineResolution);
  // Rounds each side up to an even number of at least 2, so 481 becomes 482.
  const TextureDescription small{glm::max(shrunk + shrunk % 2, 2)};
  RenderTexture& blurred = commands.Temporary(small);
  RenderTexture& halfway = commands.Temporary(small);
  const size_t firstPass = *volume.blurType == OutlineFxVolume::BlurType::StandardGauss ? Gauss : CheapGauss;
  commands.Blit(mask, blurred, blur, Shrink);
  for (int i = 0; i < *volume.blurIterations; ++i) {
    // The spread widens by 1 each round: size 3 at resolution 0.5 gives 1.5, 2.5, 3.5. Two blits a
    // round leave the result in `blurred`, whatever the number of rounds.
    const float spread = *volume.blurSize * *volume.outlineResolution + i;
    blur.Set("_Parameter", Vec2(spread, -spread));
    commands.Blit(blurred, halfway, blur, firstPass);
    commands.Blit(halfway, blurred, blur, firstPass + 1);
  }
  RenderTexture& lines = commands.Temporary({mask.Size()});
  commands.Blit(blurred, lines, material, Occlusion);
  const bool isCutout = *volume.selectionType == OutlineFxVolume::HighlightType::Cutout;
  commands.Blit(lines, frame.ColorTarget(), material, isCutout ? CutoutComposite : Composite);
  for (const RenderTexture* temporary : {&blurred, &halfway, &lines}) commands.Release(*temporary);
}

}  // namespace

void OutlineFx::Fields(FieldVisitor& f) { f("noiseTexture", noiseTexture); }

// Leaves the bits outside the colour slots as they are, apart from setting NotOutlined.
void OutlineFx::ResetRenderingLayerMask(Renderer& renderer) {
  renderer.renderingLayerMask = (renderer.renderingLayerMask & ~OutlineLayers::ColorSlots) | OutlineLayers::NotOutlined;
}

// A second controller replaces the first.
void OutlineFx::AddRenderers(OutlineController& source) {
  controller = &source;
  objectExcluderList = source.Data().objExcluderList;
}

void OutlineFx::Clear() {
  controller = nullptr;
  objectExcluderList.clear();
}

// Also without post-processing: on the lowest quality level, too, a player must tell friend from enemy.
void OutlineFx::AddRenderPasses(CameraFrame& frame) {
  if (!controller || controller->Data().rendererList.empty() || frame.camera.clear == CameraClear::Depth) return;
  // Execute uses the controller without testing it again, so it must still be set when the queued
  // pass runs.
  frame.Enqueue(RenderEvent::BeforePostProcessing, [this](CameraFrame& drawn) { Execute(drawn); });
}

void OutlineFx::Execute(CameraFrame& frame) {
  const OutlineFxVolume* volume = VolumeStack::Of(frame.camera).Find<OutlineFxVolume>();
  if (!volume || !volume->IsActive()) return;
  // The inner maximum prevents a division by 0, the outer one an empty mask. At a resolution value
  // of 2, 1920 x 1080 becomes 960 x 540.
  const Vec2Int size = glm::max(frame.ColorTarget().Size() / std::max(static_cast<int>(*volume->resolution), 1), 1);
  // On a mask 960 wide, a line value of 1 gives 0.003 * 960 = 2.88 pixels, before scaling and
  // rounding.
  Collect(frame, size, *volume->lineWidthValue * LineShare * std::max(size.x, size.y));
  if (shown.empty()) return;

  Material& material = RenderPipeline::I()->SharedMaterial(HighlightShader);
  const bool isDepthFiltered = controller->Data().depthType == OutlineFxVolume::SortingType::DepthFiltered;
  if (isDepthFiltered) frame.LendDepth();
  material.SetKeyword("DEPTH_FILTERED", isDepthFiltered);
  material.Set("_NoiseTex", noiseTexture);
  material.Set("_ControlValue", *volume->controlValue);
  material.Set("_Fill", *volume->fillType == OutlineFxVolume::FillType::Fill ? 1.0f : 0.0f);

  RenderTexture& mask = frame.commands.Temporary({.size = size, .filter = TextureFilter::Point});
  frame.commands.SetTarget(mask);
  frame.commands.ClearColor({0, 0, 0, 0});
  // Excluders go first: this call ends by resetting their masks, which would wipe the slots that
  // DrawShapes leaves on a renderer that is in both lists.
  DrawExcluders(frame, material, size);
  DrawShapes(frame, material);

  material.Set("_SecondaryTex", mask);
  if (*volume->selectionType == OutlineFxVolume::HighlightType::Solid) {
    DrawSolidLines(frame, material, size);
  } else {
    DrawBlurredLines(frame, material, mask, *volume);
  }
  // The material is shared, so it must not keep a reference to a temporary texture that is about
  // to be released.
  material.properties.Remove("_SecondaryTex");
  frame.commands.Release(mask);
}

// Runs passes 3 to 6 for each shape and then the line pass, so that they have been used before a
// real outline needs them. The one-pixel scissor and the empty patch keep the work tiny. The line
// pass takes a copy of the material, which leaves the shared one without the mask.
void OutlineFx::WarmUp(CameraFrame& frame, std::initializer_list<const VertexStream*> shapes) {
  const Material& material = RenderPipeline::I()->SharedMaterial(HighlightShader);
  RenderTexture& mask = frame.commands.Temporary({.size = frame.ColorTarget().Size(), .filter = TextureFilter::Point});
  frame.commands.SetTarget(mask);
  frame.commands.SetScissor(Rect{0, 0, 1, 1});
  for (size_t pass = Excluder; pass <= OutlineRenderInfo::BlinkRenderPass; ++pass) {
    for (const VertexStream* shape : shapes) frame.commands.Draw({*shape, shape->All(), material, pass});
  }
  patches.assign({Patch{Rect(), 1}});
  AssetRef<Material> lines = material.Copy();
  lines->Set("_SecondaryTex", mask);
  DrawSolidLines(frame, *lines, frame.ColorTarget().Size());
  frame.commands.Release(mask);
}

void OutlineFx::Collect(const CameraFrame& frame, const Vec2& maskSize, float lineWidth) {
  shown.clear();
  patches.clear();
  for (const OutlineRenderInfo& info : controller->Data().rendererList) {
    if (!info.renderer) continue;
    // Comes before the visibility test, so that a renderer that has left the picture also loses
    // the slot from the last drawing.
    ResetRenderingLayerMask(*info.renderer);
    const std::optional<Rect> covered = CoveredPixels(*info.renderer, frame, maskSize);
    if (!covered) continue;
    const float rate = info.BlendRate();
    // With a line of 5.76, scales 1 and 2 and a rate of 0.5, 5.76 * 1.5 = 8.64 rounds to 9. Whole
    // widths also let more patches merge and more looks compare as equal.
    const float width =
        std::clamp(std::round(lineWidth * Lerp(info.scaleRate, info.blendScale, rate)), 1.0f, WidestLine);
    // Without a running blend the unused blend colour is replaced, so it can neither choose the
    // slot nor make two equal looks differ.
    const Color& blendColor = rate > 0 ? info.blendColor : info.color;
    shown.push_back(
        {info.renderer.Get(), {info.color, blendColor, rate, width, info.RenderPass(), SlotOf(blendColor)}});
    // Grown by the line's width, because the line lies outside the shape; the patch may therefore
    // reach past the picture's edge.
    AddPatch({Rect::MinMax(covered->Min() - width, covered->Max() + width), width});
  }
}

// Patches of one width never overlap, so a crowd costs no more than the screen once.
void OutlineFx::AddPatch(Patch patch) {
  const auto touches = [&](const Patch& other) {
    return other.width == patch.width && Overlap(other.area, patch.area);
  };
  // A merged patch can touch others that the new one missed, so each search starts again. With 0-4
  // and 6-10 in the list, 3-7 first grows to 0-7 and then to 0-10. Erasing also invalidates the
  // iterator.
  for (auto other = std::ranges::find_if(patches, touches); other != patches.end();
       other = std::ranges::find_if(patches, touches)) {
    patch.area =
        Rect::MinMax(glm::min(patch.area.Min(), other->area.Min()), glm::max(patch.area.Max(), other->area.Max()));
    patches.erase(other);
  }
  patches.push_back(patch);
}

// Draws only the excluders that overlap a patch.
void OutlineFx::DrawExcluders(CameraFrame& frame, const Material& material, const Vec2& maskSize) {
  std::erase(objectExcluderList, nullptr);
  for (const Ref<Renderer>& excluder : objectExcluderList) {
    const std::optional<Rect> covered = CoveredPixels(*excluder, frame, maskSize);
    if (covered && std::ranges::any_of(patches, [&](const Patch& patch) { return Overlap(patch.area, *covered); })) {
      excluder->renderingLayerMask |= OutlineLayers::Other;
    }
  }
  // Collect has already reset the listed renderers, so an outlined one that had the layer Other in
  // the last drawing is not drawn here as an excluder.
  frame.DrawRenderers({.tag = OutlineLayers::Tag,
                       .renderingLayers = OutlineLayers::Other,
                       .overrideMaterial = &material,
                       .overridePass = Excluder});
  for (const Ref<Renderer>& excluder : objectExcluderList) ResetRenderingLayerMask(*excluder);
}

// Two looks may share a slot, so a renderer carries its slot only while its own look is drawn, and at the end.
void OutlineFx::DrawShapes(CameraFrame& frame, Material& material) {
  for (auto first = shown.begin(); first != shown.end(); ++first) {
    const OutlineRenderColorInfo& look = first->look;
    // Skips a look that an earlier entry has already drawn: red, blue, red makes two draws, not
    // three.
    if (std::ranges::find(shown.begin(), first, look, &Shown::look) != first) continue;
    for (const Shown& each : shown) {
      ResetRenderingLayerMask(*each.renderer);
      if (each.look == look) each.renderer->renderingLayerMask |= look.slot;
    }
    material.Set("_OutlineColor", look.color);
    material.Set("_BlendOutlineColor", look.blendColor);
    material.Set("_BlendRate", look.blendRate);
    material.Set("_SilhouettelineWidth", look.width);
    frame.DrawRenderers({.tag = OutlineLayers::Tag,
                         .renderingLayers = look.slot,
                         .overrideMaterial = &material,
                         .overridePass = look.pass});
  }
  // Restores the slots that the loop above cleared for other looks. Removing NotOutlined keeps
  // these renderers out of CharaOutline's silhouette until their masks are reset.
  for (const Shown& each : shown) {
    uint32_t& layers = each.renderer->renderingLayerMask;
    layers = (layers | each.look.slot) & ~OutlineLayers::NotOutlined;
  }
}

void OutlineFx::DrawSolidLines(CameraFrame& frame, const Material& material, const Vec2& maskSize) {
  vertices.clear();
  indices.clear();
  for (const auto& [area, width] : patches) {
    // The indices must be added before the vertices, because the current vertex count is the base
    // of the new quad: the second patch gets 4, 5, 6, 6, 5, 7.
    for (const uint32_t corner : {0, 1, 2, 2, 1, 3}) indices.push_back(static_cast<uint32_t>(vertices.size()) + corner);
    for (int corner = 0; corner < 4; ++corner) {
      const Vec2 uv = (area.Min() + area.Size() * Vec2(corner & 1, corner >> 1)) / maskSize;
      // The width is passed both as a share of the mask and in pixels: 6 on 960 x 540 gives
      // 0.00625, 0.0111 and 6.
      vertices.push_back({.position = Vec3(uv * 2.0f - 1.0f, 0), .uv = uv, .extra = Vec4(width / maskSize, width, 0)});
    }
  }
  stream.SetVertices(vertices);
  stream.SetIndices(indices);
  // The mask is still the target here, and the line pass reads it, so drawing must first go back
  // to the frame's own target.
  frame.RestoreTarget();
  frame.commands.Draw({.stream = stream, .range = stream.All(), .material = material, .pass = SolidLine});
}

}  // namespace Qel
