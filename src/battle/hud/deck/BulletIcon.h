#pragma once

#include "battle/hud/HudParts.h"
#include "battle/hud/deck/BulletIconSettings.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace BulletData {
class Item;
}

namespace Qel {

class Graphic;

class FillableGraphic;

// The face of one skill card: its picture, short name and rarity, in a frame of the colour of its main parameter, with
// its level where a template has room for that.
class BulletIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Null shows an empty slot.
  void Setup(const ::BulletData::Item* bullet);
  // For display only. 0 shows an empty slot, and level 0 no level.
  void Setup(int bulletId, int level, int limitBreakCount);
  // How far the card is on its way to the highest level.
  void ShowParamGauge(bool show) const;
  int BulletId() const { return id; }

  std::function<void()> OnClickIcon;  // for an icon whose object is a Button. One at a time: a lesson may replace it

 private:
  void OnCreate() override;

  PictureSlot picture;
  Ref<Graphic> imageCategoryFrame;
  Ref<Text> textSkillName;
  Ref<Text> textRarity;
  Ref<Text> textLevel;
  Ref<SceneObject> gaugeRoot;
  Ref<FillableGraphic> imageGauge;
  AssetRef<BulletIconSettings> iconSettings;
  int id = 0;
  int shownLevel = 0;
};

}  // namespace Qel
