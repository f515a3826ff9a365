/*
 * Keeps the list of outlined renderers and the list of excluders, and tells the render feature
 * when they change. The calls for several renderers go through ChangeUsable, which applies one
 * change to each and passes the result to Finish; some calls for a single renderer go to Finish
 * directly. Finish either updates the feature at once or tells the caller that an update is due.
 * FrameStep drops renderers that no longer exist and advances the blends.
 */
#include "render/outline/OutlineController.h"

#include "core/StaticReferenceUtility.h"
#include "core/helpers/Collections.h"
#include "engine/scene/Search.h"
#include "engine/volume/Volume.h"
#include "render/outline/OutlineFx.h"

namespace Qel {
namespace {

const Registered<OutlineController> registered;
const StaticReferenceUtility::Clearer outlines(StaticReferenceUtility::Place::Outlines,
                                               [] { ForEachEnabled<OutlineController>(&OutlineController::CleanUp); });

// Returns whether the field has changed.
template <class T>
bool Assign(T& field, const T& value) {
  // The exchange stores the new value and yields the old one, so a single expression both writes
  // and compares.
  return std::exchange(field, value) != value;
}

}  // namespace

bool IsSameOutlineColor(const Color& a, const Color& b) {
  constexpr float Tolerance = 1e-10f;
  const Vec4 difference(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a);
  return glm::dot(difference, difference) < Tolerance;
}

int IndexOfRenderer(std::span<const OutlineRenderInfo> list, Ref<Renderer> renderer) {
  const auto found = std::ranges::find(list, renderer, &OutlineRenderInfo::renderer);
  return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

// Returns 0 without a blend, with fewer than two curve keys, and once the time is past the curve's
// end. With a curve that ends at 0.5 s, a blend time of 0.6 gives 0, and RenderPass falls back to
// the normal pass although useBlend stays set.
float OutlineRenderInfo::BlendRate() const {
  if (!useBlend) return 0;
  const Curve& curve = OutlineRules::I()->highlightBlendCurve;
  return curve.keys.size() > 1 && blendTime <= curve.EndTime() ? curve.Evaluate(blendTime) : 0;
}

// Without a Volume on the object, a volume component assigned from outside stays in place.
void OutlineController::OnCreate() {
  if (const Ref<Volume> volume = object->Get<Volume>()) outlineFxVolume = volume->Profile()->Get<OutlineFxVolume>();
}

// Covers renderers that were registered before the start without an immediate update.
void OutlineController::OnStart() {
  if (!outlineData.rendererList.empty()) UpdateRenderers();
}

void OutlineController::FrameStep() {
  std::erase_if(outlineData.rendererList, [](const OutlineRenderInfo& info) { return !info.renderer; });
  std::erase(outlineData.objExcluderList, nullptr);
  for (OutlineRenderInfo& info : outlineData.rendererList) {
    if (info.useBlend) info.blendTime += Time::Delta();
  }
}

// Runs the change on each renderer that is neither null nor disabled. The |= does not
// short-circuit, so an early success does not keep the later renderers from being changed.
template <class Change>
bool OutlineController::ChangeUsable(Renderers renderers, bool isUpdateImmediately, Change change) {
  bool hasChanged = false;
  for (const Ref<Renderer>& renderer : renderers) {
    if (renderer && renderer->IsEnabled()) hasChanged |= change(renderer);
  }
  return Finish(hasChanged, isUpdateImmediately);
}

bool OutlineController::Finish(bool hasChanged, bool isUpdateImmediately) {
  if (hasChanged && isUpdateImmediately) UpdateRenderers();
  return hasChanged && !isUpdateImmediately;
}

// Updates an existing entry in place, which keeps its blend, blend time and blink, or adds a new
// one and takes the renderer off the excluders. Both assignments must run, so the first result is
// stored before the || can skip anything.
bool OutlineController::Register(Ref<Renderer> renderer, const Color& color, float scaleRate) {
  if (OutlineRenderInfo* info = GetRenderInfo(renderer)) {
    const bool hasNewColor = Assign(info->color, color);
    return Assign(info->scaleRate, scaleRate) || hasNewColor;
  }
  outlineData.rendererList.push_back({.renderer = renderer, .color = color, .scaleRate = scaleRate});
  std::erase(outlineData.objExcluderList, renderer);
  return true;
}

// The renderer must not be null. Its mask is reset here because the feature resets the masks of
// listed renderers, and this one leaves the list with its colour slot still set.
bool OutlineController::Unregister(Ref<Renderer> renderer) {
  OutlineFx::ResetRenderingLayerMask(*renderer);
  if (std::erase_if(outlineData.rendererList, [&](const auto& info) { return info.renderer == renderer; }) == 0)
    return false;
  Exclude(renderer);
  return true;
}

// Keeps the excluder list free of duplicates; a repeated call reports no change.
bool OutlineController::Exclude(Ref<Renderer> renderer) {
  if (IsExistExcluder(renderer)) return false;
  outlineData.objExcluderList.push_back(renderer);
  return true;
}

bool OutlineController::AddRenderer(Ref<Renderer> renderer, const Color& color, float scaleRate, bool isBlink,
                                    bool isUpdateImmediately) {
  return AddRenderers({&renderer, 1}, color, scaleRate, isBlink, isUpdateImmediately);
}

bool OutlineController::AddRenderers(Renderers renderers, const Color& color, float scaleRate, bool isBlink,
                                     bool isUpdateImmediately) {
  return ChangeUsable(renderers, isUpdateImmediately, [&](Ref<Renderer> renderer) {
    const bool hasChanged = Register(renderer, color, scaleRate);
    // Register guarantees an entry, so the pointer is not null. The assignment stands left of the
    // || so that it runs even if Register has already changed something.
    return Assign(GetRenderInfo(renderer)->isBlink, isBlink) || hasChanged;
  });
}

bool OutlineController::AddRenderer(Ref<Renderer> renderer, const Color& color, float scaleRate,
                                    const Color& blendColor, float blendScale, bool isUpdateImmediately) {
  return AddRenderers({&renderer, 1}, color, scaleRate, blendColor, blendScale, isUpdateImmediately);
}

bool OutlineController::AddRenderers(Renderers renderers, const Color& color, float scaleRate, const Color& blendColor,
                                     float blendScale, bool isUpdateImmediately) {
  return ChangeUsable(renderers, isUpdateImmediately, [&](Ref<Renderer> renderer) {
    const bool hasChanged = Register(renderer, color, scaleRate);
    OutlineRenderInfo& info = *GetRenderInfo(renderer);
    // An entry that already has a blend keeps its blend colour, scale and elapsed time, so
    // repeated calls do not restart it. Removing and adding the renderer again creates a fresh
    // entry with time 0.
    if (std::exchange(info.useBlend, true)) return hasChanged;
    info.blendColor = blendColor;
    info.blendScale = blendScale;
    return true;
  });
}

bool OutlineController::SetRendererBlink(Ref<Renderer> renderer, bool isBlink, bool isUpdateImmediately) {
  return SetRenderersBlink({&renderer, 1}, isBlink, isUpdateImmediately);
}

bool OutlineController::SetRenderersBlink(Renderers renderers, bool isBlink, bool isUpdateImmediately) {
  return ChangeUsable(renderers, isUpdateImmediately, [&](Ref<Renderer> renderer) {
    OutlineRenderInfo* info = GetRenderInfo(renderer);
    return info && Assign(info->isBlink, isBlink);
  });
}

bool OutlineController::SetRenderersBlink(Renderers renderers, bool isBlink, const Color& blinkColor,
                                          bool isUpdateImmediately) {
  return ChangeUsable(renderers, isUpdateImmediately, [&](Ref<Renderer> renderer) {
    OutlineRenderInfo* info = GetRenderInfo(renderer);
    if (!info) return false;
    // A colour within the tolerance is left alone and does not count as a change. The result is
    // stored first so that the blink flag is assigned in either case.
    const bool hasNewColor = !IsSameOutlineColor(info->color, blinkColor) && Assign(info->color, blinkColor);
    return Assign(info->isBlink, isBlink) || hasNewColor;
  });
}

bool OutlineController::RemoveRenderer(Ref<Renderer> renderer, bool isUpdateImmediately) {
  return Finish(renderer && Unregister(renderer), isUpdateImmediately);
}

bool OutlineController::RemoveRenderers(Renderers renderers, bool isUpdateImmediately) {
  return ChangeUsable(renderers, isUpdateImmediately, [this](Ref<Renderer> renderer) { return Unregister(renderer); });
}

bool OutlineController::AddExcluder(Ref<Renderer> renderer, bool isUpdateImmediately) {
  return Finish(renderer && Exclude(renderer), isUpdateImmediately);
}

bool OutlineController::AddExcluders(Renderers renderers, bool isUpdateImmediately) {
  return ChangeUsable(renderers, isUpdateImmediately, [this](Ref<Renderer> renderer) { return Exclude(renderer); });
}

// The feature holds on to this controller but copies the excluders. Later changes to listed
// renderers therefore show without another call, while changes to the excluders need one.
void OutlineController::UpdateRenderers() {
  const Ref<OutlineFx> feature = FindObjectOfType<OutlineFx>();
  if (feature && outlineFxVolume) feature->AddRenderers(*this);
}

// The renderer list survives, so a later UpdateRenderers brings the outlines back; the excluders
// must be added again.
void OutlineController::CleanUp() {
  outlineData.objExcluderList.clear();
  const Ref<OutlineFx> feature = FindObjectOfType<OutlineFx>();
  if (feature && outlineFxVolume) feature->Clear();
}

// The pointer leads into the vector: do not keep it across a call that adds or removes entries, or
// across FrameStep.
OutlineRenderInfo* OutlineController::GetRenderInfo(Ref<Renderer> renderer) {
  const int index = IndexOfRenderer(outlineData.rendererList, renderer);
  return index < 0 ? nullptr : &outlineData.rendererList[index];
}

bool OutlineController::IsExistExcluder(Ref<Renderer> renderer) const {
  return Contains(outlineData.objExcluderList, renderer);
}

}  // namespace Qel
