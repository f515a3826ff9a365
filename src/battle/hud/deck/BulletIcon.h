#pragma once

#include "battle/hud/HudParts.h"
#include "battle/hud/deck/BulletIconSettings.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace BulletData {
class Item;
}

namespace Qel {

class Graphic;

// The face of one skill card: its picture, short name and rarity, in a frame of the colour of its main parameter.
class BulletIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Null shows an empty slot.
  void Setup(const ::BulletData::Item* bullet);

 private:
  PictureSlot picture;
  Ref<Graphic> imageCategoryFrame;
  Ref<Text> textSkillName;
  Ref<Text> textRarity;
  AssetRef<BulletIconSettings> iconSettings;
};

}  // namespace Qel
