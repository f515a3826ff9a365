#pragma once

#include <vector>

#include "battle/protocol/values/CardState.h"
#include "core/ReactiveProperty.h"
#include "engine/object/Asset.h"
#include "engine/task/Task.h"
#include "render/fx/Fx.h"

namespace BulletData {
class Item;
}

namespace Qel {
class PlayerShared;
class SceneObject;
class Sprite;
}  // namespace Qel

namespace Qel::Battle {

// One of a player's four skill cards: ready, in use while its energy drains, or cooling down while it refills. On the
// server it switches its status effects on and off; on a client it only shows. Its player owns it.
class Card : public Object {
 public:
  static constexpr int32_t SlotCount = 4;
  static constexpr int32_t InvalidCardId = -1;

  // `data` is null for an empty slot.
  Card(PlayerShared& owner, int32_t slotIndex, const ::BulletData::Item* data, int32_t cardLevel);

  void Setup();
  void Update(float deltaTime, bool battleRuleCanUseCard);
  void Emit() { state.SetValue(CardState::InUse); }
  // Does nothing unless this is a copy card that is ready and has copied nothing.
  void CopyCard(const Card& cardToCopy);

  bool IsAvailable() const { return data && state.Value() == CardState::Standby && IsCopyEmittable(); }
  bool IsCopyEmittable() const { return !isCopyFeature || copiedCardId != InvalidCardId; }
  float EnergyRate() const;
  // Whether a use never ends by itself.
  bool IsInfinity() const;
  bool HasBadStatusHealSkill() const;
  // The widest reach among its skills; 0 if none has one.
  float EffectCircleRadius() const;

  // Shows the card's picture in front of the camera. The result may be empty.
  Ref<SceneObject> CreateEmitEffectArtLocal();

  const int32_t slotIndex;
  const ::BulletData::Item* const data;
  int32_t cardLevel;
  ReactiveProperty<CardState> state;
  float energy = 0;  // seconds of use
  bool isSealed = false;
  bool isCopyFeature = false;
  int32_t copiedCardId = InvalidCardId;
  AssetRef<Sprite> sprite;

  Event<int32_t, CardState, CardState> onStateChanged;  // slot, new state, previous state
  Event<int32_t> onEmptyEnergy;                         // slot

 private:
  void OnStateChanged(CardState current, CardState previous);
  // Takes on the skills and the picture of that bullet.
  void Become(const ::BulletData::Item& bullet);
  void LoadCardImage(const std::string& path);
  bool IsShown() const;
  void Show(CardState current);
  void CreateCardEffect();
  // Shows the card's picture above its owner.
  Ref<SceneObject> CreateEmitEffectArtClient();
  Ref<SceneObject> ShowArt(std::string_view path, Ref<SceneObject> parent) const;

  Ref<PlayerShared> owner;
  const ::BulletData::Item* acting = nullptr;  // `data`, or what it has copied
  std::vector<int32_t> skillIds;               // of its status effects, on the server
  Task<> loadingImage;
  Game::Effects fxObjects;
};

}  // namespace Qel::Battle
