#pragma once

#include <optional>
#include <vector>

#include "engine/task/Source.h"
#include "proto/Forward.h"
#include "ui/framework/manager/BackKeyHandler.h"

namespace Qel {

class Button;
class ButtonToggle;
class RewardIcon;
class Text;

// One of the rewards between which the player may choose.
class DailyLoginBonusItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const ::common::Reward& reward, bool isSelected, bool isLocked) const;

  Ref<ButtonToggle> toggle;

 private:
  Ref<RewardIcon> rewardIconImage;
  Ref<Text> rewardCountText;
  Ref<SceneObject> vipLockRoot;
};

// The panel of the present box in which the player changes the next day's login bonus.
class DailyLoginBonusChooseDialog final : public Component, public IBackKeyHandler {
 public:
  void Fields(FieldVisitor& f) override;
  // Shows the panel until the player has decided. Returns the new choice, or nothing if there is none.
  Task<std::optional<int>> Choose(::common::DailyLoginBonus bonus);
  void OnPressBackKey() override { Close(false); }

 private:
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void Close(bool hasDecided);

  std::vector<Ref<DailyLoginBonusItem>> loginBonusItems;
  Ref<Button> decideButton;
  Ref<Button> closeButton;

  std::optional<Source<bool>> decision;
};

}  // namespace Qel
