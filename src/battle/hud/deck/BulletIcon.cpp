#include "battle/hud/deck/BulletIcon.h"

#include "engine/assets/Settings.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"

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
  f("textLevel", textLevel);
  f("gaugeRoot", gaugeRoot);
  f("imageGauge", imageGauge);
  f("iconSettings", iconSettings);
}

void BulletIcon::OnCreate() {
  const Ref<Button> button = object->Get<Button>();
  if (!button) return;
  button->onClick.Add(this, [this] {
    if (OnClickIcon) OnClickIcon();
  });
}

void BulletIcon::Setup(int bulletId, int level, int limitBreakCount) {
  Setup(bulletId == 0 ? nullptr : BulletDataCatalog::I()->FindById(bulletId));
  const std::string stars = limitBreakCount > 0 ? fmt::format(" ★{}", limitBreakCount) : "";
  if (textLevel) textLevel->SetText(id != 0 && level > 0 ? fmt::format("Lv.{}{}", level, stars) : "");
  shownLevel = level;
}

void BulletIcon::ShowParamGauge(bool show) const {
  if (show) imageGauge->SetFillAmount(float(shownLevel) / float(BulletExpCatalog::I()->SortedList().back()->level()));
  gaugeRoot->SetActive(show);
}

void BulletIcon::Setup(const ::BulletData::Item* bullet) {
  id = bullet ? bullet->id() : 0;
  imageCategoryFrame->SetColor(iconSettings->GetColorByParamType(bullet ? bullet->mainparamtype() : 0));
  textSkillName->SetText(bullet ? BulletDataExt::ShortName(*bullet) : "");
  textRarity->SetText(std::string(bullet ? BulletDataExt::GetRarityString(bullet->rarity()) : ""));
  if (!bullet) return picture.Clear();
  textRarity->SetColor(iconSettings->GetColorByRarity(bullet->rarity()));
  picture.Load(BulletDataExt::ImagePath(*bullet, /*isSmall=*/true), BulletDataExt::DummyImagePath(/*isSmall=*/true));
}

}  // namespace Qel
