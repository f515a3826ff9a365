/*
 * Picks the frame, the badge and the tint for a skill card or an empty slot, with isLarge choosing
 * the size of both pictures. It also registers the settings that hold the tints.
 */
#include "battle/hud/deck/RarityFrame.h"

#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {
namespace {

const Registered<RarityFrame> registered;
const RegisteredSettings<BulletIconSettings> settingsClass;

}  // namespace

void BulletIconSettings::Fields(FieldVisitor& f) { f("colorsByParamType", colorsByParamType); }

void RarityFrame::Fields(FieldVisitor& f) {
  f("imageCategoryFrame", imageCategoryFrame.image);
  f("imageRarity", imageRarity.image);
  f("isLarge", isLarge);
  f("iconSettings", iconSettings);
}

void RarityFrame::Show(const ::BulletData::Item* bullet) {
  // An empty slot asks for parameter 0, the first colour. The table therefore needs at least one
  // entry, or at() throws even without a card.
  imageCategoryFrame.image->SetColor(iconSettings->GetColorByParamType(bullet ? bullet->mainparamtype() : 0));
  imageCategoryFrame.Load(bullet ? BulletDataExt::GetRarityFrameImagePath(*bullet, isLarge)
                                 : BulletDataExt::DummyRarityFrameImagePath(isLarge));
  imageRarity.Load(bullet ? BulletDataExt::GetRarityImagePath(*bullet, isLarge) : "");
}

}  // namespace Qel
