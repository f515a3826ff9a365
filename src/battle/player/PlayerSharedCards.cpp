// A player's four cards.

#include "battle/client/BattleClient.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "core/helpers/Vectors.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {

// Creates the cards from the user's data, fires those that the key asks for and offers the last
// one to players nearby. A list of ids or levels shorter than the slots reads as 0, so each slot
// gets a Card and the index in `cards` matches the slot.
void PlayerShared::SetupCards() {
  const auto at = [](const std::vector<int32_t>& list, int32_t slot) {
    return slot < std::ssize(list) ? list[slot] : 0;
  };
  for (int32_t slot = 0; slot < Battle::Card::SlotCount; ++slot) {
    const ::BulletData::Item* data = BulletDataCatalog::I()->FindById(at(userData.cardIds, slot));
    cards.emplace_back(MakeOwn<Battle::Card>(*this, slot, data, at(userData.cardLevels, slot)))->Setup();
  }
}

void PlayerShared::UpdateCard(const KeyInput& key, float deltaTime) {
  const bool isAllowed = battle->rule->CanUseCard();
  if (ActorRole() == ActorType::Client) {
    // A remote player's cards follow the snapshots, and run on by themselves only when these stop.
    constexpr int32_t LongestSilence = 30;  // frames
    // Both counts are in this player's own frames: 29 frames after the last report the cards still
    // wait, from 30 on they run by themselves.
    if (localTimeCount - lastSyncTime < LongestSilence) return;
    for (const Own<Battle::Card>& card : cards) card->Update(deltaTime, isAllowed);
    return;
  }

  const Battle::Card* lastUsed = nullptr;
  for (const Own<Battle::Card>& card : cards) {
    // One bit for each slot: slot 2 is asked for by the bit of value 4.
    const bool isAsked = key.trgUseCardBitField & (1 << card->slotIndex);
    if (!isAsked || !isAllowed || !CanUseCard() || !card->IsAvailable() || card->isSealed) continue;
    card->Emit();
    ++result.bulletUsedCount;
    lastUsed = card.Get();
  }
  // One offer a frame at most. If slots 0 and 3 fire together, the others are offered only the
  // card of slot 3.
  if (lastUsed) OfferCardForCopying(*lastUsed);
  for (const Own<Battle::Card>& card : cards) {
    card->Update(deltaTime, isAllowed);
    // A press lasts some seconds, and mustn't start a quick card a second time.
    if (card->state.Value() == CardState::CoolTime) localTempKey.useCardTimeCounts[card->slotIndex] = 0;
  }
}

void PlayerShared::OfferCardForCopying(const Battle::Card& used) const {
  const auto offer = [&](const auto& players) {
    for (const auto& other : players) {
      if (other->GetObjectId() == GetObjectId() || other->IsEnemy()) continue;
      if (IsDistanceGreater(other->GetOwnerPosition(), GetOwnerPosition(), BattleParams().card.copyDistance)) continue;
      for (const Own<Battle::Card>& card : other->cards) card->CopyCard(used);
    }
  };
  // The server offers to its own list and is done. A client goes through its list and then the
  // local player, which it holds in a separate, possibly null, reference.
  if (IsServerObject()) return offer(battle->battleServer->players);
  offer(battle->battleClient->players);
  if (battle->battleClient->localPlayer) offer(std::array{battle->battleClient->localPlayer});
}

}  // namespace Qel
