#pragma once

#include "engine/object/Asset.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Sprite;
class SpriteImage;

class ReviewInductionDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;
  void ShowPage(bool isFirst) const;

  Ref<Button> yesButton;
  Ref<Button> noButton;

 private:
  Ref<SpriteImage> bannerImage;
  AssetRef<Sprite> firstPageBannerSprite;
  AssetRef<Sprite> secondPageBannerSprite;
  Ref<SceneObject> askHaveFunText;
  Ref<SceneObject> requireReviewText;
  Ref<SceneObject> reviewDescribeBlock;
};

// Asks whether the game is fun. Who says yes is asked for a review in the store, others are led to the support.
class ReviewInductionDialogPresenter final : public AwaitUnitPresenter<ReviewInductionDialogView> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  Task<> NextPage();
  Task<> Review();
  Task<> Inquire();

  bool isFirstPage = true;
};

}  // namespace Qel
