/*
 * Finds costume parts and account limits, and builds the names and asset paths of gangs, parts and
 * crews. A costume is the set of parts that share gang, variation and color; the part's type then
 * tells its kind. Whenever the part rows are reset, they are passed on to the CharacterMaster.
 * DefaultPartsIds joins two tables: the gang row names the default variation and color, and the
 * parts catalogue supplies the matching ids.
 */
#include "online/masterdata/catalogs/GangCatalogs.h"

#include <fmt/format.h>

#include "online/masterdata/CharacterMaster.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangLicense.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/GangTeam.pb.h"

namespace Qel {
namespace {

const std::string& GangText(int32_t key) { return TextOf(TextType::TextGang, key); }

// The cast requires gang ids and character ids to be the same numbers. Of in GangDataExt relies on
// this in the other direction.
std::string_view ShortNameOf(int gangId) {
  return Game::Character::GetCharacterShortName(static_cast<Game::CharacterId>(gangId));
}

// The type is left out on purpose: GetByVariation wants the parts of all kinds, and FindBy adds
// the type itself to get a single one.
bool BelongsTo(const ::GangPartsData::Item& part, int gangId, int variation, int color) {
  return part.gangid() == gangId && part.variation() == variation && part.color() == color;
}

}  // namespace

auto GangPartsDataCatalog::FindByGang(int gangId) const -> RowList {
  return FindAll([gangId](const Item* row) { return row->gangid() == gangId; });
}

auto GangPartsDataCatalog::FindBy(int gangId, int type, int variation, int color) const -> const Item* {
  return FindIf([=](const Item* row) { return row->type() == type && BelongsTo(*row, gangId, variation, color); });
}

auto GangPartsDataCatalog::GetByVariation(int gangId, int variation, int color) const -> RowList {
  return FindAll([=](const Item* row) { return BelongsTo(*row, gangId, variation, color); });
}

// DefaultPartsIds uses the type as an array index without a check of its own, so it depends on
// this one.
void GangPartsDataCatalog::Check(const Item& row) const { CheckIndex("type", row.type(), Game::PartsKindCount); }

void GangPartsDataCatalog::OnResetItems() { CharacterMaster::I()->SetupPartsData(List()); }

auto GangLicenseCatalog::Get(bool vip) const -> const Item* {
  // The row is recognised by its exact name, not by an id, so renaming it in the table makes this
  // lookup return null.
  return FindIf([vip](const Item* row) { return row->name() == (vip ? "vip" : "ordinary"); });
}

namespace GangDataExt {

const ::GangData::Item* Of(const std::optional<Game::Character>& character) {
  return character ? GangDataCatalog::I()->FindById(int32_t(character->characterId)) : nullptr;
}

const std::string& Name(const ::GangData::Item& gang) { return GangText(gang.name()); }

const std::string& Description(const ::GangData::Item& gang) { return GangText(gang.description()); }

std::array<int64_t, Game::PartsKindCount> DefaultPartsIds(const ::GangData::Item& gang) {
  // The braces set all ids to 0, which stays for each kind that the costume lacks.
  std::array<int64_t, Game::PartsKindCount> ids{};
  const auto parts = GangPartsDataCatalog::I()->GetByVariation(gang.id(), gang.defaultvariation(), gang.defaultcolor());
  // If two rows share a type, the later one wins.
  for (const ::GangPartsData::Item* part : parts) ids[part->type()] = part->id();
  return ids;
}

std::string PortraitImagePath(const ::GangData::Item& gang) {
  // The number has at least three digits and the short name follows directly, so gang 7 gives
  // "ui_Chara3D_007" and then its short name.
  return fmt::format("UI/Chara/ui_Chara3D_{:03}{}", gang.id(), ShortNameOf(gang.id()));
}

std::string CircleImagePath(const ::GangData::Item& gang) {
  return fmt::format("UI/Chara/ui_Chara3D_Circle_{:03}", gang.id());
}

std::string NameImagePath(const ::GangData::Item& gang) {
  return fmt::format("UI/CharaName/ui_CharaName_{:03}", gang.id());
}

std::string CharaColorMaterialPath(const ::GangData::Item& gang) {
  return fmt::format("Materials/UIGradation/CharaGRD01_{:03}", gang.id());
}

}  // namespace GangDataExt

const std::string& GangPartsDataExt::Name(const ::GangPartsData::Item* part) {
  // Static because the function returns a reference, which must stay valid after the call.
  static const std::string none = "なし";
  return part && part->id() != 0 ? GangText(part->name()) : none;
}

std::string GangPartsDataExt::ImagePath(const ::GangPartsData::Item& part, bool onlyFileName) {
  const auto kind = Game::Character::Parts::GetPartsKindShortName(static_cast<Game::PartsKind>(part.type()));
  // Variation 2 in color 1 ends in "002_01", after the short names of the gang and the kind. With
  // `onlyFileName` just the folder is dropped.
  return fmt::format("{}ui_CharaParts_{}01_{}{:03}_{:02}", onlyFileName ? "" : "UI/CharaParts/",
                     ShortNameOf(part.gangid()), kind, part.variation(), part.color());
}

const std::string& GangTeamExt::Name(const ::GangTeam::Item& team) { return GangText(team.name()); }

std::string GangTeamExt::LogoImagePath(const ::GangTeam::Item& team) {
  return fmt::format("UI/GangLogo/ui_TeamLogo_{:03}", team.id());
}

}  // namespace Qel
