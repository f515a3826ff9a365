#pragma once

#include "battle/hud/HudParts.h"
#include "battle/hud/deck/BulletIconSettings.h"
#include "proto/Forward.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace BulletData {
class Item;
}

namespace Qel {

class CardLift;
class FillableGraphic;
class RarityFrame;

// The face of one skill card: its picture, short name and rarity, with its level where a template has room for that.
// With a CardLift beside it, the player can drag it into a BulletIconSlot.
class BulletIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Null shows an empty slot.
  void Setup(const ::BulletData::Item* bullet);
  // For display only. 0 shows an empty slot, and level 0 no level.
  void Setup(int bulletId, int level, int limitBreakCount);
  // `owned` may be null. A card that the player lacks is dimmed, and can't be dragged.
  void Setup(const ::BulletData::Item& bullet, const ::common::Bullet* owned, bool isNew);
  // Changes only the picture.
  void ShowPictureOf(const ::BulletData::Item& bullet);
  // The card's main parameter. The gauge is full at what the best card of that parameter can reach.
  void ShowParamGauge(bool show) const;
  int BulletId() const { return id; }
  bool IsDragging() const;

  std::function<void()> OnClickIcon;  // for an icon whose object is a Button. One at a time: a lesson may replace it

 private:
  void OnCreate() override;

  PictureSlot picture;
  Ref<RarityFrame> rarityFrame;
  Ref<Text> textSkillName;
  Ref<Text> textLevel;
  Ref<SceneObject> gaugeRoot;
  Ref<FillableGraphic> imageGauge;
  Ref<SceneObject> newMark;
  Ref<SceneObject> shade;  // over a card that the player lacks
  AssetRef<BulletIconSettings> iconSettings;

  Ref<CardLift> lift;
  int id = 0;
  int shownLevel = 0;
};

// A place of a magazine, with the icon of the card in it.
class BulletIconSlot final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // With the icon that was dropped on the slot, and the slot's own.
  std::function<void(const BulletIcon& dropped, const BulletIcon& own)> OnReplaceBullet;
  Ref<BulletIcon> icon;
};

}  // namespace Qel
