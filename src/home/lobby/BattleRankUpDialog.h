#pragma once

#include "ui/framework/screens/AwaitPresenter.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class BulletIcon;
class Button;
class Text;

class BattleRankUpDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  PictureSlot BeforeBattleRankImage;
  PictureSlot AfterBattleRankImage;
  PictureSlot AfterBattleRankEffectImage;
  std::vector<Ref<BulletIcon>> UnlockBulletIcons;
  Ref<Text> UnlockBulletText;
  Ref<SceneObject> UnlockBulletIconBlock;
  Ref<Text> UnlockFunctionText;
  Ref<SceneObject> UnlockBlock;  // the frame round all that the new rank unlocks
  Ref<Button> CloseButton;
};

// Both are ids of the BattleRankCatalog.
struct BattleRankUp {
  int BeforeRankId = 0;
  int AfterRankId = 0;
};

// Celebrates a new battle rank, with the cards and the services that it unlocks.
class BattleRankUpDialogPresenter final : public AwaitUnitPresenter<BattleRankUpDialogView, BattleRankUp> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void ShowUnlockedBullets() const;
  void ShowUnlockedServices() const;
};

}  // namespace Qel
