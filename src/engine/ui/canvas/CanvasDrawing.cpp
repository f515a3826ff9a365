// The half of CanvasContent that only runs where there is a picture.

#include <glm/gtc/matrix_transform.hpp>

#include "engine/app/Screen.h"
#include "engine/base/Finally.h"
#include "engine/frame/Frame.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/CameraFrame.h"
#include "engine/ui/canvas/Atlas.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/canvas/Mask.h"

namespace Qel {
namespace {

// Smaller batches mean more draw calls; larger ones, more to copy when one graphic changes.
constexpr size_t VerticesPerBatch = 8192;

// On a software renderer, the texture lookup is half of a pixel's cost. Plain colour that covers this fraction of its
// canvas gets a draw call of its own.
constexpr float PlainShare = 0.1f;

enum class Variant { Textured, Masked, Plain };

// Makes a material the first time its variant and depth setting are asked for and then keeps it,
// so that the batches without a material of their own share a few. The map owns them, which keeps
// the returned references valid.
class UiMaterials : public Service<UiMaterials> {
 public:
  const Material& Get(Variant variant, bool inWorld) {
    AssetRef<Material>& material = materials[{variant, inWorld}];
    if (material) return *material;
    material = Material::OfShader("Interface");
    material->SetKeyword("ALPHA_MASK", variant == Variant::Masked);
    material->SetKeyword("PLAIN", variant == Variant::Plain);
    if (inWorld) material->depthTest = Compare::LessEqual;
    return *material;
  }

 private:
  std::map<std::pair<Variant, bool>, AssetRef<Material>> materials;
};

// The usual shader replaces the original's, which doesn't know the mask. Of the replaced shader's states, only the
// blending is kept.
AssetRef<Material> MaskedCopy(const Material& original) {
  // The copy leaves the original untouched. The blending is read from the original, whose shader
  // stays as it is, while the copy's is replaced.
  const AssetRef<Material> copy = original.Copy();
  copy->blend = original.StateOf(0).blend;
  copy->shader = Shader::Find("Interface");
  copy->SetKeyword("ALPHA_MASK", true);
  return copy;
}

// Refresh all layers before drawing any, because renewing a full atlas invalidates the meshes of all.
std::span<const CanvasLayer> RefreshedLayers() {
  const std::span<const CanvasLayer> layers = CanvasLayer::All();
  // A renewal sends the loop round again, so the layers are handed out only after a pass that left
  // the atlas with room.
  do {
    for (const CanvasLayer& layer : layers) layer.root->Content().Refresh();
  } while (Atlas::IfCreated() && Atlas::I()->RenewIfFull());  // sprites in the world fill it too
  return layers;
}

void DrawForCamera(CameraFrame& frame) {
  // The layers come lowest first, so later ones are drawn over earlier ones. A canvas in the world
  // is chosen by the camera's layers; in another mode, it must name this very camera.
  for (const auto [root, sortOrder] : RefreshedLayers()) {
    const bool isSeen = root->GetMode() == Canvas::Mode::World
                            ? frame.camera.cullingMask.Contains(root->object->Layer())
                            : root->GetCamera() == &frame.camera;
    if (isSeen) root->Content().Draw(sortOrder, frame.commands);
  }
}

void DrawOverlays() {
  if (!Gpu::IsReady()) return;
  const auto isOverlay = [](const CanvasLayer& layer) { return layer.root->GetMode() == Canvas::Mode::Overlay; };
  // The refresh covers canvases of every mode; the filter only picks afterwards which of them are
  // drawn here.
  auto layers = RefreshedLayers() | std::views::filter(isOverlay);
  if (layers.empty()) return;

  const Vec2 size = Screen::I()->Size();
  CommandBuffer& commands = Gpu::I()->Commands();
  // The flag sits on the Gpu's own command buffer, which outlives this call. Finally clears it on
  // every way out, exceptions included, or it would still hold for whatever is recorded next.
  commands.skipsPixels = !Gpu::I()->IsFrameDrawn();
  const Finally reset([&] { commands.skipsPixels = false; });
  commands.SetTarget(&Gpu::I()->ScreenTarget(), nullptr);
  // The origin is the bottom left corner. On a screen of 1920 by 1080, the point (960, 540) is the
  // middle.
  commands.SetViewProjection({}, glm::ortho(0.0f, size.x, 0.0f, size.y));
  for (const CanvasLayer& layer : layers) layer.root->Content().Draw(layer.sortOrder, commands);
}

const CameraPass drawingForCameras(RenderEvent::Interface, "Canvases", &DrawForCamera);
const FramePass drawingOverlays(FrameStage::Draw, "Overlay canvases", &DrawOverlays, DrawOrder::Overlay);

}  // namespace

// A graphic may still hold the index of a batch that Regroup has dropped, or the 0 from before
// there were batches. Such an index marks no batch, but the flag is raised all the same, so that
// the next Refresh doesn't return early.
void CanvasContent::MarkBatchChanged(size_t batch) {
  isAnyBatchStale = true;
  if (batch < batches.size()) batches[batch].isStale = true;
}

// A null texture stands for the atlas, whichever way the graphic named it, so both kinds fit one
// batch. The graphic must have been refreshed before, because that is what sets its texture.
CanvasContent::Look CanvasContent::LookOf(const Entry& entry) {
  const Graphic& graphic = *entry.graphic;
  const bool usesAtlas = !graphic.texture || graphic.texture == &Atlas::I()->GetTexture();
  return {entry.sortOrder, usesAtlas ? nullptr : graphic.texture, graphic.material.Get(),
          entry.inherited.mask ? entry.inherited.mask->AlphaSource() : nullptr};
}

void CanvasContent::Refresh() {
  ReadTree();
  // Graphics don't mark themselves for a new atlas generation or scale, so both are compared here.
  // Either one makes every mesh outdated.
  isGroupingStale |=
      refreshedFor.atlasGeneration != Atlas::I()->Generation() || refreshedFor.pixelsPerUnit != root.ScaleFactor();
  if (!isGroupingStale && !isAnyBatchStale) return;

  refreshedFor = {root.object->WorldToLocal(), root.Rectangle().LocalRect().Min(), root.ScaleFactor(),
                  Atlas::I()->Generation()};
  // With the grouping intact, only the marked graphics are refreshed. If one of them no longer
  // fits, the loop below goes over all entries, where those already done return at once.
  if (isGroupingStale || !RefreshChangedBatches(refreshedFor)) {
    for (const Entry& entry : entries) entry.graphic->Refresh(refreshedFor);
    Regroup();
  }
  for (Batch& batch : batches) {
    if (batch.isStale) Fill(batch);
  }
  // Cleared last, because refreshing a graphic marks its batch and so raises isAnyBatchStale
  // again.
  isGroupingStale = isAnyBatchStale = false;
}

// False if a graphic no longer belongs in its batch.
bool CanvasContent::RefreshChangedBatches(const Graphic::Space& space) {
  for (const Batch& batch : batches) {
    if (!batch.isStale) continue;
    for (const Entry& entry : std::span(entries).subspan(batch.firstEntry, batch.graphics.size())) {
      // The other graphics of a stale batch keep their placed triangles, which Fill merely copies
      // again.
      if (!entry.graphic->isMisplaced) continue;
      entry.graphic->Refresh(space);
      if (!entry.graphic->placed.IsEmpty() && LookOf(entry) != batch.look) return false;
    }
  }
  return true;
}

// An invisible graphic can join any batch. A batch whose graphics are unchanged keeps its mesh.
void CanvasContent::Regroup() {
  // Batches are runs of neighbours, since the drawing order must hold: looks A, A, B, A give three
  // batches, not two. Existing batches are reused by index, along with their memory and, where
  // possible, their mesh.
  size_t count = 0;
  for (size_t next = 0; next < entries.size(); ++count) {
    if (count == batches.size()) batches.emplace_back();
    Batch& batch = batches[count];
    batch.firstEntry = next;
    size_t members = 0;
    // The limit is tested before a graphic is added, so a batch can exceed it by one graphic: 8000
    // vertices take in 500 more, and the batch ends at 8500.
    for (size_t vertices = 0; next < entries.size() && vertices < VerticesPerBatch; ++next) {
      Graphic& graphic = *entries[next].graphic;
      if (!graphic.placed.IsEmpty()) {
        if (vertices > 0 && LookOf(entries[next]) != batch.look) break;
        batch.look = LookOf(entries[next]);
        vertices += graphic.placed.vertices.size();
      }
      graphic.batch = count;
      if (members == batch.graphics.size()) batch.graphics.emplace_back();
      // A different graphic in this place makes the batch stale. If it is the same one with new
      // triangles, its own Refresh has already marked the batch. From {a, b, c} to {a, c}, the
      // second place differs; to {a, b}, only the count does, which is tested after the loop.
      batch.isStale |= std::exchange(batch.graphics[members++], &graphic) != &graphic;
    }
    batch.isStale |= members != batch.graphics.size();
    batch.graphics.resize(members);
  }
  batches.resize(count);
}

void CanvasContent::Fill(Batch& batch) {
  scratch.Clear();
  for (const Graphic* graphic : batch.graphics) scratch.Append(graphic->placed);
  batch.stream.SetVertices(scratch.vertices);
  batch.stream.SetIndices(scratch.indices);
  const Vec2 size = root.Rectangle().Size();
  // True for the atlas texture without own material or alpha mask. Only there can the plain
  // variant stand in for the textured one.
  const bool isUsual = batch.look == Look{batch.look.sortOrder} && root.GetMode() != Canvas::Mode::World;
  // The material of an empty batch may be gone.
  const bool isMasked = !scratch.IsEmpty() && batch.look.material && batch.look.alphaMask;
  batch.masked = isMasked ? MaskedCopy(*batch.look.material) : nullptr;
  batch.plainRuns.clear();
  // On a canvas of 1920 by 1080 units, a run must cover more than 207360 square units.
  if (isUsual) scratch.AppendPlainRuns(size.x * size.y * PlainShare, batch.plainRuns);
  batch.isStale = false;
}

void CanvasContent::Draw(int sortOrder, CommandBuffer& commands) {
  const bool inWorld = root.GetMode() == Canvas::Mode::World;
  for (const Batch& batch : batches) {
    const Look& look = batch.look;
    // An empty batch has to be skipped before its look is used: Regroup sets the look from visible
    // graphics only, so these pointers may be out of date.
    if (look.sortOrder != sortOrder || batch.stream.All().count == 0) continue;
    properties.Set("_MainTex", look.texture ? *look.texture : Atlas::I()->GetTexture());
    if (look.alphaMask) look.alphaMask->SetShaderValues(properties, root.ScaleFactor());
    const Material* own = batch.masked ? batch.masked.Get() : look.material;
    uint32_t drawn = 0;
    // Draws from where the last call ended up to `end`. With 300 indices and a plain run of 120
    // from 60, the calls cover 0 to 60 textured, 60 to 180 plain and 180 to 300 textured. Without
    // runs, the call after the loop draws everything.
    const auto drawUpTo = [&](uint32_t end, Variant variant) {
      commands.Draw({.stream = batch.stream,
                     .range = {drawn, end - drawn},
                     .material = own ? *own : UiMaterials::I()->Get(variant, inWorld),
                     .models = {&root.object->LocalToWorld(), 1},
                     .properties = &properties});
      drawn = end;
    };
    for (const IndexRange& run : batch.plainRuns) {
      drawUpTo(run.start, Variant::Textured);
      drawUpTo(run.start + run.count, Variant::Plain);
    }
    drawUpTo(batch.stream.All().count, look.alphaMask ? Variant::Masked : Variant::Textured);
  }
  properties.Clear();  // it would keep the textures alive
}

}  // namespace Qel
