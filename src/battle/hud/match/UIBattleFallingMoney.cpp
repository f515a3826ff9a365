/*
 * Turns an amount of money into a number of physical coins. When the amount changes, FrameStep
 * compares the coins in the heap with those wanted, and emits or releases the difference. A
 * released coin changes its layer, falls below a set height and is then closed, which makes it
 * free for Emit to use again.
 */
#include "battle/hud/match/UIBattleFallingMoney.h"

#include "core/game/Layers.h"
#include "engine/fields/Fields.h"
#include "engine/physics2d/Rigidbody2D.h"
#include "engine/scene/Template.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/layout/RectTransform.h"

namespace Qel {
namespace {

const Registered<UIBattleFallingMoney, UIBattleFallingMoneyItem> registered;

using Coin = UIBattleFallingMoneyItem;

}  // namespace

void UIBattleFallingMoneyItem::Fields(FieldVisitor& f) { f("disablePositionY", disablePositionY); }

void UIBattleFallingMoneyItem::Open(Vec2 position, float angle, Vec2 velocity) {
  state = State::Open;
  object->SetActive(true);
  // A reused coin still has the layer that CloseRequest gave it, so it must be set back.
  object->SetLayer(Game::Layer2DPhysics_00);
  object->SetLocalPose({position, 0}, AngleAxis(angle, Axis::Forward));
  // The body moves in world units: 300 canvas units a second at a world scale of 0.01 become 3.
  object->Get<Rigidbody2D>()->velocity = velocity * Vec2(object->WorldScale());
}

void UIBattleFallingMoneyItem::CloseRequest() {
  state = State::Close;
  object->SetLayer(Game::Layer2DPhysics_02);
}

void UIBattleFallingMoneyItem::FrameStep() {
  // An open coin that gets below this height is closed as well, and no longer counts as part of
  // the heap.
  if (RectTransform::Of(*object).AnchoredPosition().y >= disablePositionY) return;
  state = State::Closed;
  object->SetActive(false);
}

void UIBattleFallingMoney::Fields(FieldVisitor& f) {
  f("canvasGroupContents", canvasGroupContents);
  f("itemTemplates", itemTemplates);
  f("emitRoot", emitRoot);
  f("emitPoints", emitPoints);
  f("emitPositionRandomRange", emitPositionRandomRange);
  f("initialVelocity", initialVelocity);
  f("initialVelocityRandomRange", initialVelocityRandomRange);
  f("emitThresholdValue", emitThresholdValue);
  f("unitObjectNum", unitObjectNum);
  f("unitNumMax", unitNumMax);
}

void UIBattleFallingMoney::SetEnable(bool enable, UI::DisableFlag reason) {
  canvasGroupContents->SetAlpha(Allow(disableFlag, enable, reason) ? 1 : 0);
}

void UIBattleFallingMoney::FrameStep() {
  if (std::exchange(prevValue, currentValue) == currentValue) return;
  const auto openCount = int32_t(std::ranges::count(items, Coin::State::Open, &Coin::GetState));
  // Rounded up to whole units, so a few stray coins are not made up for: with 3 coins a unit, 4
  // open ones count as 6.
  const int32_t present = (openCount + unitObjectNum - 1) / unitObjectNum * unitObjectNum;
  const int32_t wanted = std::clamp(currentValue / emitThresholdValue, 0, unitNumMax) * unitObjectNum;
  for (int32_t i = present; i < wanted; ++i) Emit();
  for (int32_t i = wanted; i < present; ++i) {
    const auto item = std::ranges::find(items, Coin::State::Open, &Coin::GetState);
    // Because of the rounding there may be more rounds than open coins; the surplus rounds find
    // none.
    if (item != items.end()) (*item)->CloseRequest();
  }
}

void UIBattleFallingMoney::Emit() {
  auto item = std::ranges::find(items, Coin::State::Closed, &Coin::GetState);
  if (item == items.end()) {
    // The template is drawn only for a new coin; a reused one keeps its look.
    const AssetRef<Template>& coin = itemTemplates.at(size_t(random.Range(0, int(itemTemplates.size()))));
    item = items.insert(item, Instantiate(coin, emitRoot)->Get<UIBattleFallingMoneyItem>());
  }
  // The range is the full width: 40 spreads from -20 to 20 about the centre.
  const auto spread = [this](Vec2 range) { return range * Vec2(random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f)); };
  const Vec2 point(emitPoints.at(size_t(random.Range(0, int(emitPoints.size()))))->LocalPosition());
  (*item)->Open(point + spread(emitPositionRandomRange), random.Range(0.0f, 360.0f),
                initialVelocity + spread(initialVelocityRandomRange));
}

}  // namespace Qel
