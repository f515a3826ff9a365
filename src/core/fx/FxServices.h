#pragma once

#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/object/Ref.h"

// What the effect definitions need of the folders that the core library can't see.
namespace Qel {

class SceneObject;

// Whose effect it is: a player of the battle.
class IFxPlayer {
 public:
  // It is this device's player, and the one that the cockpit shows.
  virtual bool IsCockpitTargetPlayerLocal() const = 0;

 protected:
  ~IFxPlayer() = default;
};

// One effect to be made.
struct EffectOrder {
  std::string path;  // of a template that is loaded
  Vec3 position;     // these two in the world, whatever the parent
  Quat rotation;
  Vec3 scale{1, 1, 1};  // times the template's own
  Ref<SceneObject> parent;
  bool selfManage = false;  // a fresh instance, which is the caller's and is never used again
};

// The manager that makes effects. Implementing this is enough to be called; without one, none is made.
class IEffectSpawner {
 public:
  // Empty if it makes none. `player` may be null.
  virtual Ref<SceneObject> CreatePlayerEffect(const IFxPlayer* player, const EffectOrder& order) = 0;

 protected:
  ~IEffectSpawner() = default;
};

// The manager that plays the effects' sounds, found in the same way.
class IFxSounds {
 public:
  // Once, from that place, on the mixer that fits the path.
  virtual void PlayFxSound(std::string_view path, const Vec3& position) = 0;

 protected:
  ~IFxSounds() = default;
};

}  // namespace Qel
