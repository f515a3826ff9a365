// Finds the buttons of the lobby's screens that the lessons point at.

#include "battle/hud/deck/BulletIcon.h"
#include "engine/ui/controls/Button.h"
#include "home/collection/GangSelectItem.h"
#include "home/gacha/GachaItem.h"
#include "home/vault/VaultIcon.h"
#include "tutorial/StepConditions.h"

namespace Qel {
namespace {

// Finds the first `Part` that `isWanted` accepts, and returns the first button on or below its object.
template <class Part, class IsWanted>
Ref<SceneObject> FindButton(const SceneObject& root, IsWanted isWanted) {
  for (const Ref<Part>& part : root.GetAllInChildren<Part>()) {
    if (!isWanted(*part)) continue;
    const Ref<Button> button = part->object->template GetInChildren<Button>();
    return button ? button->object : nullptr;
  }
  return nullptr;
}

Ref<SceneObject> FindVaultButtonObject(const SceneObject& root, int32_t vaultId) {
  return FindButton<VaultIcon>(root, [=](const VaultIcon& icon) { return icon.VaultId() == vaultId; });
}

Ref<SceneObject> FindBulletGachaButtonObject(const SceneObject& root, int32_t gachaId) {
  return FindButton<GachaPlayButton>(
      root, [=](const GachaPlayButton& play) { return play.BulletParam() && play.BulletParam()->gachaId == gachaId; });
}

Ref<SceneObject> FindGangGachaButtonObject(const SceneObject& root, int32_t gachaId) {
  return FindButton<GachaPlayButton>(
      root, [=](const GachaPlayButton& play) { return play.GangParam() && play.GangParam()->gachaId == gachaId; });
}

Ref<SceneObject> FindGachaResultBulletButtonObject(const SceneObject& root, int32_t bulletId) {
  return FindButton<BulletIcon>(root, [=](const BulletIcon& icon) { return icon.BulletId() == bulletId; });
}

Ref<SceneObject> FindGachaResultGangButtonObject(const SceneObject& root, int32_t gangId) {
  return FindButton<GangSelectItem>(
      root, [=](const GangSelectItem& item) { return item.gangParam && item.gangParam->user.gangid() == gangId; });
}

const bool areAdded = [] {
  using enum TargetSearch;
  TargetMethodList() = {{TutorialVault, &FindVaultButtonObject},
                        {TutorialBulletGacha, &FindBulletGachaButtonObject},
                        {TutorialBullet, &FindGachaResultBulletButtonObject},
                        {TutorialGangGacha, &FindGangGachaButtonObject},
                        {TutorialGang, &FindGachaResultGangButtonObject}};
  return true;
}();

}  // namespace
}  // namespace Qel
