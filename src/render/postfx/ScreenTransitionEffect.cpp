/*
 * Runs a transition as a small state machine. Play only asks for a capture; FrameStep takes it in
 * a later frame, puts it on `targetImage`, and then passes the progress, up to 1, to the effect
 * that CurEffect picks. Effects with a shader redraw the capture into a texture of their own,
 * while the plain fade only lowers the image's alpha. After the last update, one more step drops
 * the textures and hides the image.
 */
#include "render/postfx/ScreenTransitionEffect.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/gpu/Gpu.h"
#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {

const Registered<ScreenTransitionEffect> registered;

void ScreenTransitionEffect::TransitionEffect::Init(ScreenTransitionEffect& owner) {
  controller = &owner;
  effectMat = Material::OfShader(shaderName);
  capturedTex = MakeAsset<RenderTexture>(TextureDescription{owner.txScreen->Size()});
  // Replaces the raw capture that Record has just set. The second texture is needed because each
  // Blit reads `txScreen` again, which must keep the untouched picture.
  owner.targetImage->SetTexture(capturedTex);
}

void ScreenTransitionEffect::TransitionEffect::Update(float progressRate) {
  if (!effectMat || !Gpu::IsReady()) return;
  effectMat->Set("_ProgressRate", progressRate);
  SetProperties(*effectMat);
  Gpu::I()->Commands().Blit(*controller->txScreen, *capturedTex, *effectMat);
}

void ScreenTransitionEffect::TransitionEffect::Release() {
  effectMat = nullptr;
  capturedTex = nullptr;
}

void ScreenTransitionEffect::FadeOutEffect::Update(float progressRate) {
  if (controller && controller->targetImage) controller->targetImage->SetAlpha(1 - progressRate);
}

void ScreenTransitionEffect::DissolveEffect::SetProperties(Material& material) const {
  if (noiseTex) material.Set("_NoiseTex", noiseTex);
  material.Set("_ScrollSpeed", scrollSpeed);
  material.Set("_EmissionSize", emissionSize);
  material.Set("_EmissionColor", emissionColor);
}

void ScreenTransitionEffect::Fields(FieldVisitor& f) {
  f("transitionType", transitionType);
  f("targetImage", targetImage);
  f("playTime", playTime);
  f("playOnActivate", playOnActivate);
  f("isPlaying", isPlaying);
  f("blendRate", grayscale.blendRate);
  f("intensity", distorting.intensity);
  f("noiseTex", dissolve.noiseTex);
  f("scrollSpeed", dissolve.scrollSpeed);
  f("emissionSize", dissolve.emissionSize);
  f("emissionColor", dissolve.emissionColor);
}

void ScreenTransitionEffect::OnEnable() {
  if (playOnActivate) Play();
}

void ScreenTransitionEffect::Play() {
  curPhase = Phase::Record;
  requestedInFrame = Time::FrameCount();
  if (Gpu::IsReady()) Gpu::I()->RequestFrame();
}

// Evaluated anew at each step, so `transitionType` must stay the same from Record to Release:
// another effect would be updated without its Init.
ScreenTransitionEffect::TransitionEffect& ScreenTransitionEffect::CurEffect() {
  switch (transitionType) {
    case TransitionType::Grayscale: return grayscale;
    case TransitionType::Distorting: return distorting;
    case TransitionType::Dissolve: return dissolve;
    default: return fadeOut;
  }
}

void ScreenTransitionEffect::FrameStep() {
  if (curPhase == Phase::Release) return Release();
  if (curPhase == Phase::Wait && isPlaying) Play();
  // After a Play on the line above, the frame numbers are equal, so the capture waits for a later
  // step.
  if (curPhase == Phase::Record && Time::FrameCount() > requestedInFrame) Record();
  if (curPhase != Phase::Process) return;
  curTime = std::min(curTime + Time::Delta(), playTime);
  // Release comes with the next step, so progress 1 is still applied to the image. A `playTime` of
  // 0 gets here at once, and the choice below then avoids dividing by it.
  if (curTime >= playTime) curPhase = Phase::Release;
  CurEffect().Update(curTime < playTime ? curTime / playTime : 1);
}

void ScreenTransitionEffect::Record() {
  if (!targetImage || !Gpu::IsReady()) return Release();
  txScreen = Gpu::I()->CaptureScreen();
  targetImage->object->SetActive(true);
  targetImage->SetColor({});
  targetImage->SetTexture(txScreen);
  CurEffect().Init(*this);
  curTime = 0;
  curPhase = Phase::Process;
  isPlaying = true;
}

void ScreenTransitionEffect::Release() {
  CurEffect().Release();
  txScreen = nullptr;
  if (targetImage) {
    targetImage->SetTexture(nullptr);
    targetImage->object->SetActive(false);
  }
  curPhase = Phase::Wait;
  curTime = 0;
  isPlaying = false;
}

}  // namespace Qel
