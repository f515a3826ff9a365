/*
 * Draws the enabled cameras in the frame's Draw stage, or a single one on request. Both ways lead
 * to RenderOne, which lends each CameraFrame the same list and queue and empties the leftovers
 * afterwards, so cameras can't be nested.
 */
#include "engine/render/RenderPipeline.h"

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/CameraFrame.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

void RenderIfReady() {
  if (Gpu::IsReady()) RenderPipeline::I()->RenderAll();
}

const FramePass drawing(FrameStage::Draw, "Cameras", &RenderIfReady, DrawOrder::Cameras);

}  // namespace

void RenderPipeline::RenderAll() {
  if (!Gpu::IsReady()) return;
  ++round;
  cameras.clear();
  // False sorts before true, so cameras with a target come first and their textures are ready for
  // the others. Within each group, the lower order draws first.
  const auto place = [](const Ref<Camera>& camera) { return std::pair(!camera->target, camera->order); };
  ForEachEnabled<Camera>(
      [&](Camera& camera) { cameras.insert(std::ranges::upper_bound(cameras, place(&camera), {}, place), &camera); });
  for (const Ref<Camera>& camera : cameras) {
    // Drawing one camera may run code that destroys another, so each reference is checked just
    // before its turn.
    if (!camera) continue;
    CommandBuffer& commands = Gpu::I()->Commands();
    commands.skipsPixels = !IsPictureNeeded(*camera);
    // Runs even if RenderOne throws, as a listener of cameraBeginning can make it do.
    const Finally reset([&] { commands.skipsPixels = false; });
    RenderOne(*camera);
  }
}

bool RenderPipeline::IsPictureNeeded(const Camera& camera) const {
  constexpr int CoveredFramesPerPicture = 15;
  if (camera.target) return true;
  const bool isCovered = cover && &camera == Camera::Main().Get();
  // A covered main camera draws in frames 0, 15, 30 and so on, if those frames are drawn at all.
  return Gpu::I()->IsFrameDrawn() && (!isCovered || Time::FrameCount() % CoveredFramesPerPicture == 0);
}

void RenderPipeline::Render(Camera& camera) {
  ++round;
  RenderOne(camera);
}

void RenderPipeline::RenderOne(Camera& camera) {
  if (!Gpu::IsReady()) return;
  if (rendering) throw std::logic_error("a camera can't render while another does");
  cameraBeginning(camera);
  CommandBuffer& commands = Gpu::I()->Commands();
  rendering = true;
  try {
    CameraFrame(camera, commands, list, queued).Render();
  } catch (const std::exception&) {
    Log::Failure(camera.Describe());
  }
  // From here on the steps run after a logged failure too, or the next camera would be refused or
  // inherit this one's passes and defines.
  rendering = false;
  queued.clear();
  commands.globalDefines.clear();
  commands.ReleaseTemporaries();
}

Material& RenderPipeline::SharedMaterial(std::string_view shaderName) {
  auto found = sharedMaterials.find(shaderName);
  if (found == sharedMaterials.end()) found = sharedMaterials.emplace(shaderName, Material::OfShader(shaderName)).first;
  return *found->second;
}

}  // namespace Qel
