#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Qel {

class CameraFrame;

// The moments of a camera's frame at which others may draw, from first to last.
enum class RenderEvent {
  BeforeOpaques,
  AfterOpaques,  // and after the sky
  AfterTransparents,
  Interface,             // the camera's canvases
  BeforePostProcessing,  // from here on, the camera's depth is only to be had as DepthTexture()
  PostProcessing,        // only for a camera that has it switched on
  AfterPostProcessing,
};

// Begins with the camera's target and matrices set, and may leave them as it likes. What it throws is logged.
using RenderPass = std::function<void(CameraFrame&)>;

// A feature's pass, waiting for its moment.
struct QueuedPass {
  RenderEvent event;
  RenderPass run;
};

// A pass of every camera. A module adds one with one line in its own file:
//   const CameraPass canvases(RenderEvent::Interface, "Canvases", &DrawCanvasesOf);
// Those of one event run by name, before those of features.
class CameraPass {
 public:
  CameraPass(RenderEvent event, std::string_view name, RenderPass run);
  ~CameraPass();
  CameraPass(const CameraPass&) = delete;
  CameraPass& operator=(const CameraPass&) = delete;

  static const std::vector<const CameraPass*>& All();

  const RenderEvent event;
  const std::string name;
  const RenderPass run;
};

// An addition to the picture that has settings or state: a component, anywhere in a scene. While it is enabled, every
// camera asks it for passes every frame; features are asked in the order in which they became active.
class RendererFeature : public Component {
 public:
  // Calls CameraFrame::Enqueue, or doesn't.
  virtual void AddRenderPasses(CameraFrame& frame) = 0;
};

}  // namespace Qel
