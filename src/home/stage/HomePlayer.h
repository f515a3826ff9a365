#pragma once

#include "audio/SoundDefine.h"
#include "core/game/Character.h"
#include "engine/object/Event.h"
#include "engine/scene/Component.h"
#include "home/stage/HomeGangSettings.h"
#include "proto/Forward.h"
#include "render/fx/Fx.h"

namespace Qel {

class ActorPlayer;
class CharacterVoicePlayer;

// One user's gang on the lobby's street. It builds the gang's model, and puts it in its place. HomeGangManager makes
// one for each member of the player's team.
class HomePlayer final : public Component {
 public:
  // Shows this gang in this costume. While that loads, an effect takes the place of the model before, which comes back
  // if there is none for the new gang. The newest call wins. Returns whether this call has replaced the model; it then
  // stands in its idle. Fails for a record without a costume.
  Task<bool> ChangeActorAsync(::common::Character next);

  // Its place's own idle.
  void Idle() const;
  // The own gang reacts, unless it is busy with the last time.
  void OnTouched();
  // Ends when the gang idles again. An emote that the tables or the gang lack does nothing.
  Task<> PlayEmotion(int32_t battleEmotionId) const;
  void PlayHomeLoginVoice() const;
  void Say(SoundDefine::VoiceGroupId line) const;
  // Null while there is no model.
  Ref<CharacterVoicePlayer> Voice() const;

  int64_t userId = 0;
  HomeLobbyPlace place = HomeLobbyPlace::CENTER;
  Game::Character character;
  Ref<ActorPlayer> actor;  // null until its first model is ready

  Event<int> OnStartTouchReaction;  // with the reaction's number, which SendHomeReaction takes

 private:
  void OnEnable() override { Idle(); }  // a pause has reset the animator
  Task<bool> Change(Game::Character next);
  void HideActor();
  void ShowActor();
  void StandInPlace() const;

  int changeCount = 0;
  Ref<SceneObject> loadingEffect;  // in the gang's place
};

}  // namespace Qel
