#pragma once

#include <vector>

#include "audio/SoundDefine.h"
#include "core/game/CharacterRecord.h"
#include "engine/scene/Component.h"
#include "proto/Forward.h"

namespace Qel {

class ActorPlayer;
class PlayableDirector;

// The stage of a draw, with a living gang member on it. Its timeline films the build-up, tells the member what to do,
// and holds its last picture. The screen that has loaded it destroys its object.
class GachaStage final : public Component {
 public:
  // Where a gang has its stage, such as &Game::CharacterRecord::GangGachaResultObjectPath.
  using PathOf = std::string (Game::CharacterRecord::*)() const;
  // Null if the gang has none. The member is missing if it can't be shown.
  static Task<Ref<GachaStage>> Load(PathOf path, ::common::Character character);

  void Fields(FieldVisitor& f) override;

  // Ends with the film.
  Task<> Play() const;
  // Goes to the film's last picture.
  void Skip() const;
  void Say(SoundDefine::VoiceGroupId line) const;
  void Cheer();

  // --- Of a draw of cards ---

  // Shows the props of this level of the build-up, from 1.
  void SetLevel(int newLevel);
  // A card's bullet hits the ground after FallSeconds.
  void DropBullet() const;
  static constexpr float FallSeconds = 0.4f;

 private:
  void OnDisable() override;

  // The timeline calls these, and Cheer.
  void Walk();
  void Fly();
  void Land();
  void Pose();

  Ref<PlayableDirector> film;
  Ref<SceneObject> mark;                 // where the member stands
  Ref<SceneObject> landing;              // where the bullets hit the ground
  std::vector<Ref<SceneObject>> levels;  // the props of each

  Ref<ActorPlayer> member;
  int level = 1;
};

}  // namespace Qel
