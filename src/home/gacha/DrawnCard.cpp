/*
 * Fills a card with a won bullet and the texts that its caller has worded, and plays the sound of
 * its rarity. Show calls Restart first and then sets the parts anew, so one card can serve for
 * draw after draw.
 */
#include "home/gacha/DrawnCard.h"

#include "battle/hud/HudParts.h"
#include "battle/hud/deck/RarityFrame.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {
namespace {

const Registered<DrawnCard> registered;

// Level 0 stands for no limit break: no copies, or no step found for their number.
int LimitBreakOf(const ::BulletData::Item& bullet, int copies) {
  const auto* step = copies > 0 ? BulletLimitBreakCatalog::I()->GetByBulletNum(bullet.rarity(), copies) : nullptr;
  return step ? step->level() : 0;
}

}  // namespace

void DrawnCard::Fields(FieldVisitor& f) {
  f("picture", picture.image);
  f("nameText", nameText);
  f("rarityFrame", rarityFrame);
  f("newMark", newMark);
  f("countText", countText);
  f("limitBreakText", limitBreakText);
  f("durationText", durationText);
  f("chargeText", chargeText);
  f("deckLockText", deckLockText);
  f("copiesText", copiesText);
}

void DrawnCard::Show(const ::BulletData::Item& bullet, const Gain& gain) {
  Restart(*object);
  picture.Load(BulletDataExt::ImagePath(bullet, /*isSmall=*/false));
  nameText->SetText(BulletDataExt::Name(bullet));
  rarityFrame->Show(&bullet);
  newMark->SetActive(gain.isFirst);
  countText->SetText(gain.copies > 1 ? fmt::format("×{}", gain.copies) : "");
  // Held copies include the new ones, so taking those off gives the state before the draw. Holding
  // 5 after gaining 3 compares the levels at 2 and at 5; levels 1 and 2 read "★1 ▶ ★2", levels 0
  // and 2 just "★2".
  const int before = LimitBreakOf(bullet, gain.heldCopies - gain.copies);
  const int after = LimitBreakOf(bullet, gain.heldCopies);
  const std::string from = before > 0 && before < after ? fmt::format("★{} ▶ ", before) : "";
  limitBreakText->SetText(after > 0 ? fmt::format("{}★{}", from, after) : "");
  durationText->SetText(gain.duration);
  chargeText->SetText(gain.charge);
  deckLockText->SetText(BulletDataExt::DeckLockTimeString(bullet));
  copiesText->SetText(gain.nextLimitBreak);
  InterfaceSound::Play(BulletDataExt::GetRaritySeFilePath(bullet));
}

}  // namespace Qel
