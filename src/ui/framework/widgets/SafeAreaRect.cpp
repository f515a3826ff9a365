#include "core/ISafeAreaEventHandler.h"
#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/ui/layout/UiComponent.h"
#include "shell/GameManager.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/InputSettings.h"

namespace Qel {

// Keeps a rectangle that stretches over the whole screen inside the safe area, and inside the margins that the player
// has set at the top and the bottom. It sets the offsets and leaves the anchors, so UIEx::GetTop tells the inset.
class SafeAreaRect final : public UiComponent, public ISafeAreaEventHandler, public IConfigEventHandler {
 public:
  void Fields(FieldVisitor& f) override {
    f("changeWidth", changeWidth);
    f("changeHeight", changeHeight);
  }

  void OnConfigChanged(const Config& config) override {
    const InputSettings::SafeArea largest =
        GameManager::I() ? InputSettings::Current().safeArea : InputSettings::SafeArea();
    marginRateTop = config.ui.safeAreaMarginTopRate * largest.configSafeAreaMarginRateTop;
    marginRateBottom = config.ui.safeAreaMarginBottomRate * largest.configSafeAreaMarginRateBottom;
    OnSafeAreaChanged(Screen::I()->SafeArea());
  }

  void OnSafeAreaChanged(const Rect& safe) override {
    const Vec2 screen = glm::max(Screen::I()->Size(), 1);
    const Vec2 low = Vec2(safe.x, safe.y) / screen + Vec2(0, marginRateBottom);
    const Vec2 high = Vec2(safe.x + safe.width, safe.y + safe.height) / screen - Vec2(0, marginRateTop);
    const Vec2 changed(changeWidth, changeHeight);
    const Vec2 sizeDelta = ParentSize() * (high - low - 1.0f) * changed;
    fittedParentSize = ParentSize();
    Rectangle().SetSizeDelta(sizeDelta);
    Rectangle().SetAnchoredPosition(fittedParentSize * low * changed + sizeDelta * Rectangle().Pivot());
  }

  // The canvas is resized later than the screen.
  void LateStep() override {
    if (ParentSize() != fittedParentSize) OnSafeAreaChanged(Screen::I()->SafeArea());
  }

 private:
  Vec2 ParentSize() const {
    const RectTransform* parent = object->Parent() ? object->Parent()->Get<RectTransform>().Get() : nullptr;
    return parent ? parent->Size() : Vec2();
  }

  void OnEnable() override {
    const Ref<AccountManager> account = AccountManager::I();
    OnConfigChanged(account ? account->config : Config());
    AccountManager::AddConfigEventListener(this);
  }
  void OnDisable() override { AccountManager::RemoveConfigEventListener(this); }

  bool changeWidth = true;
  bool changeHeight = true;
  float marginRateTop = 0;
  float marginRateBottom = 0;
  Vec2 fittedParentSize;
};

const Registered<SafeAreaRect> registered;

}  // namespace Qel
