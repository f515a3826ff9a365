/*
 * Draws triangles without area, so that the driver builds its shader variants while nothing
 * becomes visible. OnCreate makes a triangle for each vertex layout and two materials of its own.
 * AddRenderPasses queues Execute in the frames of the main camera; Execute compares the global
 * defines and the version of LoadedMaterials with those it saw last and draws what is new.
 * DrawFilters is guarded by areFiltersWarm, which Execute clears when the defines change.
 */
#include "render/scene/ShaderWarmUp.h"

#include "core/helpers/Collections.h"
#include "engine/fields/Fields.h"
#include "engine/gpu/LoadedMaterials.h"
#include "engine/render/CameraFrame.h"
#include "engine/scene/Search.h"
#include "engine/ui/canvas/UiMesh.h"
#include "render/outline/OutlineFx.h"
#include "render/scene/SeeThrough.h"

namespace Qel {
namespace {

const Registered<ShaderWarmUp> registered;

}  // namespace

void ShaderWarmUp::Filter::Fields(FieldVisitor& f) {
  f("shader", shader);
  f("keywords", keywords);
}

void ShaderWarmUp::Fields(FieldVisitor& f) {
  f("filters", filters);
  f("materials", materials);
}

void ShaderWarmUp::OnCreate() {
  constexpr std::array Corners{0u, 1u, 2u};
  // The vertices are all alike, so the three corners coincide and no pixel is covered.
  meshTriangle.SetVertices(std::vector<MeshVertex>(Corners.size()));
  meshTriangle.SetIndices(Corners);
  streamTriangle.SetVertices(std::vector<StreamVertex>(Corners.size()));
  streamTriangle.SetIndices(Corners);
  const auto skinned = MakeAsset<Mesh>(MeshData{.positions = std::vector<Vec3>(Corners.size()),
                                                .skin = std::vector<SkinWeights>(Corners.size()),
                                                .indices = {Corners.begin(), Corners.end()},
                                                .bindPoses = {Mat4(1)}});
  skinnedTriangle.SetPacked(skinned->Packed());

  // As in a card's picture, only the height is a power of two. Drivers compile a separate variant for that.
  spriteMaterial = Material::OfShader("Effect");
  spriteMaterial->Set("_MainTex", MakeAsset<Texture>(Image::Filled({3, 4}, {})));
  // Registered, so that Execute meets it among the loaded materials. The interface material below
  // is not added here; Execute draws it explicitly.
  LoadedMaterials::I()->Add(*spriteMaterial);

  // The map is the first picture of a canvas that is outside the atlas, and neither of its sides is a power of two.
  interfaceTriangle.SetVertices(std::vector<UiVertex>(Corners.size()));
  interfaceTriangle.SetIndices(Corners);
  interfaceMaterial = Material::OfShader("Interface");
  interfaceMaterial->Set("_MainTex", MakeAsset<Texture>(Image::Filled({3, 3}, {})));
}

void ShaderWarmUp::AddRenderPasses(CameraFrame& frame) {
  if (&frame.camera != Camera::Main().Get() || frame.commands.skipsPixels) return;
  frame.Enqueue(RenderEvent::AfterTransparents, [this](CameraFrame& drawn) { Execute(drawn); });
  if (!frame.camera.postProcessing) return;
  frame.Enqueue(RenderEvent::BeforePostProcessing, [this](CameraFrame& drawn) {
    // The exchange sets the flag as it tests it, so the filters are drawn once per set of defines.
    // Without post-processing the flag stays unset until a frame has it.
    if (!std::exchange(areFiltersWarm, true)) DrawFilters(drawn);
  });
}

void ShaderWarmUp::Execute(CameraFrame& frame) {
  const LoadedMaterials& loaded = *LoadedMaterials::I();
  if (warmDefines != frame.commands.globalDefines) {
    warmDefines = frame.commands.globalDefines;
    warmMaterials.clear();
    // Back to the start value, so that the comparison below differs even if no material was loaded
    // meanwhile.
    warmVersion = -1;
    areFiltersWarm = false;
  }
  // With version 4 seen and 5 current, the exchange stores 5 and yields 4, so the block runs. The
  // next frame yields 5 and skips it.
  if (std::exchange(warmVersion, loaded.Version()) != loaded.Version()) {
    for (const Ref<Material>& material : loaded.All()) {
      if (material && !Contains(warmMaterials, material)) Draw(frame, *material);
    }
    // The list is empty on the first run and after a change of defines, so this test must come
    // before the assignment below.
    if (warmMaterials.empty()) {
      frame.commands.Draw({interfaceTriangle, interfaceTriangle.All(), *interfaceMaterial});
      ForEachEnabled<OutlineFx>(
          [&](OutlineFx& outlines) { outlines.WarmUp(frame, {&meshTriangle, &skinnedTriangle}); });
      // Canvases above all cameras have no depth, which is another variant.
      frame.commands.SetTarget(frame.commands.Temporary({frame.ColorTarget().Size()}));
      frame.commands.Draw({interfaceTriangle, interfaceTriangle.All(), *interfaceMaterial});
    }
    warmMaterials = loaded.All();
  }
}

void ShaderWarmUp::Draw(CameraFrame& frame, const Material& material) const {
  const Shader& shader = *material.shader;
  if (shader.HasUniform("_CameraDepthTexture")) frame.DepthTexture();
  for (size_t pass = 0; pass < shader.PassCount(); ++pass) {
    const PropertyId tag = shader.TagOf(pass);
    // The outline pass is left to OutlineFx::WarmUp, which Execute calls.
    if (tag == PassTag::ShadowCaster || tag == OutlineLayers::Tag) continue;
    for (const VertexStream* stream : {&meshTriangle, &skinnedTriangle})
      frame.commands.Draw({*stream, stream->All(), material, pass});
    // Particles and bands are always transparent.
    if (material.Queue() > RenderQueue::LastOpaque)
      frame.commands.Draw({streamTriangle, streamTriangle.All(), material, pass});
  }
  // A material that can fade yields three copies, hence six more draws; others yield none.
  for (const AssetRef<Material>& faded : SeeThrough::TransparentCopies(material)) {
    for (const VertexStream* stream : {&meshTriangle, &skinnedTriangle})
      frame.commands.Draw({*stream, stream->All(), *faded});
  }
}

// The picture goes through each filter into a target that nobody looks at.
void ShaderWarmUp::DrawFilters(CameraFrame& frame) const {
  RenderTexture& unseen = frame.Temporary();
  for (const Filter& filter : filters) {
    // A fresh material for each filter keeps the keywords of one mix out of the next.
    const auto material = MakeAsset<Material>(filter.shader);
    for (const std::string& keyword : filter.keywords) material->SetKeyword(keyword, true);
    frame.commands.Blit(frame.ColorTarget(), unseen, *material);
  }
  frame.commands.Release(unseen);
}

}  // namespace Qel
