#pragma once

#include "engine/gpu/Material.h"
#include "engine/scene/Component.h"

namespace Qel {

class RawImage;

// Freezes the finished frame in a full-screen image, and makes that go away over `playTime`.
class ScreenTransitionEffect : public Component {
 public:
  enum class TransitionType { FadeOut, Grayscale, Distorting, Dissolve };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Takes the picture that this frame ends with.
  void Play();
  bool IsPlaying() const { return phase != Phase::Wait; }

  TransitionType transitionType = TransitionType::FadeOut;
  Ref<RawImage> targetImage;
  float playTime = 0;
  bool playOnActivate = false;

  float blendRate = 0.5f;      // of Grayscale
  float intensity = 20;        // of Distorting
  AssetRef<Texture> noiseTex;  // these four are of Dissolve
  float scrollSpeed = 0;
  float emissionSize = 0.1f;
  Color emissionColor;

 private:
  enum class Phase { Wait, Record, Process, Release };

  void OnEnable() override;
  void Record();
  void Show(float progress);
  void Release();

  Phase phase = Phase::Wait;
  int64_t requestedInFrame = 0;
  float curTime = 0;
  AssetRef<RenderTexture> screen;
  AssetRef<RenderTexture> processed;
  AssetRef<Material> effectMaterial;  // none for FadeOut
};

}  // namespace Qel
