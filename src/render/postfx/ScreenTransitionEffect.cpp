#include "render/postfx/ScreenTransitionEffect.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/gpu/Gpu.h"
#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {
namespace {

// By TransitionType.
constexpr std::string_view ShaderNames[] = {"", "Hidden/Image/Grayscale", "Hidden/Image/Distorting",
                                            "Hidden/Image/Dissolve"};

const Registered<ScreenTransitionEffect> registered;

}  // namespace

void ScreenTransitionEffect::Fields(FieldVisitor& f) {
  f("transitionType", transitionType);
  f("targetImage", targetImage);
  f("playTime", playTime);
  f("playOnActivate", playOnActivate);
  f("blendRate", blendRate);
  f("intensity", intensity);
  f("noiseTex", noiseTex);
  f("scrollSpeed", scrollSpeed);
  f("emissionSize", emissionSize);
  f("emissionColor", emissionColor);
}

void ScreenTransitionEffect::OnEnable() {
  if (playOnActivate) Play();
}

void ScreenTransitionEffect::Play() {
  phase = Phase::Record;
  requestedInFrame = Time::FrameCount();
}

void ScreenTransitionEffect::FrameStep() {
  if (phase == Phase::Release) return Release();
  if (phase == Phase::Record && Time::FrameCount() > requestedInFrame) Record();
  if (phase != Phase::Process) return;
  curTime += Time::Delta();
  if (curTime >= playTime) phase = Phase::Release;
  Show(curTime < playTime ? curTime / playTime : 1);
}

void ScreenTransitionEffect::Record() {
  if (!targetImage || !Gpu::IsReady()) return Release();
  screen = Gpu::I()->CaptureScreen();
  const auto kind = static_cast<size_t>(transitionType);
  effectMaterial = kind > 0 && kind < std::size(ShaderNames) ? Material::OfShader(ShaderNames[kind]) : nullptr;
  processed = effectMaterial ? MakeAsset<RenderTexture>(TextureDescription{screen->Size()}) : screen;
  targetImage->object->SetActive(true);
  targetImage->SetColor({});
  targetImage->SetTexture(processed);
  curTime = 0;
  phase = Phase::Process;
}

void ScreenTransitionEffect::Show(float progress) {
  if (!effectMaterial) return targetImage->SetAlpha(1 - progress);
  effectMaterial->Set("_ProgressRate", progress);
  effectMaterial->Set("_Blend", blendRate);
  effectMaterial->Set("_Intensity", intensity);
  effectMaterial->Set("_NoiseTex", noiseTex);
  effectMaterial->Set("_ScrollSpeed", scrollSpeed);
  effectMaterial->Set("_EmissionSize", emissionSize);
  effectMaterial->Set("_EmissionColor", emissionColor);
  if (Gpu::IsReady()) Gpu::I()->Commands().Blit(*screen, *processed, *effectMaterial);
}

void ScreenTransitionEffect::Release() {
  if (targetImage) {
    targetImage->SetTexture(nullptr);
    targetImage->object->SetActive(false);
  }
  screen = processed = nullptr;
  effectMaterial = nullptr;
  phase = Phase::Wait;
}

}  // namespace Qel
