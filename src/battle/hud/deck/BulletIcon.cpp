#include "battle/hud/deck/BulletIcon.h"

#include "engine/assets/Settings.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {
namespace {

const Registered<BulletIcon> registered;
const RegisteredSettings<BulletIconSettings> settingsClass;

}  // namespace

void BulletIconSettings::Fields(FieldVisitor& f) {
  f("colorsByParamType", colorsByParamType);
  f("colorsByRarity", colorsByRarity);
}

void BulletIcon::Fields(FieldVisitor& f) {
  f("imageSkill", picture.image);
  f("imageCategoryFrame", imageCategoryFrame);
  f("textSkillName", textSkillName);
  f("textRarity", textRarity);
  f("iconSettings", iconSettings);
}

void BulletIcon::Setup(const ::BulletData::Item* bullet) {
  imageCategoryFrame->SetColor(iconSettings->GetColorByParamType(bullet ? bullet->mainparamtype() : 0));
  textSkillName->SetText(bullet ? BulletDataExt::ShortName(*bullet) : "");
  textRarity->SetText(std::string(bullet ? BulletDataExt::GetRarityString(bullet->rarity()) : ""));
  if (!bullet) return picture.Clear();
  textRarity->SetColor(iconSettings->GetColorByRarity(bullet->rarity()));
  picture.Load(BulletDataExt::ImagePath(*bullet, /*isSmall=*/true), BulletDataExt::DummyImagePath(/*isSmall=*/true));
}

}  // namespace Qel
