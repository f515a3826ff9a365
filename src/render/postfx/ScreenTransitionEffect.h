#pragma once

#include "engine/gpu/Material.h"
#include "engine/scene/Component.h"

namespace Qel {

class RawImage;

// Freezes the finished frame in a full-screen image, and fades that image out over `playTime`.
class ScreenTransitionEffect : public Component {
 public:
  enum class TransitionType { FadeOut, Grayscale, Distorting, Dissolve };

  // One kind of transition. The base class draws the frozen frame with the kind's shader.
  class TransitionEffect {
   public:
    virtual void Init(ScreenTransitionEffect& owner);
    virtual void Update(float progressRate);
    void Release();

   protected:
    explicit TransitionEffect(std::string_view shaderName) : shaderName(shaderName) {}
    ~TransitionEffect() = default;
    virtual void SetProperties(Material&) const {}

    ScreenTransitionEffect* controller = nullptr;

   private:
    std::string_view shaderName;
    AssetRef<Material> effectMat;
    AssetRef<RenderTexture> capturedTex;  // what the image shows
  };

  struct FadeOutEffect final : TransitionEffect {
    FadeOutEffect() : TransitionEffect({}) {}
    void Init(ScreenTransitionEffect& owner) override { controller = &owner; }
    void Update(float progressRate) override;
  };

  struct GrayscaleEffect final : TransitionEffect {
    GrayscaleEffect() : TransitionEffect("Hidden/Image/Grayscale") {}
    void SetProperties(Material& material) const override { material.Set("_Blend", blendRate); }

    float blendRate = 0.5f;
  };

  struct DistortingEffect final : TransitionEffect {
    DistortingEffect() : TransitionEffect("Hidden/Image/Distorting") {}
    void SetProperties(Material& material) const override { material.Set("_Intensity", intensity); }

    float intensity = 20;
  };

  struct DissolveEffect final : TransitionEffect {
    DissolveEffect() : TransitionEffect("Hidden/Image/Dissolve") {}
    void SetProperties(Material& material) const override;

    AssetRef<Texture> noiseTex;
    float scrollSpeed = 0;
    float emissionSize = 0.1f;
    Color emissionColor;
  };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Captures the screen at the end of this frame, and starts the transition.
  void Play();
  TransitionEffect& CurEffect();
  float CurTime() const { return curTime; }

  TransitionType transitionType = TransitionType::FadeOut;
  Ref<RawImage> targetImage;
  float playTime = 0;
  bool playOnActivate = false;
  bool isPlaying = false;  // setting it, as a clip may, is the same as calling Play

  FadeOutEffect fadeOut;
  GrayscaleEffect grayscale;
  DistortingEffect distorting;
  DissolveEffect dissolve;

 private:
  enum class Phase { Wait, Record, Process, Release };

  void OnEnable() override;
  void Record();
  void Release();

  Phase curPhase = Phase::Wait;
  int64_t requestedInFrame = 0;
  float curTime = 0;
  AssetRef<RenderTexture> txScreen;
};

}  // namespace Qel
