// What the lessons wait for in the lobby's screens.

#include "battle/hud/deck/BulletIcon.h"
#include "engine/base/Finally.h"
#include "engine/frame/Time.h"
#include "engine/scene/NameSearch.h"
#include "engine/scene/Search.h"
#include "engine/task/Awaiters.h"
#include "home/collection/BulletBoostWindow.h"
#include "home/collection/BulletIconList.h"
#include "home/gacha/GachaMenu.h"
#include "home/vault/VaultIcon.h"
#include "online/net/ServerDateTime.h"
#include "tutorial/StepConditions.h"
#include "tutorial/TutorialSaveData.h"
#include "tutorial/ui/UITutorial.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

template <class T>
Ref<T> TargetOf(const UITutorial& overlay) {
  return overlay.TargetRect() ? overlay.TargetRect()->object->Get<T>() : nullptr;
}

template <class T>
Ref<T> Named(const std::string& name) {
  const Ref<SceneObject> found = FindObjectNamed(name);
  return found ? found->Get<T>() : nullptr;
}

// Only the shown time changes.
Task<> CheckTargetVaultTime0(TutorialStep, Ref<UITutorial> overlay) {
  constexpr float ShownSecondsPerSecond = 200'000;
  const Ref<VaultIcon> icon = TargetOf<VaultIcon>(*overlay);
  while (icon && icon->timeOpen > ServerDateTime::I()->NowUnixTime()) {
    icon->timeOpen -= int64_t(Time::Delta() * ShownSecondsPerSecond);
    co_await NextFrame();
  }
}

// The card's row gets to the middle, so that all of it shows sideways too.
Task<> CheckScrollToBullet(TutorialStep step, Ref<UITutorial>) {
  constexpr float Seconds = 1;
  const Ref<BulletIconList> list = Named<BulletIconList>(step.objectName);
  if (!list) co_return;
  const auto& rows = list->Data().Items();
  const int32_t drawnId = TutorialBulletGachaSaveData::Load().gachaResult;
  const auto row = std::ranges::find_if(rows, [&](const auto& each) {
    return std::ranges::count(each.value.bulletList, drawnId, &BulletParams::id) > 0;
  });
  if (row != rows.end()) {
    constexpr float Middle = 0.5f;
    list->SmoothScrollTo(int(row - rows.begin()), Seconds, Middle, Middle).EndWith(list.Get()).Ignore();
  }
  co_await Delay(Seconds);
}

// Meanwhile no tap opens the card, and no other slot takes it.
Task<> CheckDragIntoBulletIcon(TutorialStep step, Ref<UITutorial> overlay) {
  const Ref<BulletIcon> icon = TargetOf<BulletIcon>(*overlay);
  const Ref<BulletIconSlot> goal = Named<BulletIconSlot>(step.objectName);
  if (!icon || !goal) throw Cancelled();
  const Ref<RectTransform> from = overlay->TargetRect(), to = goal->object->Get<RectTransform>();
  const Ref<BulletIconList> list = icon->object->GetInParents<BulletIconList>();
  const auto slots = goal->object->Parent()->GetAllInChildren<BulletIconSlot>();

  bool isDone = false;
  const auto open = std::exchange(icon->OnClickIcon, nullptr);
  std::vector<std::function<void(const BulletIcon&, const BulletIcon&)>> replacing;
  for (const Ref<BulletIconSlot>& slot : slots) replacing.push_back(std::exchange(slot->OnReplaceBullet, nullptr));
  const auto replace = replacing.at(std::ranges::find(slots, goal) - slots.begin());
  goal->OnReplaceBullet = [&isDone, replace](const BulletIcon& dropped, const BulletIcon& own) {
    isDone = true;
    replace(dropped, own);
  };
  if (list) list->Pause(true);
  const Finally restore([&] {
    if (icon) icon->OnClickIcon = open;
    for (size_t i = 0; i < slots.size(); ++i) {
      if (slots[i]) slots[i]->OnReplaceBullet = replacing[i];
    }
    if (list) list->Pause(false);
    if (overlay) overlay->SetTargetDragging(false, from, nullptr);
  });
  while (icon && goal && !isDone) {
    overlay->SetTargetDragging(icon->IsDragging(), from, to);
    co_await NextFrame();
  }
  if (!isDone) throw Cancelled();
}

// The button is let go after one level.
Task<> CheckBulletLevelUp(TutorialStep step, Ref<UITutorial> overlay) {
  const Ref<BulletBoostButton> button = TargetOf<BulletBoostButton>(*overlay);
  const Ref<BulletBoostWindow> window = Named<BulletBoostWindow>(step.objectName);
  if (!button || !window) throw Cancelled();
  if (!window->CanBoost()) co_return;
  const int level = window->nowLevel;
  while (button && window && window->nowLevel <= level) {
    overlay->SetTargetLongPress(button->longPressButton->IsLongPress());
    co_await NextFrame();
  }
  overlay->SetTargetLongPress(false);
  if (button) button->CancelBoostHalfway();
}

// A draw that was refused ends the lesson. One that wasn't may have hidden the menu already.
Task<> CheckDrawEnd(TutorialStep, Ref<UITutorial>) {
  const Ref<GachaMenuView> menu = FindObjectOfType<GachaMenuView>();
  while (menu && !menu->Interactable()) co_await NextFrame();
  if (StateHomeOnline::Running()) throw Cancelled();
  while (!StateHomeOnline::Running() || UIManager::I()->uiTransitionFade->IsOpen()) co_await NextFrame();
}

const bool areAdded = [] {
  using enum StepCondition;
  const std::vector<CheckMethodInfo> rows = {{TargetVaultTime0, "Target Vault Time0", &CheckTargetVaultTime0},
                                             {ScrollToBullet, "Scroll To Bullet", &CheckScrollToBullet},
                                             {DragIntoBulletIcon, "Drag into BulletIcon", &CheckDragIntoBulletIcon},
                                             {BulletLevelUp, "Wait Bullet LevelUp", &CheckBulletLevelUp},
                                             {DrawEnd, "Draw End", &CheckDrawEnd}};
  CheckMethodList().insert(CheckMethodList().end(), rows.begin(), rows.end());
  return true;
}();

}  // namespace
}  // namespace Qel
