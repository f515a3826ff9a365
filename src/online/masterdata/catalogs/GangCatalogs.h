#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "core/game/Character.h"
#include "online/masterdata/Catalog.h"

// The gangs, which are the playable characters, with their costumes and crews.
namespace Qel {

// The costume parts. It keeps the CharacterMaster up to date.
class GangPartsDataCatalog final : public Service<GangPartsDataCatalog, Catalog<::GangPartsData::Store>> {
 public:
  RowList FindByGang(int gangId) const;
  const Item* FindBy(int gangId, int type, int variation, int color) const;
  // Of every kind.
  RowList GetByVariation(int gangId, int variation, int color) const;

 private:
  void Check(const Item& row) const override;
  void OnResetItems() override;
};

// The limits of an account.
class GangLicenseCatalog final : public Service<GangLicenseCatalog, Catalog<::GangLicense::Store>> {
 public:
  // Null without such a row.
  const Item* Get(bool vip) const;
};

using GangDataCatalog = PlainCatalog<::GangData::Store>;
using GangPartsSetDataCatalog = PlainCatalog<::GangPartsSetData::Store>;
using GangTeamCatalog = PlainCatalog<::GangTeam::Store>;

namespace GangDataExt {

// Null without a character, or a row for it.
const ::GangData::Item* Of(const std::optional<Game::Character>& character);

const std::string& Name(const ::GangData::Item& gang);
const std::string& Description(const ::GangData::Item& gang);

// By kind; 0 where the default costume has none.
std::array<int64_t, Game::PartsKindCount> DefaultPartsIds(const ::GangData::Item& gang);

// It serves as the face icon too.
std::string PortraitImagePath(const ::GangData::Item& gang);
std::string CircleImagePath(const ::GangData::Item& gang);
std::string NameImagePath(const ::GangData::Item& gang);
std::string CharaColorMaterialPath(const ::GangData::Item& gang);

}  // namespace GangDataExt

namespace GangPartsDataExt {

// Null, like the id 0, is "no part".
const std::string& Name(const ::GangPartsData::Item* part);
std::string ImagePath(const ::GangPartsData::Item& part, bool onlyFileName);

}  // namespace GangPartsDataExt

namespace GangTeamExt {

const std::string& Name(const ::GangTeam::Item& team);
std::string LogoImagePath(const ::GangTeam::Item& team);

}  // namespace GangTeamExt
}  // namespace Qel
