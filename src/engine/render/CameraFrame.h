#pragma once

#include <optional>

#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/Frustum.h"
#include "engine/render/RenderPass.h"

namespace Qel {

struct ShadowView;

// The state of one camera while it is being drawn, which renderers, features and passes work with. CameraFrame.cpp
// lists the steps from the camera to its target.
class CameraFrame {
 public:
  // It works in `list` and `queued`, whose memory outlasts it.
  CameraFrame(Camera& camera, CommandBuffer& commands, DrawList& list, std::vector<QueuedPass>& queued);
  void Render();

  // For RendererFeature::AddRenderPasses.
  void Enqueue(RenderEvent event, RenderPass pass);

  // The picture so far. Filter and SetColor put another target in its place.
  RenderTexture& ColorTarget() const { return *color; }
  // Makes the picture the target again, with the camera's depth and matrices.
  void RestoreTarget();
  // A temporary target in the picture's format, without depth; the picture's size divided by `divisor`.
  RenderTexture& Temporary(int divisor = 1);
  // Sends the whole picture, as _MainTex, through a pass of `material`. From BeforePostProcessing on.
  void Filter(const Material& material, size_t pass = 0);
  // A temporary target of the picture's size is the picture from now on.
  void SetColor(RenderTexture& temporary);

  // Copies, made at the first call after the opaques, and the globals _CameraDepthTexture and _CameraColorTexture.
  // A renderer whose shader has such a uniform needn't ask.
  RenderTexture& DepthTexture();
  RenderTexture& ColorTexture();
  // Sets _CameraDepthTexture without a copy where it can, for a pass whose target has no depth.
  void LendDepth();

  // Draws the renderers in view into the present target.
  void DrawRenderers(const DrawFilter& filter);
  // The picture's pixels that they may cover, for a scissor; nothing if there are none to draw.
  std::optional<Rect> ScreenBounds(const DrawFilter& filter) const;

  // What things turn their faces to: its position, or with w = 0 the direction from which an orthographic one looks.
  Vec4 Eye() const { return camera.orthographic ? Vec4(-camera.object->Forward(), 0) : Vec4(position, 1); }

  Camera& camera;
  CommandBuffer& commands;
  const Mat4 view;
  const Mat4 projection;
  const Vec3 position;  // the camera's

 private:
  void Cull(const std::optional<ShadowView>& shadow);
  void DrawShadowMap(const ShadowView& shadow);
  void ChooseTargets();
  void SetCameraGlobals();
  void Clear();
  void DrawSky();
  void RunPasses(RenderEvent event);
  void Run(const RenderPass& pass, std::string_view name);
  void ResolveSamples();
  void Deliver();
  bool Smooths(AntiAliasing way) const;

  DrawList& list;
  std::vector<QueuedPass>& queued;
  RenderTexture& destination;
  RenderTexture* color = nullptr;
  RenderTexture* depth = nullptr;
  RenderTexture* depthCopy = nullptr;
  RenderTexture* colorCopy = nullptr;
  bool seesAnything = false;
};

}  // namespace Qel
