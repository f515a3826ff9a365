#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "character/ActorComponent.h"
#include "engine/base/Math.h"
#include "engine/object/Ref.h"
#include "render/fx/IFxPlayer.h"

namespace Qel {

class Collider;
class OutlineController;
class Rigidbody;
class SceneObject;
namespace Game {
struct Fx;
}

// What the animator needs to know of a player in one frame.
struct ActorMotion {
  // The player states that the actor tells apart.
  enum class State { Other, IdleOrWalk, Dash, DashClimb, Dodge, Aim, Reload, GangAction };
  // Of the action settings.
  struct Speeds {
    float walk = 1;
    float aimingWalk = 1;
    float crouchWalk = 1;
    float dash = 1;
    float dodge = 1;
  };

  State state = State::Other;
  bool isKnockOut = false;
  bool isAttack = false;
  bool isCrouch = false;
  bool isReloading = false;  // in the reload state or within the aim state
  bool isOnSlope = false;
  bool isWalkBackward = false;
  float turnAmount = 0;  // degrees in this frame
  float moveMagnitude = 0;
  float steeringRotationSpeed = 0;  // of the dash state
  Vec3 groundPosition;

  // Of the current key input.
  bool isInputWalk = false;
  bool isInputDash = false;
  bool isInputRevolver = false;
  Vec3 worldDirection;

  std::optional<Speeds> speeds;  // empty for an enemy character
};

// Where a player aims.
struct ActorAim {
  // How the local player's body points beside the reticle, from the character settings. Angles are in degrees.
  struct Adjust {
    float yaw = 0;
    float pitch = 0;
    float nearDistanceThreshold = 0;
    float nearDistanceMaxDegree = 0;
  };

  bool useAimIK = false;  // there is a current weapon, and its record asks for it
  bool isBot = false;
  std::optional<Vec3> attackTarget;  // its aim target position
  Vec3 centerPosition;
  Quat attackRotation;  // of the current key input
  Adjust adjust;
};

// What a hit-stop holds back.
struct ActorVelocities {
  Vec3 move;
  Vec3 force;
};

// How a player is outlined when its actor starts.
struct ActorOutline {
  enum class Kind {
    None,      // a server's body, or no battle
    Excluded,  // the local player, the viewed player, and every remote player that is no friend
    Friend,    // a living remote player of the viewed player's team
  };

  Kind kind = Kind::None;
  Color friendColor;
  float friendScale = 1;
};

// What an Actor and its event handlers need of the simulated player that they show. PlayerShared implements it.
class IActorOwner : public IFxPlayer {
 public:
  virtual ActorType ActorRole() const = 0;
  // It stands on the player's own object.
  virtual Ref<Rigidbody> ActorBody() const = 0;
  virtual ActorMotion GetActorMotion() const = 0;
  virtual ActorAim GetActorAim() const = 0;
  // Sets `moveVelocity` and `forceVelocity`, and returns what they were.
  virtual ActorVelocities ExchangeVelocities(const ActorVelocities& next) = 0;
  // Empty without character settings.
  virtual std::optional<float> CharacterHeight() const = 0;
  // It is in a battle that has a battle client.
  virtual bool HasBattleClient() const = 0;
  virtual bool IsSoloInBattle() const = 0;
  // What shows in place of the model while its parts are combined; may be null.
  virtual const Game::Fx* LoadingFx() const { return nullptr; }

  // --- The viewer ---

  // Only the local player has one.
  virtual bool HasCockpit() const = 0;
  // Within the reach of the first weapon, or 100 m without one. Empty without a cockpit that has a HUD.
  virtual std::optional<Vec3> ReticleLookAtPosition() const = 0;
  // Null without a battle, or in a battle without one.
  virtual OutlineController* ActorOutlineController() const = 0;
  virtual ActorOutline InitialOutline() const = 0;

  // --- Motion events ---

  virtual Ref<Collider> GroundCollider() const = 0;
  // Appends one suffix for each active status effect that changes the look of attacks.
  virtual void GetFxAdditionalNames(std::vector<std::string>& names) const = 0;
  // Passes an effect that a motion event has made to the current state.
  virtual void OnEffectPlayed(SceneObject& effect) = 0;
  // Seconds for each voice motion group: Actor::motionGroupLength of them. The player counts them down.
  virtual std::span<float> VoicePlayCooldowns() = 0;

 protected:
  ~IActorOwner() = default;
};

// A spawned object with motion events of its own. Bullet implements it.
class IOwnedByPlayer {
 public:
  // Of the object's own side. Empty when that player has left.
  virtual Ref<IActorOwner> OwningPlayer() const = 0;

 protected:
  ~IOwnedByPlayer() = default;
};

}  // namespace Qel
