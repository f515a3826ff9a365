#pragma once

#include "engine/scene/Component.h"
#include "proto/tables/Forward.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class RarityFrame;
class Text;

// A card that the player has won, face up, with what it is good for.
class DrawnCard final : public Component {
 public:
  struct Gain {
    int copies = 1;
    int heldCopies = 1;  // with the new ones
    bool isFirst = false;
    // Worded by the screen that shows the card.
    std::string duration;
    std::string charge;
    std::string nextLimitBreak;
  };

  void Fields(FieldVisitor& f) override;
  // Lets the card pop out, with the sound of its rarity.
  void Show(const ::BulletData::Item& bullet, const Gain& gain);

 private:
  PictureSlot picture;
  Ref<Text> nameText;
  Ref<RarityFrame> rarityFrame;
  Ref<SceneObject> newMark;
  Ref<Text> countText;
  Ref<Text> limitBreakText;  // before and after
  Ref<Text> durationText;
  Ref<Text> chargeText;
  Ref<Text> deckLockText;
  Ref<Text> copiesText;  // held, and required for the next limit break
};

}  // namespace Qel
