#pragma once

#include "battle/hud/deck/BulletIconSettings.h"
#include "engine/scene/Component.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace BulletData {
class Item;
}

namespace Qel {

// Lies over the picture of a skill card: a frame and a badge, both by the card's rarity. The frame has the colour of
// the main parameter.
class RarityFrame final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Null shows an empty slot.
  void Show(const ::BulletData::Item* bullet);

 private:
  PictureSlot imageCategoryFrame;
  PictureSlot imageRarity;
  bool isLarge = false;  // for a card that fills much of the screen
  AssetRef<BulletIconSettings> iconSettings;
};

}  // namespace Qel
