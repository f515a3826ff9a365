#pragma once

#include <span>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/object/Service.h"
#include "engine/render/Renderer.h"
#include "render/outline/OutlineFxVolume.h"

namespace Qel {

// The outline values of the battle's tuning. The battle hands them over: `OutlineRules::I()->Take(settings.common)`.
struct OutlineRules : Service<OutlineRules> {
  template <class Rule>
  void Take(const Rule& rule) {
    slotColors = {rule.outlineColorGangSkill,
                  rule.outlineColorFriend,
                  rule.outlineColorOtherTeam,
                  rule.outlineColorOtherTeamOutOfRange,
                  rule.outlineHighlightColorOtherTeam,
                  rule.outlineColorTreasureChest,
                  rule.outlineColorItem};
    highlightBlendCurve = rule.outlineHighlightBlendCurve;
    treasureChestColor = rule.outlineColorTreasureChest;
    treasureChestScale = rule.outlineScaleTreasureChest;
  }

  std::vector<Color> slotColors;  // colour i has the rendering layer i + 1
  Curve highlightBlendCurve;
  Color treasureChestColor = Color::Hex(0xffd23f);
  float treasureChestScale = 1;
};

// How one renderer is outlined.
struct OutlineRenderInfo {
  static constexpr size_t NormalRenderPass = 4;
  static constexpr size_t BlendRenderPass = 5;
  static constexpr size_t BlinkRenderPass = 6;

  // How much of the blend colour shows now. A blend ends by itself, with the rules' curve.
  float BlendRate() const;
  size_t RenderPass() const { return isBlink ? BlinkRenderPass : BlendRate() > 0 ? BlendRenderPass : NormalRenderPass; }

  Ref<Renderer> renderer;
  Color color{0, 1, 0, 1};
  float scaleRate = 1;  // multiplies the line's width
  bool useBlend = false;
  Color blendColor{0, 1, 0, 1};
  float blendScale = 1;
  float blendTime = 0;
  bool isBlink = false;
};

// Compares with a tolerance for rounding errors.
bool IsSameOutlineColor(const Color& a, const Color& b);
// Returns -1 if the list has no entry for the renderer.
int IndexOfRenderer(std::span<const OutlineRenderInfo> list, Ref<Renderer> renderer);

// The registry of the renderers that the battle shows with a coloured outline, and of the excluders, whose shape cuts
// the outlines behind them. The battle makes one from "Actors/Common/OutlineController"; OutlineFx draws it.
//
// A call returns true if it has changed something and UpdateRenderers is still needed, so never with
// `isUpdateImmediately`. Disabled renderers are skipped.
class OutlineController : public Component {
 public:
  using Renderers = std::span<const Ref<Renderer>>;

  struct OutlineData {
    OutlineFxVolume::SortingType depthType = OutlineFxVolume::SortingType::Overlay;
    std::vector<OutlineRenderInfo> rendererList;
    std::vector<Ref<Renderer>> objExcluderList;
  };

  void FrameStep() override;

  bool AddRenderer(Ref<Renderer> renderer, const Color& color, float scaleRate, bool isBlink, bool isUpdateImmediately);
  bool AddRenderers(Renderers renderers, const Color& color, float scaleRate, bool isBlink, bool isUpdateImmediately);
  // These two also blend to a second colour and back, once for each registration.
  bool AddRenderer(Ref<Renderer> renderer, const Color& color, float scaleRate, const Color& blendColor,
                   float blendScale, bool isUpdateImmediately);
  bool AddRenderers(Renderers renderers, const Color& color, float scaleRate, const Color& blendColor, float blendScale,
                    bool isUpdateImmediately);
  bool SetRendererBlink(Ref<Renderer> renderer, bool isBlink, bool isUpdateImmediately);
  bool SetRenderersBlink(Renderers renderers, bool isBlink, bool isUpdateImmediately);
  bool SetRenderersBlink(Renderers renderers, bool isBlink, const Color& blinkColor, bool isUpdateImmediately);
  // A removed renderer becomes an excluder. RemoveRenderer and AddExcluder also accept a disabled renderer.
  bool RemoveRenderer(Ref<Renderer> renderer, bool isUpdateImmediately);
  bool RemoveRenderers(Renderers renderers, bool isUpdateImmediately);
  bool AddExcluder(Ref<Renderer> renderer, bool isUpdateImmediately);
  bool AddExcluders(Renderers renderers, bool isUpdateImmediately);

  // Hands the registry to the render feature.
  void UpdateRenderers();
  // Clears the excluders, and detaches the registry from the render feature until the next update.
  void CleanUp();

  bool IsExistRenderer(Ref<Renderer> renderer) { return GetRenderInfo(renderer); }
  OutlineRenderInfo* GetRenderInfo(Ref<Renderer> renderer);
  bool IsExistExcluder(Ref<Renderer> renderer) const;
  const OutlineData& Data() const { return outlineData; }
  void SetDepthType(OutlineFxVolume::SortingType type) { outlineData.depthType = type; }

  Ref<OutlineFxVolume> outlineFxVolume;  // nothing is drawn without one; by default from its object's Volume

 private:
  void OnCreate() override;
  void OnStart() override;
  template <class Change>
  bool ChangeUsable(Renderers renderers, bool isUpdateImmediately, Change change);
  bool Finish(bool hasChanged, bool isUpdateImmediately);
  bool Register(Ref<Renderer> renderer, const Color& color, float scaleRate);
  bool Unregister(Ref<Renderer> renderer);
  bool Exclude(Ref<Renderer> renderer);

  OutlineData outlineData;
};

}  // namespace Qel
