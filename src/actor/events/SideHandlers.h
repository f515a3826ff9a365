#pragma once

#include "actor/events/TimelineEventHandler.h"

// The event handlers of the two sides of a battle, for players, spawned objects and weapon models.
namespace Qel {

// Keeps the events that drive the game, and drops effects, sounds and voices.
class TimelineEventHandlerPlayerServer : public TimelineEventHandler {
 public:
  Ref<SceneObject> SendEffect(Ref<SceneObject>, std::string_view, const HeroPosEvent&) override { return nullptr; }
  void SendSE(std::string_view) override {}
  void SendSE(Ref<SceneObject>, const HeroSoundEvent&) override {}
  void SendVoice(Ref<SceneObject>, const HeroSoundEvent&) override {}
  void SendAnimatorStateChanged(int32_t, int32_t, int) override {}

 private:
  bool HasVoice() const override { return false; }
};

// Adds what only a viewer needs: the status effects' variants of effects, effects that fly to the reticle, and looping
// sounds that follow the character.
class TimelineEventHandlerPlayerClient : public TimelineEventHandler {
 public:
  void FrameStep() override;
  Ref<SceneObject> SendEffect(Ref<SceneObject> base, std::string_view baseName, const HeroPosEvent& event) override;
  using TimelineEventHandler::CreateEffect;

 protected:
  Ref<SceneObject> CreateEffect(const EffectOrder& order) override;

 private:
  void OnEffectMade(SceneObject& effect);
};

// These two stand in the templates of spawned objects. Their owner is the player who has spawned the object.
class TimelineEventHandlerBulletServer : public TimelineEventHandlerPlayerServer {
 private:
  Ref<IActorOwner> Owner() const override;
};
class TimelineEventHandlerBulletClient : public TimelineEventHandlerPlayerClient {
 private:
  Ref<IActorOwner> Owner() const override;
};

// An actor adds these to its weapons that have animators. Nobody listens to them, so a weapon's clips only present.
class TimelineEventHandlerWeaponServer : public TimelineEventHandlerPlayerServer {};
class TimelineEventHandlerWeaponClient : public TimelineEventHandlerPlayerClient {};

}  // namespace Qel
