#include "engine/fields/Fields.h"
#include "engine/render/CameraFrame.h"
#include "engine/render/RenderPipeline.h"

namespace Qel {

// A renderer feature: a line in a team's colour around the renderers of some rendering layers, also through walls,
// where their shape is hatched. It draws the shapes into a mask, and then looks for the mask's edge on the screen.
class TeamOutline : public RendererFeature {
 public:
  void Fields(FieldVisitor& f) override {
    f("renderingLayers", renderingLayers);
    f("color", color);
    f("width", width);
  }

  void AddRenderPasses(CameraFrame& frame) override {
    frame.Enqueue(RenderEvent::BeforePostProcessing, [this](CameraFrame& drawn) { Draw(drawn); });
  }

 private:
  enum Pass : size_t { Mask, Line };

  void Draw(CameraFrame& frame) const {
    const DrawFilter team{.renderingLayers = renderingLayers,
                          .overrideMaterial = &RenderPipeline::I()->SharedMaterial("Gallery/TeamOutline"),
                          .overridePass = Mask};
    const std::optional<Rect> covered = frame.ScreenBounds(team);
    if (!covered) return;
    const float pixels = width * frame.ColorTarget().Size().y;

    frame.DepthTexture();
    RenderTexture& mask =
        frame.commands.Temporary({.size = frame.ColorTarget().Size(), .filter = TextureFilter::Point});
    frame.commands.SetTarget(mask);
    frame.commands.ClearColor({0, 0, 0, 0});
    frame.DrawRenderers(team);

    PropertyBlock line;
    line.Set("_MainTex", mask);
    line.Set("_Color", color);
    line.Set("_Width", pixels);
    frame.RestoreTarget();
    frame.commands.SetScissor(Rect::MinMax(covered->Min() - pixels, covered->Max() + pixels));
    frame.commands.DrawFullscreen(*team.overrideMaterial, Line, &line);
    frame.commands.Release(mask);
  }

  uint32_t renderingLayers = 0;
  Color color;
  float width = 0.004f;  // of the picture's height
};

const Registered<TeamOutline> registered;

}  // namespace Qel
