#include "battle/hud/deck/BulletIcon.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {
namespace {

const Registered<BulletIcon> registered;

const Color& ColorAt(const std::vector<Color>& colors, int index) {
  return colors.at(index >= 0 && index < std::ssize(colors) ? index : 0);
}

}  // namespace

void BulletIcon::Fields(FieldVisitor& f) {
  f("imageSkill", picture.image);
  f("imageCategoryFrame", imageCategoryFrame);
  f("textSkillName", textSkillName);
  f("textRarity", textRarity);
  f("colorsByParamType", colorsByParamType);
  f("colorsByRarity", colorsByRarity);
}

void BulletIcon::Setup(const ::BulletData::Item* bullet) {
  imageCategoryFrame->SetColor(ColorAt(colorsByParamType, bullet ? bullet->mainparamtype() : 0));
  textSkillName->SetText(bullet ? BulletDataExt::ShortName(*bullet) : "");
  textRarity->SetText(std::string(bullet ? BulletDataExt::GetRarityString(bullet->rarity()) : ""));
  if (!bullet) return picture.Clear();
  textRarity->SetColor(ColorAt(colorsByRarity, bullet->rarity()));
  picture.Load(BulletDataExt::ImagePath(*bullet, true), BulletDataExt::DummyImagePath(true));
}

}  // namespace Qel
