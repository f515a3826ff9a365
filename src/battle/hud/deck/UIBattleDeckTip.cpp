#include "battle/hud/deck/UIBattleDeckTip.h"

#include "battle/player/PlayerShared.h"
#include "battle/status/Card.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/Texts.h"

namespace Qel {
namespace {

const Registered<UIBattleDeckTip> registered;

}  // namespace

void UIBattleDeckTip::Fields(FieldVisitor& f) {
  f("panel", panel);
  f("textTitle", textTitle);
  f("textLine", textLine);
  f("introductionSeconds", introductionSeconds);
  f("lingerSeconds", lingerSeconds);
}

void UIBattleDeckTip::Step(const PlayerShared& player, int32_t subject, bool canIntroduce) {
  lingerTime = subject != Nothing ? lingerSeconds : std::max(lingerTime - Time::Delta(), 0.0f);
  if (subject != Nothing) held = subject;
  const int32_t wanted = lingerTime > 0 ? held : Introduction(canIntroduce);
  if (std::exchange(shown, wanted) == wanted) return;
  panel->SetActive(wanted != Nothing);
  if (wanted != Nothing) Tell(player, wanted);
}

int32_t UIBattleDeckTip::Introduction(bool canIntroduce) {
  if (!canIntroduce || introductionTime >= 2 * introductionSeconds) return Nothing;
  introductionTime += Time::Delta();
  return introductionTime < introductionSeconds ? GangAction : GangSkill;
}

void UIBattleDeckTip::Tell(const PlayerShared& player, int32_t subject) const {
  if (subject < GangAction) {
    const ::BulletData::Item& card = *player.GetCard(subject)->data;
    textTitle->SetText(BulletDataExt::Name(card));
    return textLine->SetText(BulletDataExt::Description(card));
  }
  const auto& character = player.userData.characterCustomData;
  const ::GangData::Item* gang =
      character ? GangDataCatalog::I()->FindById(static_cast<int32_t>(character->characterId)) : nullptr;
  if (!gang) return panel->SetActive(false);
  if (subject == GangAction) {
    textTitle->SetText(GangDataExt::ActionName(*gang));
    const std::string& hint = TextOf(TextType::TextUIBattle, KeyHash("DECK_ACTION_HINT"));
    return textLine->SetText(GangDataExt::ActionDescription(*gang) + " " + hint);
  }
  textTitle->SetText(GangDataExt::SkillName(*gang));
  const bool isCharged = player.status.GangSkillPowerRate() >= 1;
  const std::string& hint = TextOf(TextType::TextUIBattle, KeyHash("DECK_SKILL_HINT"));
  textLine->SetText(GangDataExt::SkillDescription(*gang) + (isCharged ? "" : " " + hint));
}

}  // namespace Qel
