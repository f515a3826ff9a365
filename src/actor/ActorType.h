#pragma once

namespace Qel {

// The role of the player that an actor shows.
enum class ActorType { None, Local, Client, Server };

// A component on a character model that is told when its battle player has been set up.
class IActorComponent {
 public:
  virtual void OnSetupComplete(ActorType actorType) = 0;

 protected:
  ~IActorComponent() = default;
};

// A component on a character model that is told when the model is ready: after the parts are combined.
class IDelayedActorComponent {
 public:
  virtual void OnDelayedSetupComplete(ActorType actorType) = 0;

 protected:
  ~IDelayedActorComponent() = default;
};

}  // namespace Qel
