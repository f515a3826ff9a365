/*
 * Fills the icon of a skill card in three layers. The Setup for an owned card works out the level
 * and calls the one for an id, which calls the one for a catalogue entry. They leave id and
 * shownLevel behind for ShowParamGauge, which therefore has to run after them. Clicks and drops go
 * out through functions that others may set.
 */
#include "battle/hud/deck/BulletIcon.h"

#include "battle/hud/deck/RarityFrame.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/net/ProtocolEx.h"
#include "proto/common.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "ui/framework/widgets/CardLift.h"

namespace Qel {
namespace {

const Registered<BulletIcon, BulletIconSlot> registered;

float BestMainParam(int paramType) {
  const auto levels = BulletExpCatalog::I()->SortedList();
  // Relies on the list being sorted upwards, with the highest level last.
  const int highestLevel = levels.empty() ? 0 : levels.back()->level();
  float best = 0;
  for (const ::BulletData::Item* bullet : BulletDataCatalog::I()->List()) {
    if (bullet->mainparamtype() == paramType) best = std::max(best, BulletDataExt::GetMainParam(*bullet, highestLevel));
  }
  return best;
}

}  // namespace

void BulletIcon::Fields(FieldVisitor& f) {
  f("imageSkill", picture.image);
  f("rarityFrame", rarityFrame);
  f("textSkillName", textSkillName);
  f("textLevel", textLevel);
  f("gaugeRoot", gaugeRoot);
  f("imageGauge", imageGauge);
  f("newMark", newMark);
  f("shade", shade);
  f("iconSettings", iconSettings);
}

void BulletIconSlot::Fields(FieldVisitor& f) { f("icon", icon); }

void BulletIcon::OnCreate() {
  if (const Ref<Button> button = object->Get<Button>()) {
    button->onClick.Add(this, [this] {
      if (OnClickIcon) OnClickIcon();
    });
  }
  lift = object->Get<CardLift>();
  if (!lift) return;
  lift->onDropped.Add(this, [this](const Ref<SceneObject>& target) {
    // The drop may hit a child of the slot, so the slot is sought among the parents. A drop on
    // nothing, or on a slot without a handler, changes nothing here.
    const Ref<BulletIconSlot> slot = target ? target->GetInParents<BulletIconSlot>() : nullptr;
    if (slot && slot->OnReplaceBullet) slot->OnReplaceBullet(*this, *slot->icon);
  });
}

bool BulletIcon::IsDragging() const { return lift && lift->IsLifted(); }

void BulletIcon::Setup(const ::BulletData::Item& bullet, const ::common::Bullet* owned, bool isNew) {
  const bool isOwned = owned && owned->count() > 0;
  // An entry with a count of 0 is treated like a missing one. Its level 0 leaves the level text
  // empty.
  const auto held = isOwned ? ProtocolEx::GetBulletLevel(ProtocolEx::ToBattle(*owned)) : ProtocolEx::BulletLevel{0, 0};
  Setup(bullet.id(), held.level, held.limitBreakCount);
  ShowParamGauge(isOwned);
  Show(newMark, isNew);
  Show(shade, !isOwned);
  if (lift) lift->SetEnabled(isOwned);
}

void BulletIcon::Setup(int bulletId, int level, int limitBreakCount) {
  Setup(bulletId == 0 ? nullptr : BulletDataCatalog::I()->FindById(bulletId));
  const std::string stars = limitBreakCount > 0 ? fmt::format(" ★{}", limitBreakCount) : "";
  // Tests id and not bulletId, since id is also 0 when the lookup gave null. Level 40 with two
  // limit breaks reads "Lv.40 ★2".
  if (textLevel) textLevel->SetText(id != 0 && level > 0 ? fmt::format("Lv.{}{}", level, stars) : "");
  shownLevel = level;
}

void BulletIcon::ShowParamGauge(bool show) const {
  gaugeRoot->SetActive(show);
  const auto* bullet = show ? BulletDataCatalog::I()->FindById(id) : nullptr;
  if (!bullet) return;
  // This goes through the whole catalogue on each call, so the gauge is not meant for a call in
  // every frame.
  const float best = BestMainParam(bullet->mainparamtype());
  // A value of 60 where the best card reaches 80 fills 0.75. A best of 0 gives an empty gauge
  // instead of a division by zero.
  imageGauge->SetFillAmount(best > 0 ? BulletDataExt::GetMainParam(*bullet, shownLevel) / best : 0);
  imageGauge->SetColor(iconSettings->GetColorByParamType(bullet->mainparamtype()));
}

void BulletIcon::Setup(const ::BulletData::Item* bullet) {
  id = bullet ? bullet->id() : 0;
  rarityFrame->Show(bullet);
  textSkillName->SetText(bullet ? BulletDataExt::ShortName(*bullet) : "");
  bullet ? ShowPictureOf(*bullet) : picture.Clear();
}

void BulletIcon::ShowPictureOf(const ::BulletData::Item& bullet) {
  picture.Load(BulletDataExt::ImagePath(bullet, /*isSmall=*/true), BulletDataExt::DummyImagePath(/*isSmall=*/true));
}

}  // namespace Qel
