/*
 * Shows one card with its level, values and price, and lets the player choose how far to raise it.
 * Show copies the card's state into the fields, and the other methods work from that copy. While
 * the button is held, only nowLevel climbs, as a preview, and level stays where it was. Letting go
 * raises one event with the total experience wanted. Neither experience nor dollars change here,
 * so Show has to be called again once they have.
 */
#include "home/collection/BulletBoostWindow.h"

#include "battle/hud/deck/RarityFrame.h"
#include "core/game/Card.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "home/collection/BulletIllustrationWindow.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "ui/framework/widgets/InterfaceSound.h"
#include "ui/framework/widgets/ValueAnimation.h"

namespace Qel {
namespace {

const Registered<BulletBoostButton, BulletBoostWindow> registered;

// The first levels come one by one, and the later ones ever faster.
constexpr float SlowestStep = 0.3f, FastestStep = 0.05f, StepShrinking = 0.88f;
const std::string StepSound = "Sound/SE/Common/se_system_tap00";

std::string StatusName(int paramType) {
  // The types count from 1, in the order of this array: 1 gives the ATK name and 5 the ROB name.
  // Type 0 and numbers beyond the array give an empty text.
  constexpr std::array names = {TextUIBullet::BULLET_STATUS_NAME_ATK, TextUIBullet::BULLET_STATUS_NAME_LIFE,
                                TextUIBullet::BULLET_STATUS_NAME_GA, TextUIBullet::BULLET_STATUS_NAME_MOVE,
                                TextUIBullet::BULLET_STATUS_NAME_ROB};
  return paramType > 0 && paramType <= std::ssize(names) ? TextOf(names[paramType - 1]) : "";
}

void ShowParam(const Text& name, Text& value, int paramType, float param) {
  // Type 0 means that the card has no such value, so the parent of the name is hidden and not just
  // the text.
  name.object->Parent()->SetActive(paramType != 0);
  // The value is a fraction: 0.125 is shown as +12.50%.
  value.SetText(fmt::format("+{}%", FormatValue(param * 100, "0.00")));
}

}  // namespace

void BulletBoostButton::Fields(FieldVisitor& f) { f("longPressButton", longPressButton); }

void BulletBoostWindow::Fields(FieldVisitor& f) {
  f("nameText", nameText);
  f("picture", picture.image);
  f("rarityFrame", rarityFrame);
  f("illustrationButton", illustrationButton);
  f("illustrationWindow", illustrationWindow);
  f("levelText", levelText);
  f("levelGauge", levelGauge);
  f("countText", countText);
  f("mainParamName", mainParamName);
  f("mainParamText", mainParamText);
  f("subParamName", subParamName);
  f("subParamText", subParamText);
  f("durationText", durationText);
  f("chargeText", chargeText);
  f("deckLockText", deckLockText);
  f("descriptionText", descriptionText);
  f("priceText", priceText);
  f("boostText", boostText);
  f("boostButton", boostButton);
  f("boostToLimitButton", boostToLimitButton);
  f("closeButton", closeButton);
  f.Function("Close", &BulletBoostWindow::Close);
}

void BulletBoostWindow::OnCreate() {
  closeButton->onClick.Add(this, &BulletBoostWindow::Close);
  illustrationButton->onClick.Add(this,
                                  [this] { illustrationWindow->Show(BulletDataCatalog::I()->GetById(bulletId)); });
  // One hold runs through these three: BeginBoost resets the clock, ContinueBoost is called with
  // the seconds held so far, and EndBoost reports the level reached.
  LongPressButton& hold = *boostButton->longPressButton;
  hold.OnLongPressBegin.Add(this, &BulletBoostWindow::BeginBoost);
  hold.OnPress.Add(this, &BulletBoostWindow::ContinueBoost);
  hold.OnLongPressUp.Add(this, &BulletBoostWindow::EndBoost);
  boostToLimitButton->onClick.Add(this, [this] {
    const int64_t dollars = UserManager::I()->User().dollar();
    // A dollar buys one point of experience, so the sum is the most that the card could reach.
    // With 300 experience and 250 dollars that is 550. If level 4 needs 500 and level 5 needs 700,
    // level 4 is found.
    const auto* reachable = BulletExpCatalog::I()->GetByExpWithLevelLimit(rarity, exp + dollars, levelCap);
    // Asks for the experience at which the level starts, not for the whole sum. In the example
    // that is 500, which costs 200 and leaves 50 dollars that wouldn't have bought another level.
    if (reachable && reachable->level() > level) onBoostToLimit(ExpFor(reachable->level()));
  });
}

void BulletBoostWindow::Show(int32_t newBulletId) {
  const ::BulletData::Item& bullet = BulletDataCatalog::I()->GetById(newBulletId);
  const auto owned = UserData::I()->Bullet->Get(newBulletId);
  const int count = owned ? owned->count() : 0;
  bulletId = newBulletId;
  rarity = bullet.rarity();
  exp = owned ? owned->exp() : 0;
  const auto* reached = BulletExpCatalog::I()->GetByExp(rarity, exp);
  // Both levels start out equal. A difference between them means that a hold has raised something.
  // A card without a matching row counts as level 1.
  level = nowLevel = reached ? reached->level() : 1;
  const auto* step = BulletLimitBreakCatalog::I()->GetByBulletNum(rarity, count);
  // A cap of 0 stands for a card that the player doesn't own. The texts, the gauge and the buttons
  // all go by it.
  levelCap = count > 0 && step ? step->maxbulletlevel() : 0;
  limitBreakCount = count > 0 && step ? step->level() : 0;

  nameText->SetText(BulletDataExt::Name(bullet));
  picture.Load(BulletDataExt::ImagePath(bullet, /*isSmall=*/false), BulletDataExt::DummyImagePath(/*isSmall=*/false));
  rarityFrame->Show(&bullet);
  const auto progress = BulletLimitBreakCatalog::I()->ProgressToNextStep(rarity, count);
  // Without a next step there is nothing to count towards, so the text says that the last limit
  // break is reached.
  countText->SetText(
      progress ? TextOf(TextUIBullet::BULLET_BOOST_WINDOW_REQUIRED_BULLET_NUM, progress->copies, progress->required)
               : TextOf(TextUIBullet::BULLET_BOOST_WINDOW_LIMITBREAK_MAX));
  durationText->SetText(TextOf(TextUIBullet::BULLET_BOOST_WINDOW_DURATION_TIME, bullet.durationtime()));
  chargeText->SetText(TextOf(TextUIBullet::BULLET_BOOST_WINDOW_CHARGE_TIME, bullet.chargetime()));
  deckLockText->SetText(BulletDataExt::DeckLockTimeString(bullet));
  descriptionText->SetText(BulletDataExt::Description(bullet));
  mainParamName->SetText(StatusName(bullet.mainparamtype()));
  subParamName->SetText(StatusName(bullet.subparamtype()));
  // Needs the fields set above. As nowLevel still equals level, the price shown is that of the
  // next level.
  ShowLevel(SlowestStep);
  ShowButtons();
  object->SetActive(true);
}

void BulletBoostWindow::ShowLevel(float gaugeSeconds) const {
  const ::BulletData::Item& bullet = BulletDataCatalog::I()->GetById(bulletId);
  const std::string stars = limitBreakCount > 0 ? fmt::format(" ★{}", limitBreakCount) : "";
  levelText->SetText(levelCap > 0 ? fmt::format("Lv.{}/{}{}", nowLevel, levelCap, stars) : "");
  ShowParam(*mainParamName, *mainParamText, bullet.mainparamtype(), BulletDataExt::GetMainParam(bullet, nowLevel));
  ShowParam(*subParamName, *subParamText, bullet.subparamtype(), BulletDataExt::GetSubParam(bullet, nowLevel));

  // The cap is checked first, as it is 0 for a card not owned and would be divided by. Level 30 of
  // a cap of 40 fills the gauge to 0.75.
  ImageFillAnimation::Start(*levelGauge, levelCap > 0 ? float(nowLevel) / float(levelCap) : 0, gaugeSeconds);
  // Before a hold, the price is that of the next level. During one, it is the sum for the levels
  // raised so far: from level 3 to a nowLevel of 6, it is the experience for level 6 less what the
  // card has.
  const int64_t price = ExpFor(std::max(nowLevel, level + 1)) - exp;
  priceText->SetText(level < levelCap ? FormatValue(price, "#,0") : "");
}

void BulletBoostWindow::ShowButtons() const {
  boostButton->longPressButton->SetInteractable(CanBoost());
  boostToLimitButton->SetInteractable(CanBoost());
  // The order matters. A card not owned has cap 0 and level 1, so it would also pass the test for
  // the highest level and must be caught before it.
  boostText->SetText(TextOf(levelCap == 0              ? TextUIBullet::BULLET_BOOST_BUTTON_UNOWN_BULLET
                            : level >= levelCap        ? TextUIBullet::BULLET_BOOST_BUTTON_LEVEL_MAX
                            : !CanPayFor(nowLevel + 1) ? TextUIBullet::BULLET_BOOST_WINDOW_LACK_OF_DOLLAR
                                                       : TextUIBullet::BULLET_BOOST_BUTTON_HOLD));
}

int64_t BulletBoostWindow::ExpFor(int wantedLevel) const {
  const auto* row = BulletExpCatalog::I()->GetByLevel(wantedLevel);
  return row ? BulletExpExt::GetExp(*row, rarity) : 0;
}

bool BulletBoostWindow::CanPayFor(int wantedLevel) const {
  // Only the missing experience is paid for. What the card has gathered beyond its present level
  // makes the next one cheaper.
  return ExpFor(wantedLevel) - exp <= UserManager::I()->User().dollar();
}

// With 0, the first call of ContinueBoost raises a level without waiting.
void BulletBoostWindow::BeginBoost() { nextStep = 0; }

void BulletBoostWindow::ContinueBoost(float heldSeconds) {
  if (heldSeconds < nextStep || nowLevel >= levelCap) return;
  // The price is reckoned from the card's real experience, so it covers the levels already raised
  // in this hold as well as the next one.
  if (CanPayFor(nowLevel + 1)) {
    ++nowLevel;
    // The wait shrinks with each level raised in this hold: 0.264 seconds after the first, 0.232
    // after the second, and 0.05 from the fifteenth on, where the lower limit takes over.
    const float step = std::max(FastestStep, SlowestStep * std::pow(StepShrinking, float(nowLevel - level)));
    nextStep = heldSeconds + step;
    InterfaceSound::Play(StepSound);
    // The gauge takes as long as the wait for the next level, so it keeps moving from one level to
    // the next.
    ShowLevel(step);
  } else {
    boostText->SetText(TextOf(TextUIBullet::BULLET_BOOST_WINDOW_LACK_OF_DOLLAR));
  }
}

void BulletBoostWindow::EndBoost() {
  // One event covers the whole hold. A hold that raised nothing sends none, so the server isn't
  // asked in vain.
  if (nowLevel > level) onBoost(ExpFor(nowLevel));
}

}  // namespace Qel
