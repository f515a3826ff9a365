#pragma once

namespace Qel {

// The role of the player that an actor shows.
enum class ActorType { None, Local, Client, Server };

// A component of a character's model that is told when the battle has set up its player and actor.
class IActorComponent {
 public:
  virtual void OnSetupComplete(ActorType actorType) = 0;

 protected:
  ~IActorComponent() = default;
};

// A component of a character's model that is told when the model's parts have been combined.
class IDelayedActorComponent {
 public:
  virtual void OnDelayedSetupComplete(ActorType actorType) = 0;

 protected:
  ~IDelayedActorComponent() = default;
};

}  // namespace Qel
