// Binding the local player to the HUD and the deck.

#include "actor/Actor.h"
#include "actor/events/MotionEffect.h"
#include "audio/SoundManager.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/hud/match/UIBattleFallingMoney.h"
#include "battle/loot/TreasureChest.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/Card.h"
#include "battle/weapons/GangSkill.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {
namespace {

constexpr float CardRequestSeconds = 3;  // the keys ask for a card for this long

// The streaks of a dash, which shift to the side that the player steers to.
void SetupDashLine(PlayerShared& player) {
  // Makes 6 units per degree, so a steering speed of 90 shifts the streaks by 540.
  constexpr float ShiftPerDegree = 540.0f / 90;
  const Ref<MotionEffect> effects = player.actor->object->Get<MotionEffect>();
  if (!effects) return;
  effects->SetEnabled(true);
  effects->CreateEffectsGroup(MotionEffect::CreationGroup::DashLine);
  MotionEffect::EffectWrapper* line = effects->GetUniqueEffect(MotionEffect::UniqueTag::DashLine);
  // The effect may not exist, and then the dash has no streaks to move.
  if (!line) return;
  line->CustomUpdateEvent.Add(&player, [line, &player] {
    line->EffectObject->SetLocalPosition({player.States().dash.steeringRotationSpeed * ShiftPerDegree, 0, 0});
  });
}

}  // namespace

// Has to run after SetupPad, because it connects the pad to the deck. The handlers look up
// targetPlayer when they fire, so they act on the player of that moment.
Task<> CockpitBattle::SetupDeck() {
  uiBattleDeck = co_await RegisterView<UIBattleDeck>("UI/Battle/UIBattleDeck");
  UIBattleDeck& deck = *uiBattleDeck;
  deck.SetEnable(false, UI::DisableFlag::BattleState);
  uiBattleVirtualPad->OnDeckDisableLongTouch.Add(&deck, &UIBattleDeck::SetBulletDeckByTouch);

  // Sets a time rather than a single press, so the request stays open if the card can't be used at
  // once. A slot out of range throws in `at`.
  deck.onUseCard.Add(
      this, [this](int32_t slot) { targetPlayer->localTempKey.useCardTimeCounts.at(slot) = CardRequestSeconds; });
  deck.onPressAccepted.Add(this, [this] {
    if (fxFieldArea) fxFieldArea->ResetParameter(/*hide=*/true);
  });
  deck.onCardRangeChanged.Add(this, &CockpitBattle::ShowCardRange);
  deck.onPointerDownGangSkill.Add(this, [this] {
    if (!fxFieldArea || !targetPlayer->status.gangSkill) return;
    ShowGangSkillRange(true);
    targetPlayer->status.gangSkill->ViewArea(*fxFieldArea);
  });
  deck.onDragGangSkill.Add(this, &CockpitBattle::ShowGangSkillRange);
  deck.onPointerUpGangSkill.Add(this, [this](bool isUsed) {
    // The range is hidden whether or not the skill was used. The skill itself is requested only if
    // the player can attack and has none reserved yet.
    ShowGangSkillRange(false);
    if (isUsed && targetPlayer->CanAttack() && !targetPlayer->localTempKey.reserveGangSkill) {
      targetPlayer->localTempKey.GangSkill(*targetPlayer);
    }
  });
}

// Needs the views of SetupHud and SetupDeck, and a target player.
void CockpitBattle::BindHud() {
  uiBattleHud->ChangePlayer(targetPlayer);
  uiBattleDeck->Setup(targetPlayer, uiBattleVirtualPad);
  targetPlayer->status.gold.ValueChangedWithPrevious.Add(this, &CockpitBattle::OnPlayerGoldChanged);
  SetupDashLine(*targetPlayer);
}

void CockpitBattle::ShowGangSkillRange(bool isShown) const {
  if (fxFieldArea) fxFieldArea->SetEnable(isShown, UI::DisableFlag::Cockpit, FxFieldArea::Category::GangSkill);
}

void CockpitBattle::ShowCardRange(int32_t slot) const {
  if (!fxFieldArea) return;
  const Battle::Card* card = targetPlayer ? targetPlayer->GetCard(slot) : nullptr;
  // An empty slot counts as radius 0, so the same call that shows a card's circle also hides it.
  const float radius = card ? card->EffectCircleRadius() : 0;
  fxFieldArea->SetEnable(radius > 0, UI::DisableFlag::Cockpit, FxFieldArea::Category::BulletSkill);
  if (radius <= 0) return;
  // The reset comes before the position and the circle, so that nothing of the area shown before
  // is left in them.
  fxFieldArea->ResetParameter(/*hide=*/true);
  fxFieldArea->SetLocalPosition(FxFieldArea::HomePosition);
  fxFieldArea->SetCircle(radius);
}

void CockpitBattle::OnPlayerGoldChanged(int32_t gold, int32_t previous) {
  if (uiBattleFallingMoney) uiBattleFallingMoney->currentValue = gold;
  const int32_t gain = gold - previous;
  // A loss changes only the amount in the falling money: from 500 to 300 the gain is -200, and
  // neither popup nor sound follows.
  if (gain <= 0 || !uiFloatRoot || !battle->rule->CanGetGold()) return;
  UIFloatGetMoney::Spawn(*uiFloatRoot, *targetPlayer, gain);

  const BattleParamSettings::Common& common = BattleParams().common;
  // The popup above comes with each gain, but the sound is held back, so that a quick row of coins
  // doesn't pile up sounds.
  if (battle->Time() - lastGetMoneySePlayedTime < common.getMoneySeInterval) return;
  lastGetMoneySePlayedTime = battle->Time();
  // Takes the first entry that the gain reaches, so the list must run from the highest threshold
  // down. With 100, 10 and 1, a gain of 50 finds 10; in rising order it would stop at 1.
  const auto sound =
      std::ranges::find_if(common.getMoneySe, [gain](const auto& entry) { return entry.threshold <= gain; });
  if (sound != common.getMoneySe.end()) SoundManager::I()->PlaySe(sound->seFilePath, targetPlayer->CenterPosition());
}

void CockpitBattle::OnTreasureChestDamage(TreasureChestClient& chest) {
  if (!battle->rule->CanGiveDamage()) return;  // a hit while the players gather doesn't hurt the chest
  // Damage to an ordinary chest is not announced.
  if (uiBattleAnnounce && chest.IsGreatTreasureChest()) uiBattleAnnounce->RequestMessageGreatTreasureChestDamage();
}

}  // namespace Qel
