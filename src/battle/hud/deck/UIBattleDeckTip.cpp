#include "battle/hud/deck/UIBattleDeckTip.h"

#include "battle/player/PlayerShared.h"
#include "battle/status/Card.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/object/Service.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/Texts.h"

namespace Qel {
namespace {

const Registered<UIBattleDeckTip> registered;

// How often the player has pressed the buttons of each gang since the game was started.
class ButtonPractice : public Service<ButtonPractice> {
 public:
  void Add(const PlayerShared& player, int32_t subject) { ++presses[KeyOf(player, subject)]; }
  bool IsKnown(const PlayerShared& player, int32_t subject) {
    return subject >= UIBattleDeckTip::GangAction && presses[KeyOf(player, subject)] >= PressesToLearn;
  }

 private:
  static constexpr int32_t PressesToLearn = 2;
  using Key = std::pair<int32_t, int32_t>;

  static Key KeyOf(const PlayerShared& player, int32_t subject) {
    const auto& gang = player.userData.characterCustomData;
    return {gang ? int32_t(gang->characterId) : 0, subject};
  }

  std::map<Key, int32_t> presses;
};

}  // namespace

void UIBattleDeckTip::Fields(FieldVisitor& f) {
  f("panel", panel);
  f("placeWhileAiming", placeWhileAiming);
  f("textTitle", textTitle);
  f("textLine", textLine);
  f("introductionSeconds", introductionSeconds);
  f("lingerSeconds", lingerSeconds);
}

void UIBattleDeckTip::Step(const PlayerShared& player, int32_t subject, bool canIntroduce) {
  if (const int32_t last = std::exchange(pressed, subject); last != subject) ButtonPractice::I()->Add(player, last);
  if (ButtonPractice::I()->IsKnown(player, subject)) subject = Nothing;
  lingerTime = subject != Nothing ? lingerSeconds : std::max(lingerTime - Time::Delta(), 0.0f);
  if (subject != Nothing) held = subject;
  const int32_t wanted = lingerTime > 0 ? held : Introduction(player, canIntroduce);
  if (std::exchange(shown, wanted) == wanted) return;
  panel->SetActive(wanted != Nothing);
  if (wanted != Nothing) Tell(player, wanted);
}

int32_t UIBattleDeckTip::Introduction(const PlayerShared& player, bool canIntroduce) {
  if (!canIntroduce || introductionTime >= 2 * introductionSeconds) return Nothing;
  introductionTime += Time::Delta();
  const int32_t subject = introductionTime < introductionSeconds ? GangAction : GangSkill;
  return ButtonPractice::I()->IsKnown(player, subject) ? Nothing : subject;
}

void UIBattleDeckTip::Tell(const PlayerShared& player, int32_t subject) const {
  const bool isLocked = subject >= LockedCard1 && subject < GangAction;
  RectTransform::Of(*panel).SetAnchoredPosition(isLocked ? RectTransform::Of(*placeWhileAiming).AnchoredPosition()
                                                         : Vec2());
  if (isLocked) {
    textTitle->SetText(BulletDataExt::Name(*player.GetCard(subject - LockedCard1)->data));
    return textLine->SetText(TextOf(TextType::TextUIBattle, KeyHash("DECK_LOCKED_BY_AIM")));
  }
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
