/*
 * Fills the parts of a player's card from a profile. Each picture goes from an id through its
 * catalogue to a path, which a PictureSlot then loads; parts that the template leaves out are
 * skipped.
 */
#include "ui/framework/widgets/PlayerCard.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "proto/common.pb.h"

namespace Qel {
namespace {

const Registered<PlayerCard> registered;

template <class Catalog, class PathOf, class... More>
void LoadIfThere(PictureSlot& slot, int32_t id, PathOf pathOf, More... more) {
  // Tested before the catalogue is touched, so a catalogue is needed only for a picture that the
  // template has.
  if (!slot.image) return;
  const auto* row = Catalog::I()->FindById(id);
  // An unknown id gives an empty path, which clears the slot; otherwise a reused card would keep
  // the last player's picture.
  slot.Load(row ? pathOf(*row, more...) : "");
}

}  // namespace

void PlayerCard::Fields(FieldVisitor& f) {
  f("icon", icon.image);
  f("gang", gang.image);
  f("rank", rank.image);
  f("name", name);
  f("isRankLarge", isRankLarge);
}

void PlayerCard::Show(const ::common::Profile& player) {
  LoadIfThere<ProfileIconCatalog>(icon, player.icon(), &ProfileIconExt::ImagePath);
  LoadIfThere<GangDataCatalog>(gang, player.gangid(), &GangDataExt::PortraitImagePath);
  LoadIfThere<BattleRankCatalog>(rank, player.battlerankid(), &BattleRankExt::ImageFilePath, !isRankLarge);
  if (name) name->SetText(player.name());
}

}  // namespace Qel
