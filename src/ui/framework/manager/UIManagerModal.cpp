/*
 * Orders the open modal screens and ends the blur when none of them wants it. The methods share
 * ModalLayer's openAt: SetExclusiveModal sets it, ResetExclusiveModal clears it, and both then
 * call ArrangeLayers to distribute the layers over the two canvases. Changes that bypass them are
 * mended from FrameStep.
 */
#include "engine/ui/canvas/Canvas.h"
#include "render/cameras/UICameraEffect.h"
#include "ui/framework/manager/BlurHelper.h"
#include "ui/framework/manager/ModalLayer.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

bool WantsBlur(const Ref<ModalLayer>& layer) { return layer->blurEnable; }

}  // namespace

void UIManager::SetExclusiveModal(SceneObject& screen, bool moveToModal) {
  const Ref<ModalLayer> layer = screen.GetOrAdd<ModalLayer>();
  layer->SetEnabled(true);
  // A screen that is already open keeps its number and its original parent, because its present
  // parent may be a canvas by now.
  if (!layer->openAt) {
    // With layers open at 0 and 3, `above` becomes 4; with none open it stays 0.
    int above = 0;
    for (const Ref<ModalLayer>& other : OpenLayers()) above = std::max(above, *other->openAt + 1);
    layer->openAt = layer->layerNo < 0 ? above : layer->layerNo;
    layer->originallyParent = screen.Parent();
  }
  if (moveToModal) MoveLayer(*layer, UI::Canvas::Modal);
  ArrangeLayers();
}

bool UIManager::ResetExclusiveModal(SceneObject& screen) {
  const Ref<ModalLayer> layer = screen.Get<ModalLayer>();
  if (!layer) return false;
  // The number is cleared before the layer is disabled, so ModalLayer::OnDisable takes it as
  // closed and doesn't request another mending.
  const bool wasOpen = std::exchange(layer->openAt, std::nullopt).has_value();
  layer->SetEnabled(false);
  if (wasOpen && layer->originallyParent) screen.SetParent(layer->originallyParent, Keep::LocalPose);
  // This layer may have kept another's blur on without having a blur itself, or have closed together with that other
  // layer.
  if (wasOpen) EndUnwantedBlur();
  // Also true when no layer is left.
  return std::ranges::none_of(ArrangeLayers(), &WantsBlur);
}

bool UIManager::ShouldTurnOffModalBlur(const SceneObject& closing) const {
  const Ref<ModalLayer> own = closing.Get<ModalLayer>();
  // The closing screen may still count as open here, so its own layer is left out.
  return own && std::ranges::none_of(OpenLayers(), [&](const auto& layer) { return layer != own && WantsBlur(layer); });
}

UIManager::Layers UIManager::GetActiveModalLayer(UI::Canvas canvas) const {
  Layers layers = GetCanvas(canvas)->object->GetAllInChildren<ModalLayer>();
  std::erase_if(layers, [](const Ref<ModalLayer>& layer) { return !layer->IsEnabled() || !layer->openAt; });
  return layers;
}

UIManager::Layers UIManager::OpenLayers() const {
  Layers layers = GetActiveModalLayer(UI::Canvas::Common);
  std::ranges::copy(GetActiveModalLayer(UI::Canvas::Modal), std::back_inserter(layers));
  return layers;
}

void UIManager::MoveLayer(const ModalLayer& layer, UI::Canvas canvas) const {
  const Ref<SceneObject> parent = GetCanvas(canvas)->object;
  if (layer.object->Parent() != parent) layer.object->SetParent(parent, Keep::LocalPose);
  layer.object->SetAsLastSibling();
}

// Returns the highest layers.
UIManager::Layers UIManager::ArrangeLayers() const {
  Layers layers = OpenLayers();
  // Moving a layer makes it the last sibling, so the lowest must come first. Pairs (2, 1), (0, 0),
  // (2, 0) become (0, 0), (2, 0), (2, 1), and the last two go to Modal.
  std::ranges::stable_sort(layers, {}, [](const auto& layer) { return std::pair(*layer->openAt, layer->orderNo); });
  Layers highest;
  for (const Ref<ModalLayer>& layer : layers) {
    const bool isHighest = layer->openAt == layers.back()->openAt;
    if (isHighest) highest.push_back(layer);
    // A layer that is already on the lower canvas is not moved, so it stays under what was added there since.
    const bool isBelow = layer->object->IsBelow(*GetCanvas(UI::Canvas::Common)->object);
    if (isHighest || !isBelow) MoveLayer(*layer, isHighest ? UI::Canvas::Modal : UI::Canvas::Common);
  }
  return highest;
}

void UIManager::MendModalLayers() {
  ArrangeLayers();
  EndUnwantedBlur();
}

void UIManager::EndUnwantedBlur() const {
  const Ref<UICameraEffect> effect = BlurHelper::Effect();
  // This bypasses BlurHelper, whose IsBlurOn stays true, so that ModalLayer::OnEnable can bring
  // the blur back.
  if (effect && std::ranges::none_of(OpenLayers(), &WantsBlur)) effect->blurEffect.BlurOff();
}

}  // namespace Qel
