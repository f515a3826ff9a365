/*
 * Stands in for the battle's player as the owner of an actor. Tests write the public fields, and
 * the actor reads them back through the IActorOwner methods, so a change to motion or aim is seen
 * the next time the actor asks. Whatever has no field answers with nothing: no height, no cockpit,
 * no outline, no ground.
 */
#pragma once

#include <array>

#include "actor/Actor.h"
#include "actor/IActorOwner.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

// A player without a battle, whose answers the test sets.
class TestPlayer : public Component, public IActorOwner {
 public:
  // The role is set before the player is returned, so an actor set up afterwards finds the right
  // one.
  static Ref<TestPlayer> Create(ActorType role) {
    const Ref<SceneObject> root = SceneObject::Create("Player");
    // There is no ground to stand on, so gravity would pull the player down during a test.
    root->Add<Rigidbody>()->useGravity = false;
    const Ref<TestPlayer> player = root->Add<TestPlayer>();
    player->role = role;
    return player;
  }

  bool IsCockpitTargetPlayerLocal() const override { return false; }
  ActorType ActorRole() const override { return role; }
  Ref<Rigidbody> ActorBody() const override { return object->Get<Rigidbody>(); }
  ActorMotion GetActorMotion() const override { return motion; }
  ActorAim GetActorAim() const override { return aim; }
  // Stores the new velocities and returns the old ones in one step, which lets the caller give
  // them back later.
  ActorVelocities ExchangeVelocities(const ActorVelocities& next) override { return std::exchange(velocities, next); }
  std::optional<float> CharacterHeight() const override { return std::nullopt; }
  bool HasBattleClient() const override { return role != ActorType::Server; }
  bool IsSoloInBattle() const override { return false; }
  bool HasCockpit() const override { return false; }
  std::optional<Vec3> ReticleLookAtPosition() const override { return std::nullopt; }
  OutlineController* ActorOutlineController() const override { return nullptr; }
  ActorOutline InitialOutline() const override { return {}; }
  Ref<Collider> GroundCollider() const override { return nullptr; }
  void GetFxAdditionalNames(std::vector<std::string>&) const override {}
  void OnEffectPlayed(SceneObject&) override {}
  // A view into the player's own array, valid as long as the player lives. Writes through it stay
  // for the next call.
  std::span<float> VoicePlayCooldowns() override { return cooldowns; }

  ActorType role = ActorType::Server;
  ActorMotion motion;
  ActorAim aim;
  ActorVelocities velocities;
  std::array<float, Actor::motionGroupLength> cooldowns{};
};

}  // namespace Qel
