/*
 * Draws one camera's picture, from culling to the copy into its destination. Cull fills the draw
 * list and finds out whether anything is in view; ChooseTargets relies on that when it decides
 * between the destination itself and a temporary target. From then on `color` points to the
 * present picture, which resolving and filtering replace with another texture. Passes may bind
 * targets of their own, so RestoreTarget follows each of them.
 */
#include "engine/render/CameraFrame.h"

#include "engine/base/Log.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Lighting.h"
#include "engine/render/RenderPipeline.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr int MultisampleCount = 4;
constexpr float MinRenderScale = 0.1f;
constexpr float MaxRenderScale = 2;
// A road or a house fills little of its sphere, so from this radius on its box is tested too.
constexpr float LargeRadius = 4;

// From clip space, -1 to 1, to a texture's 0 to 1.
const Mat4 ClipToTexture = Compose(Vec3(0.5f), {}, Vec3(0.5f));

}  // namespace

CameraFrame::CameraFrame(Camera& camera, CommandBuffer& commands, DrawList& list, std::vector<QueuedPass>& queued)
    : camera(camera),
      commands(commands),
      view(camera.View()),
      projection(camera.Projection()),
      position(camera.object->Position()),
      list(list),
      queued(queued),
      destination(camera.target ? *camera.target : Gpu::I()->ScreenTarget()) {}

// Renders one camera, pass by pass.
void CameraFrame::Render() {
  const Light* light = Light::For(camera);
  const std::optional<ShadowView> shadow = ShadowView::For(camera, light);
  Cull(shadow);
  SetLightingGlobals(commands.globals, light, Environment::Current());
  SetCameraGlobals();
  // If nothing is in view, no visible surface can receive a shadow, so the map is left out.
  if (shadow && seesAnything) DrawShadowMap(*shadow);

  ChooseTargets();
  Clear();
  // Features are asked only now, because ColorTarget and Temporary need the `color` that
  // ChooseTargets has set.
  ForEachEnabled<RendererFeature>([this](RendererFeature& feature) { feature.AddRenderPasses(*this); });

  RunPasses(RenderEvent::BeforeOpaques);
  DrawRenderers({.lastQueue = RenderQueue::LastOpaque});
  DrawSky();
  RunPasses(RenderEvent::AfterOpaques);
  DrawRenderers({.firstQueue = RenderQueue::LastOpaque + 1});
  RunPasses(RenderEvent::AfterTransparents);
  RunPasses(RenderEvent::Interface);

  // The passes from here on sample the picture as an ordinary texture, so its samples are merged
  // first.
  ResolveSamples();
  RunPasses(RenderEvent::BeforePostProcessing);
  if (camera.postProcessing) RunPasses(RenderEvent::PostProcessing);
  RunPasses(RenderEvent::AfterPostProcessing);
  Deliver();
}

void CameraFrame::Cull(const std::optional<ShadowView>& shadow) {
  const Frustum seen = Frustum::Of(projection * view);
  // The empty frustum is never tested, since inShadowMap checks `shadow` first.
  const Frustum lit = shadow ? Frustum::Of(shadow->projection * shadow->view) : Frustum();
  const Vec3 forward = camera.object->Forward();
  list.Clear();
  ForEachEnabled<Renderer>([&](Renderer& renderer) {
    if (!camera.cullingMask.Contains(renderer.object->Layer())) return;
    if (camera.isolated && !renderer.object->IsBelow(*camera.isolated)) return;
    const Sphere sphere = renderer.WorldSphere();
    // The cheap sphere test comes first. A road 100 m long has a sphere of about 50 m radius,
    // which touches the view from far beside the road; its box then decides.
    const bool inView = seen.Touches(sphere) && (sphere.radius < LargeRadius || seen.Touches(renderer.WorldBounds()));
    // A caster outside the view is still submitted, because its shadow may fall into the view.
    const bool inShadowMap = shadow && renderer.castsShadows && lit.Touches(sphere);
    if (!inView && !inShadowMap) return;
    if (inView) renderer.seenInFrame = Time::FrameCount();
    seesAnything = seesAnything || inView;
    // DrawList::Add stamps this on every item, so it must be set before Submit. The distance is
    // measured along the camera's forward axis, not in a straight line.
    list.adding = {&renderer, glm::dot(sphere.center - position, forward), inView, inShadowMap};
    renderer.Submit(*this, list);
  });
  // Only after the last Submit, because sorting takes the addresses of the items.
  list.Sort();
}

void CameraFrame::SetCameraGlobals() {
  commands.globals.Set("_CameraPosition", position);
  // The third number is 1 for an orthographic camera and 0 for a perspective one.
  commands.globals.Set("_CameraClip", Vec3(camera.nearClip, camera.farClip, camera.orthographic));
  // The previous camera's textures have gone back to the pool.
  commands.globals.Remove("_CameraDepthTexture");
  commands.globals.Remove("_CameraColorTexture");
}

void CameraFrame::DrawShadowMap(const ShadowView& shadow) {
  RenderTexture& map = commands.Temporary({Vec2Int(shadow.resolution), TextureFormat::Depth, TextureFilter::Shadow});
  commands.SetTarget(nullptr, &map);
  commands.ClearDepth();
  commands.SetViewProjection(shadow.view, shadow.projection);
  list.Draw(*this, {.tag = PassTag::ShadowCaster}, &DrawList::Origin::inShadowMap);

  commands.globals.Set("_ShadowMap", map);
  // Takes a world position straight to the map's coordinates: the shadow's clip space runs from -1
  // to 1, and ClipToTexture halves that and adds 0.5.
  commands.globals.Set("_WorldToShadow", ClipToTexture * shadow.projection * shadow.view);
  // The second number is the width of one texel in texture coordinates, such as 1/2048 for a map
  // of 2048 pixels.
  commands.globals.Set("_Shadow", Vec3(shadow.strength, 1.0f / shadow.resolution, shadow.texelMetres));
  // Use defines instead of branches: a software renderer executes both sides of a branch.
  commands.globalDefines = shadow.isSoft ? "#define SHADOWS\n#define SOFT_SHADOWS\n" : "#define SHADOWS\n";
}

// Render straight into the destination if possible: every full-screen copy is expensive on a software renderer.
void CameraFrame::ChooseTargets() {
  TextureDescription wanted{destination.Size(), destination.Description().format};
  // A camera that keeps the earlier picture must draw into the destination, where that picture is.
  // One that sees nothing gains nothing from a better target.
  if (camera.clear != CameraClear::Depth && seesAnything) {
    const float scale = std::clamp(camera.renderScale, MinRenderScale, MaxRenderScale);
    // A scale of 0.5 turns 1920 x 1080 into 960 x 540. The clamp keeps at least one pixel each way
    // and stays within the largest image side.
    wanted.size = glm::clamp(Vec2Int(Vec2(wanted.size) * scale), 1, Image::MaxSide);
    if (camera.hdr) wanted.format = TextureFormat::Rgba16F;
    if (Smooths(AntiAliasing::Multisample)) wanted.samples = MultisampleCount;
  }
  const bool isDirect = wanted == TextureDescription{destination.Size(), destination.Description().format} &&
                        !Smooths(AntiAliasing::Fast);
  color = isDirect ? &destination : &commands.Temporary(wanted);
  wanted.format = TextureFormat::Depth;
  // Only the format has changed in `wanted`, so a new depth texture matches the picture in size
  // and samples.
  depth = color->Depth() ? color->Depth() : &commands.Temporary(wanted);
}

void CameraFrame::Clear() {
  // DrawShadowMap may have left its own target and matrices bound.
  RestoreTarget();
  if (camera.clear != CameraClear::Depth) commands.ClearColor(camera.background);
  commands.ClearDepth();
}

// Drawn after the opaque objects, so that only the visible part of the sky is shaded.
void CameraFrame::DrawSky() {
  const Environment* environment = camera.clear == CameraClear::Sky ? Environment::Current() : nullptr;
  if (environment && environment->sky) commands.DrawFullscreen(*environment->sky);
}

void CameraFrame::DrawRenderers(const DrawFilter& filter) { list.Draw(*this, filter, &DrawList::Origin::inView); }

std::optional<Rect> CameraFrame::ScreenBounds(const DrawFilter& filter) const {
  const Mat4 worldToTexture = ClipToTexture * projection * view;
  // Starts inside out, so that without any item the minimum stays above the maximum and nothing is
  // returned.
  Vec2 min(1), max(0);
  for (const DrawList::Item& item : list.items) {
    if (!item.origin.inView || !item.Passes(filter)) continue;
    const Bounds box = item.origin.renderer->WorldBounds();
    for (int corner = 0; corner < 8; ++corner) {
      // The three bits of `corner` choose the sides: 5 is binary 101, so it takes the maximum in x
      // and z and the minimum in y.
      const Vec3 point = box.Min() + box.Size() * Vec3(corner & 1, corner >> 1 & 1, corner >> 2);
      const Vec4 seen = worldToTexture * Vec4(point, 1);
      // Bounds that reach behind the camera may cover any part of the screen.
      min = seen.w > 0 ? glm::min(min, Vec2(seen) / seen.w) : Vec2(0);
      max = seen.w > 0 ? glm::max(max, Vec2(seen) / seen.w) : Vec2(1);
    }
  }
  if (min.x >= max.x || min.y >= max.y) return std::nullopt;
  // Bounds from -0.2 to 0.4 across a picture 1920 pixels wide become the pixels 0 to 768.
  return Rect::MinMax(glm::max(min, 0.0f) * Vec2(color->Size()), glm::min(max, 1.0f) * Vec2(color->Size()));
}

void CameraFrame::Enqueue(RenderEvent event, RenderPass pass) { queued.push_back({event, std::move(pass)}); }

void CameraFrame::RunPasses(RenderEvent event) {
  for (const CameraPass* pass : CameraPass::All()) {
    if (pass->event == event) Run(pass->run, pass->name);
  }
  // By index, and with the pass moved out before it runs, because a pass may enqueue others and
  // make the vector move its memory. One that is added for the event now running still gets its
  // turn.
  for (size_t i = 0; i < queued.size(); ++i) {
    if (queued[i].event == event) Run(RenderPass(std::move(queued[i].run)), "a feature's pass");
  }
}

void CameraFrame::Run(const RenderPass& pass, std::string_view name) {
  try {
    // A pass that throws is logged, and the frame goes on with the target restored.
    pass(*this);
  } catch (const std::exception&) {
    Log::Failure(fmt::format("{}: {}", camera.Describe(), name));
  }
  RestoreTarget();
}

void CameraFrame::ResolveSamples() {
  if (color->Description().samples == 1) return;
  RenderTexture& resolved = Temporary();
  commands.Copy(*color, resolved);
  SetColor(resolved);
}

// Antialiasing is applied during the final copy, which is needed anyway.
void CameraFrame::Deliver() {
  if (color == &destination) return;
  if (Smooths(AntiAliasing::Fast)) {
    const Material& smoothing = RenderPipeline::I()->SharedMaterial("Hidden/SmoothEdges");
    // At equal size, one blit both smooths and delivers. Otherwise the edges are smoothed at the
    // picture's own size, before the copy stretches it.
    if (color->Size() == destination.Size()) return commands.Blit(*color, destination, smoothing);
    Filter(smoothing);
  }
  commands.Copy(*color, destination);
}

bool CameraFrame::Smooths(AntiAliasing way) const {
  // ChooseTargets and Deliver both ask here, so a temporary target made for smoothing is also
  // smoothed.
  return camera.antiAliasing == way && camera.clear != CameraClear::Depth && seesAnything;
}

void CameraFrame::RestoreTarget() {
  // A target's colour and depth must have the same number of samples. After ResolveSamples the
  // picture has one and the depth may still have four, so the depth is left off.
  commands.SetTarget(color, depth->Description().samples == color->Description().samples ? depth : nullptr);
  commands.SetViewProjection(view, projection);
}

RenderTexture& CameraFrame::Temporary(int divisor) {
  // With a divisor of 4, 1920 x 1080 gives 480 x 270. A divisor below 1 counts as 1, and no side
  // falls below one pixel.
  return commands.Temporary({glm::max(color->Size() / std::max(divisor, 1), 1), color->Description().format});
}

void CameraFrame::Filter(const Material& material, size_t pass) {
  if (!material.shader || material.shader->IsPlaceholder()) return;  // a pink placeholder would hide the whole picture
  RenderTexture& filtered = Temporary();
  // Blit returns nothing, so a higher count of draw calls is the sign that the filter was drawn.
  const int drawCallsBefore = commands.FrameStatistics().drawCalls;
  commands.Blit(*color, filtered, material, pass);
  if (commands.FrameStatistics().drawCalls > drawCallsBefore) return SetColor(filtered);
  // The driver has rejected the shader, so the temporary texture was not written.
  commands.Release(filtered);
  RestoreTarget();
}

void CameraFrame::SetColor(RenderTexture& temporary) {
  // The old picture goes back only after `color` points to the new one. Passing the present
  // picture releases nothing and just binds it again.
  if (color != &temporary) commands.Release(*std::exchange(color, &temporary));
  RestoreTarget();
}

RenderTexture& CameraFrame::DepthTexture() {
  if (!depthCopy) {
    // The copy has a single sample even if the depth has four, so shaders can read it as an
    // ordinary texture. Later calls return the same copy.
    depthCopy = &commands.Temporary({depth->Size(), TextureFormat::Depth});
    commands.Copy(*depth, *depthCopy);
    commands.globals.Set("_CameraDepthTexture", *depthCopy);
  }
  return *depthCopy;
}

void CameraFrame::LendDepth() {
  const bool needsCopy = depthCopy || depth->Description().samples > 1;
  commands.globals.Set("_CameraDepthTexture", needsCopy ? DepthTexture() : *depth);
}

RenderTexture& CameraFrame::ColorTexture() {
  if (!colorCopy) {
    // A shader can't read the picture that it is drawing into, hence a copy. It is made once per
    // camera, so transparent things drawn later are missing from it.
    colorCopy = &Temporary();
    commands.Copy(*color, *colorCopy);
    commands.globals.Set("_CameraColorTexture", *colorCopy);
  }
  return *colorCopy;
}

}  // namespace Qel
