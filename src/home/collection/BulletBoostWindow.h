#pragma once

#include "ui/framework/widgets/LongPressButton.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace BulletData {
class Item;
}

namespace Qel {

class BulletIllustrationWindow;
class Button;
class FillableGraphic;
class RarityFrame;
class Text;

// Held down, it raises the card's level step by step.
class BulletBoostButton final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Lets the button go. The card gets the level that was reached.
  void CancelBoostHalfway() const { longPressButton->CancelLongPress(/*callPressUp=*/true); }

  Ref<LongPressButton> longPressButton;
};

// The part of the bullet menu that tells all about one card, and raises its level for dollars. It chooses how far; its
// menu asks the server, and then shows the card again.
class BulletBoostWindow final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(int32_t bulletId);
  void Close() { object->SetActive(false); }
  int32_t BulletId() const { return bulletId; }
  // Whether its next level is allowed and can be paid.
  bool CanBoost() const { return level < levelCap && CanPayFor(level + 1); }

  // The player wants the card to have this much experience. The button that goes as far as possible raises
  // `onBoostToLimit`.
  Event<int64_t> onBoost;
  Event<int64_t> onBoostToLimit;

  int level = 0;     // when it was shown
  int nowLevel = 0;  // while the button is held

 private:
  void OnCreate() override;
  void BeginBoost();
  void ContinueBoost(float heldSeconds);
  void EndBoost();
  // The experience at which the card has that level.
  int64_t ExpFor(int wantedLevel) const;
  bool CanPayFor(int wantedLevel) const;
  // The gauge takes that time to reach the level.
  void ShowLevel(float gaugeSeconds) const;
  void ShowButtons() const;

  Ref<Text> nameText;
  PictureSlot picture;
  Ref<RarityFrame> rarityFrame;
  Ref<Button> illustrationButton;
  Ref<BulletIllustrationWindow> illustrationWindow;
  Ref<Text> levelText;
  Ref<FillableGraphic> levelGauge;  // on the way to the highest level that is allowed
  Ref<Text> countText;              // the copies held, and those that the next limit break needs
  Ref<Text> mainParamName;
  Ref<Text> mainParamText;
  Ref<Text> subParamName;
  Ref<Text> subParamText;
  Ref<Text> durationText;
  Ref<Text> chargeText;
  Ref<Text> deckLockText;
  Ref<Text> descriptionText;
  Ref<Text> priceText;  // of the next level, or of those that the button has raised
  Ref<Text> boostText;
  Ref<BulletBoostButton> boostButton;
  Ref<Button> boostToLimitButton;
  Ref<Button> closeButton;

  int32_t bulletId = 0;
  int rarity = 0;
  int64_t exp = 0;
  int limitBreakCount = 0;
  int levelCap = 0;
  float nextStep = 0;  // when the next level comes, in seconds since the button was pressed
};

}  // namespace Qel
