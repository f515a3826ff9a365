/*
 * Fills the rows of two lists, gangs to choose from and costume parts to wear: a record names an
 * id, the master data gives the picture and the name for it, and the record's other values switch
 * the marks. Both rows keep what they show, so that a press can be traced back to its gang or
 * part.
 */
#include "home/collection/GangSelectItem.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/GangData.pb.h"

namespace Qel {
namespace {

const Registered<GangSelectItem, GangSelectList, CostumePartItem, CostumePartList> registered;

}  // namespace

std::string GangTypeName(const ::GangData::Item& gang) {
  constexpr std::array types = {TextUIBullet::GANG_MENU_TYPE_ASSAULT, TextUIBullet::GANG_MENU_TYPE_HUNTER,
                                TextUIBullet::GANG_MENU_TYPE_TANK, TextUIBullet::GANG_MENU_TYPE_SPRINTER};
  // The cast turns a negative type into a huge number, so that one comparison guards both ends: 3
  // is the last type with a text, while 4 or -1 gives an empty one.
  return size_t(gang.type()) < types.size() ? TextOf(types[gang.type()]) : "";
}

std::string GangTypeImagePath(const ::GangData::Item& gang) {
  // Padded to three digits: type 2 gives ui_GangType_002.
  return fmt::format("UI/GangType/ui_GangType_{:03}", gang.type());
}

void GangSelectItem::Fields(FieldVisitor& f) {
  f("portrait", portrait.image);
  f("typeImage", typeImage.image);
  f("nameText", nameText);
  f("selectedMark", selectedMark);
  f("shade", shade);
}

void GangSelectItem::Show(const GangParams& gang) {
  gangParam = gang;
  const ::GangData::Item& row = GangDataCatalog::I()->GetById(gang.user.gangid());
  portrait.Load(GangDataExt::PortraitImagePath(row));
  typeImage.Load(GangTypeImagePath(row));
  nameText->SetText(GangDataExt::Name(row));
  selectedMark->SetActive(gang.isSelected);
  shade->SetActive(gang.user.count() == 0);
}

void CostumePartItem::Fields(FieldVisitor& f) {
  f("picture", picture.image);
  f("nameText", nameText);
  f("wornMark", wornMark);
}

void CostumePartItem::Show(const CostumePart& part) {
  partId = part.partId;
  const auto* row = GangPartsDataCatalog::I()->FindById(partId);
  picture.Load(row ? GangPartsDataExt::ImagePath(*row, /*onlyFileName=*/false) : "");
  nameText->SetText(GangPartsDataExt::Name(row));
  wornMark->SetActive(part.isWorn);
}

}  // namespace Qel
