/*
 * Chooses one subject to explain in each frame, and rewrites the panel only when that choice
 * changes. Step first counts the subject that has just ended, then drops what the player knows
 * already, and lets the last explained subject linger. Only when nothing lingers does Introduction
 * get its turn. The counts are in ButtonPractice, outside the component, while the timers belong
 * to the component and advance with Step.
 */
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

using Subject = UIBattleDeckTip::Subject;
using Kind = Subject::Kind;

// How often the player has pressed the buttons of each gang, and was stunned, since the game was started.
class ButtonPractice : public Service<ButtonPractice> {
 public:
  void Add(const PlayerShared& player, const Subject& subject) { ++times[KeyOf(player, subject)]; }
  // The comparison depends on the order of Kind: cards, the charge and short presses come before
  // Stun, so they are never known, whatever their count.
  bool IsKnown(const PlayerShared& player, const Subject& subject) {
    return subject.kind >= Kind::Stun && times[KeyOf(player, subject)] >= TimesToLearn;
  }
  bool IsChargeKnown(const PlayerShared& player) {
    return times[KeyOf(player, {Kind::GangSkill})] >= TimesToLearnCharge;
  }

 private:
  static constexpr int32_t TimesToLearn = 2;
  static constexpr int32_t TimesToLearnCharge = 5;
  using Key = std::pair<int32_t, Kind>;

  // A stun is counted under id 0 for all gangs together, as is everything for a player without a
  // gang. The slot isn't part of the key.
  static Key KeyOf(const PlayerShared& player, const Subject& subject) {
    const auto& gang = player.userData.characterCustomData;
    return {gang && subject.kind != Kind::Stun ? int32_t(gang->characterId) : 0, subject.kind};
  }

  std::map<Key, int32_t> times;
};

}  // namespace

void UIBattleDeckTip::Fields(FieldVisitor& f) {
  f("panel", panel);
  f("textTitle", textTitle);
  f("textLine", textLine);
  f("introductionSeconds", introductionSeconds);
  f("lingerSeconds", lingerSeconds);
}

void UIBattleDeckTip::Step(const PlayerShared& player, Subject subject, bool canIntroduce) {
  // A subject counts when it ends, not when it begins, so its explanation stays for the whole of
  // the second press. The third press finds a count of 2 and is known.
  if (const Subject last = std::exchange(pressed, subject); last != subject) ButtonPractice::I()->Add(player, last);
  WatchCharge(player);
  if (ButtonPractice::I()->IsKnown(player, subject)) {
    // Takes over from the skill's own explanation: presses 3 to 5 find counts of 2 to 4 and name
    // the charge if the gauge isn't full. From the sixth on, nothing is told.
    const bool isTooEarly = subject.kind == Kind::GangSkill && player.status.GangSkillPowerRate() < 1;
    subject = {isTooEarly && !ButtonPractice::I()->IsChargeKnown(player) ? Kind::Charge : Kind::Nothing};
  }
  const bool isAsked = subject.kind != Kind::Nothing;
  lingerTime = isAsked ? lingerSeconds : std::max(lingerTime - Time::Delta(), 0.0f);
  if (isAsked) held = subject;
  const Subject wanted = lingerTime > 0 ? held : Introduction(player, canIntroduce);
  if (std::exchange(shown, wanted) == wanted) return;
  panel->SetActive(wanted.kind != Kind::Nothing);
  if (wanted.kind != Kind::Nothing) Tell(player, wanted);
}

void UIBattleDeckTip::WatchCharge(const PlayerShared& player) {
  const float charge = player.status.GangSkillPowerRate();
  // The exchange has to stand first, so that the last charge is stored in every step, even at a
  // full gauge. A full gauge keeps the time at 0 and so doesn't count as a standstill.
  const bool isUnchanged = std::exchange(lastCharge, charge) == charge && charge < 1;
  unchangedTime = isUnchanged ? unchangedTime + Time::Delta() : 0;
}

bool UIBattleDeckTip::HasChargeStopped() const {
  constexpr float StandstillSeconds = 3;
  return unchangedTime >= StandstillSeconds;
}

Subject UIBattleDeckTip::Introduction(const PlayerShared& player, bool canIntroduce) {
  // The introduction has three equal parts. With 6 seconds each, the gang action has 0 to 6, the
  // skill 6 to 12 and the charge 12 to 18.
  const bool isOfCharge = introductionTime >= 2 * introductionSeconds;
  if (!canIntroduce || introductionTime >= 3 * introductionSeconds) return {};
  if (isOfCharge && !HasChargeStopped()) return {};
  // The clock stands while an introduction isn't allowed, while something else is told, and in the
  // last part while the charge still moves. It does run for a button that is known, whose part
  // then passes with an empty panel.
  introductionTime += Time::Delta();
  const Subject button{introductionTime < introductionSeconds ? Kind::GangAction : Kind::GangSkill};
  if (ButtonPractice::I()->IsKnown(player, button)) return {};
  return isOfCharge ? Subject{Kind::Charge} : button;
}

void UIBattleDeckTip::Tell(const PlayerShared& player, const Subject& subject) const {
  const auto tell = [this](const std::string& title, const std::string& line) {
    textTitle->SetText(title);
    textLine->SetText(line);
  };
  const ::GangData::Item* gang = GangDataExt::Of(player.userData.characterCustomData);
  switch (subject.kind) {
    case Kind::Nothing: break;
    case Kind::Card: {
      // Needs a slot whose card exists and has data; nothing is checked here.
      const ::BulletData::Item& card = *player.GetCard(subject.slot)->data;
      return tell(BulletDataExt::Name(card), BulletDataExt::Description(card));
    }
    case Kind::Charge:
      if (!gang) break;
      return tell(TextOf(TextUIBattle::DECK_SKILL_NAME, GangDataExt::SkillName(*gang)),
                  TextOf(TextUIBattle::DECK_SKILL_HINT));
    case Kind::ShortPress:
      if (!gang) break;
      return tell(TextOf(TextUIBattle::DECK_ACTION_NAME, GangDataExt::ActionName(*gang)),
                  TextOf(TextUIBattle::DECK_ACTION_HINT));
    case Kind::Stun: return tell(TextOf(TextUIBattle::DECK_STUNNED), TextOf(TextUIBattle::DECK_LOCKED_BY_STUN));
    case Kind::GangAction:
      if (!gang) break;
      return tell(TextOf(TextUIBattle::DECK_ACTION_NAME, GangDataExt::ActionName(*gang)),
                  GangDataExt::ActionDescription(*gang) + " " + TextOf(TextUIBattle::DECK_ACTION_HINT));
    case Kind::GangSkill:
      if (!gang) break;
      // This declaration has no braces of its own, so a further case label below it would not
      // compile.
      const bool isCharged = player.status.GangSkillPowerRate() >= 1;
      return tell(
          TextOf(TextUIBattle::DECK_SKILL_NAME, GangDataExt::SkillName(*gang)),
          GangDataExt::SkillDescription(*gang) + (isCharged ? "" : " " + TextOf(TextUIBattle::DECK_SKILL_HINT)));
  }
  // Reached by the subjects that need a gang when there is none. Step has already switched the
  // panel on, and it would show the previous text.
  panel->SetActive(false);
}

}  // namespace Qel
