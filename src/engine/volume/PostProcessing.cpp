// The post-processing of a camera, pass by pass. An effect that no volume enables is not drawn.

#include "engine/frame/Time.h"
#include "engine/render/CameraFrame.h"
#include "engine/volume/Bloom.h"
#include "engine/volume/BlurVolume.h"
#include "engine/volume/ColorEffects.h"
#include "engine/volume/DepthOfField.h"
#include "engine/volume/LensEffects.h"
#include "engine/volume/MotionBlur.h"
#include "engine/volume/VolumeStack.h"

namespace Qel {
namespace {

// Keeps what each camera needs from one frame to the next.
class PostProcessing : public Service<PostProcessing> {
 public:
  void Draw(CameraFrame& frame) {
    VolumeStack& stack = VolumeStack::Of(frame.camera);
    CameraState& state = StateOf(frame.camera);

    stack.Get<BlurVolume>().Draw(frame);
    stack.Get<DepthOfField>().Draw(frame);
    if (state.lastFrame == Time::FrameCount() - 1) stack.Get<MotionBlur>().Draw(frame, state.lastViewProjection);
    state.lastFrame = Time::FrameCount();
    state.lastViewProjection = frame.projection * frame.view;

    Material& combined = *state.combined;
    const bool glows = SetUpBloom(stack.Get<Bloom>(), frame, combined);
    const bool recolors = SetUpColorEffects(stack, combined);
    const bool hasLens = SetUpLensEffects(stack, combined, frame.camera.Aspect());
    if (!glows && !recolors && !hasLens) return;

    // No value exceeds white from here on, and an 8-bit target is faster to write and read.
    RenderTexture& result = frame.commands.Temporary({frame.ColorTarget().Size()});
    frame.commands.Blit(frame.ColorTarget(), result, combined);
    frame.SetColor(result);
  }

 private:
  struct CameraState {
    Ref<Camera> camera;
    AssetRef<Material> combined = Material::OfShader("Hidden/PostProcessing/Combined");  // with its own keywords
    std::optional<int64_t> lastFrame;
    Mat4 lastViewProjection;
  };

  static bool SetUpBloom(const Bloom& bloom, CameraFrame& frame, Material& combined) {
    const bool on = *bloom.intensity > 0;
    combined.SetKeyword("BLOOM", on);
    combined.Set("_Glow", AssetRef<Texture>(on ? &bloom.DrawGlow(frame) : nullptr));
    combined.Set("_GlowColor", bloom.tint.Value().ToLinear() * *bloom.intensity);
    return on;
  }

  CameraState& StateOf(Camera& camera) {
    std::erase_if(states, [](const CameraState& state) { return !state.camera; });
    const auto found = std::ranges::find(states, Ref(&camera), &CameraState::camera);
    return found != states.end() ? *found : states.emplace_back(CameraState{&camera});
  }

  std::vector<CameraState> states;
};

const CameraPass postProcessing(RenderEvent::PostProcessing, "PostProcessing",
                                [](CameraFrame& frame) { PostProcessing::I()->Draw(frame); });

}  // namespace
}  // namespace Qel
