/*
 * Runs one skill card through ready, in use and cooling down, and lets a copy card act as another
 * card for one use. Update moves the energy and changes `state`; the change comes back through
 * OnStateChanged, which switches status effects on the server or plays effects and sounds on a
 * client. Become sets what the card acts as, and is called at setup, on copying and when a copy
 * ends. `data` stays the card's own row throughout, while `acting` may point at the copied one.
 */
#include "battle/status/Card.h"

#include "actor/Actor.h"
#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/StatusKinds.h"
#include "battle/status/StatusSettings.h"
#include "engine/effects/SpriteRenderer.h"
#include "engine/render/Camera.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletSkill.pb.h"
#include "render/effects/DestroyTimer.h"
#include "render/effects/EffectManager.h"

namespace Qel::Battle {

namespace {

using Id = Game::Skill::Id;

// All empty for a card without a skill row.
std::array<BulletSkillExt::Slot, 5> SkillsOf(const ::BulletData::Item* bullet) {
  const ::BulletSkill::Item* row = bullet ? BulletSkillCatalog::I()->FindById(bullet->skillid()) : nullptr;
  return row ? BulletSkillExt::Slots(*row) : std::array<BulletSkillExt::Slot, 5>{};
}

bool HasSkill(const ::BulletData::Item* bullet, Id type) {
  return std::ranges::count(SkillsOf(bullet), static_cast<int>(type), &BulletSkillExt::Slot::skillId) > 0;
}

}  // namespace

Card::Card(PlayerShared& owner, int32_t slotIndex, const ::BulletData::Item* data, int32_t cardLevel)
    : slotIndex(slotIndex), data(data), cardLevel(cardLevel), owner(&owner) {}

void Card::Setup() {
  // An empty slot stays without a subscription and with a null `acting`, which SkillsOf accepts.
  if (!data) return;
  isCopyFeature = HasSkill(data, Id::Copy);
  energy = float(data->durationtime());
  state.ValueChangedWithPrevious.Add(this, &Card::OnStateChanged);
  Become(*data);
}

// IsInfinity also covers an empty slot and a duration of 0, so the division is reached only with a
// real duration.
float Card::EnergyRate() const { return IsInfinity() ? 1 : energy / float(data->durationtime()); }

bool Card::IsInfinity() const { return !data || data->durationtime() < 1; }

// Asks `acting`, so a copy card answers for the card it has copied.
bool Card::HasBadStatusHealSkill() const { return HasSkill(acting, Id::BadStatusHeal); }

float Card::EffectCircleRadius() const {
  float radius = 0;
  // The qualified name is needed because this member hides the free function of the same name.
  for (const auto& [skillId, params] : SkillsOf(acting))
    radius = std::max(radius, Battle::EffectCircleRadius(Id(skillId), params));
  return radius;
}

void Card::Update(float deltaTime, bool battleRuleCanUseCard) {
  if (!data) return;
  // Taken from the card's own row, so a copy card keeps its own duration while it acts as another.
  const auto duration = float(data->durationtime());
  if (state.Value() == CardState::CoolTime && battleRuleCanUseCard) {
    // Refills the whole duration within the charge time: with a duration of 10 and a charge time
    // of 20, each second adds 0.5. A charge time below 1 refills at once.
    energy += data->chargetime() < 1 ? duration : duration / float(data->chargetime()) * deltaTime;
    if (energy < duration) return;
    energy = duration;
    state.SetValue(CardState::Standby);
  } else if (state.Value() == CardState::InUse && !IsInfinity() && (energy -= deltaTime) < 0) {
    // Drops the overshoot, so that the refill starts from exactly 0. The state changes before the
    // event fires, so its listeners already find the card cooling down.
    energy = 0;
    state.SetValue(CardState::CoolTime);
    onEmptyEnergy(slotIndex);
  }
}

void Card::CopyCard(const Card& cardToCopy) {
  if (!isCopyFeature || state.Value() != CardState::Standby || copiedCardId != InvalidCardId) return;
  // Another copy card can't be copied, even while it acts as something else.
  if (!cardToCopy.data || cardToCopy.isCopyFeature) return;
  // Played before Become, while `acting` and `sprite` still belong to the copy card, so its own
  // look is shown.
  if (IsShown()) {
    CreateCardEffect();
    owner->IsLocalPlayer() ? CreateEmitEffectArtLocal() : CreateEmitEffectArtClient();
  }
  // From here on IsCopyEmittable holds, and a second copy is refused until the cool-down clears
  // the id.
  copiedCardId = cardToCopy.data->id();
  Become(*cardToCopy.data);
}

void Card::OnStateChanged(CardState current, CardState previous) {
  if (current == previous) return;
  onStateChanged(slotIndex, current, previous);
  // The owner's type tells the server from a client.
  if (const Ref<PlayerServer> server = owner.As<PlayerServer>()) {
    for (const int32_t createId : skillIds) {
      // The effect may have been removed from the player in the meantime, so a missing one is
      // skipped.
      const StatusEffect* skill = server->statusEffects.FindByCreateId(createId);
      if (skill) SwitchStatusEffect(*server, createId, current == CardState::InUse && CanEmit(skill->type, *server));
    }
  } else if (IsShown()) {
    Show(current);
  }

  // A copy lasts for one use. The card turns back only after the code above has dealt with the
  // copied skills, because Become replaces `skillIds`.
  if (current != CardState::CoolTime || !isCopyFeature) return;
  copiedCardId = InvalidCardId;
  Become(*data);
}

void Card::Become(const ::BulletData::Item& bullet) {
  acting = &bullet;
  const Ref<PlayerServer> server = owner.As<PlayerServer>();
  if (!server) {
    // Clients have no status effects to manage here, so only the picture changes.
    LoadCardImage(BulletDataExt::ImagePath(bullet, /*isSmall=*/false));
    return;
  }

  // Removes the effects of the previous form first, and empties the list for the new ids.
  for (const int32_t createId : std::exchange(skillIds, {})) server->statusEffects.Remove(createId);
  for (const auto& [skillId, params] : SkillsOf(&bullet)) {
    if (!HasKind(Id(skillId))) continue;
    StatusEffect skill = MakeStatusEffect(*server, Id(skillId), StatusEffect::Infinite);
    // Added switched off and without an end of its own; OnStateChanged enables it while the card
    // is in use.
    skill.enable = false;
    skill.slotIndex = slotIndex;
    skill.SetParams(params);
    // The id is how OnStateChanged and the next Become find this effect again.
    skillIds.push_back(skill.createId);
    server->statusEffects.Add(skill);
  }
}

// --- What the clients show ---

void Card::LoadCardImage(const std::string& path) {
  // Otherwise an earlier load that finishes late could put the old picture back over the new one.
  loadingImage.Cancel();
  const std::string dummyPath(BulletDataExt::DummyImagePath(/*isSmall=*/false));
  loadingImage =
      ResourceManager::I()->GetOrLoadAsset<Sprite>(path, "png", this, [this, dummyPath](AssetRef<Sprite> image) {
        // A failed load falls back to the dummy picture.
        sprite = image ? image : ResourceManager::I()->GetAsset<Sprite>(dummyPath);
      });
}

bool Card::IsShown() const {
  // This isn't the same test as IsLocalPlayer, which CopyCard and Show still ask after this one
  // has passed.
  return owner->IsClient() && !owner->IsPlayerClientAndLocalPlayer() && !owner->battle->IsResultStarted();
}

void Card::Show(CardState current) {
  // Every change of state ends the effects kept from the last one, so they don't pile up.
  Game::Fx::Stop(fxObjects, /*moveSceneRoot=*/false);
  if (current == CardState::InUse) {
    CreateCardEffect();
    // Skipped for the player whose cockpit view is shown locally; the card's own effects still
    // play.
    if (!owner->IsCockpitTargetPlayerLocal()) CreateEmitEffectArtClient();
  } else if (owner->IsLocalPlayer()) {
    SoundManager::I()->PlaySe(current == CardState::CoolTime ? "Sound/SE/Battle/se_battle_bullet_end01"
                                                             : "Sound/SE/Battle/se_battle_bullet_available01");
  }
}

void Card::CreateCardEffect() {
  // Looked up by the acting card, so a copy in use shows the copied card's effects.
  const CardSettings::Entry* look = CardSettings::GetById(acting->id());
  if (!look) return;
  for (const Game::ActorFx& fx : look->fx) {
    // An effect with a timer ends by itself and may be reused, so the card doesn't keep it.
    for (const Ref<SceneObject>& made : fx.Play(owner->actor.Get(), /*selfManageFx=*/false)) {
      if (!made->Get<DestroyTimer>()) fxObjects.push_back(made);
    }
  }
}

Ref<SceneObject> Card::ShowArt(std::string_view path, Ref<SceneObject> parent) const {
  const Ref<SceneObject> art = EffectManager::I()->CreateEffect(
      {.path = path, .position = parent->Position(), .rotation = parent->Rotation(), .parent = parent});
  if (const Ref<SpriteRenderer> picture = art ? art->GetInChildren<SpriteRenderer>() : nullptr) {
    // The picture may still be loading, so the dummy stands in for it.
    picture->sprite =
        sprite ? sprite : ResourceManager::I()->GetAsset<Sprite>(BulletDataExt::DummyImagePath(/*isSmall=*/false));
  }
  return art;
}

Ref<SceneObject> Card::CreateEmitEffectArtClient() {
  return ShowArt(EffectManager::FxCardEmitPlayerClient, owner->object);
}

Ref<SceneObject> Card::CreateEmitEffectArtLocal() {
  // With the camera as its parent, the picture moves along with the view.
  return ShowArt(EffectManager::FxCardEmitLocalPlayer, GameManager::I()->mainCamera->object);
}

}  // namespace Qel::Battle
