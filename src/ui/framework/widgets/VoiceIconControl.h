#pragma once

#include "engine/scene/Component.h"

namespace Qel {

// Shows how one member of the player's team takes part in the voice chat. Nothing shows while they aren't in the
// channel. A template names only the pictures that it has. One without `muted` shows who speaks, whether the player
// hears them or not.
class VoiceIconControl final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // 0 for nobody.
  void Initialize(int64_t userId);
  void InitializeUserIdSelf();
  void Reset() { Initialize(0); }

 private:
  void Follow();
  void Show() const;

  Ref<SceneObject> quiet;
  Ref<SceneObject> speaking;
  Ref<SceneObject> muted;  // here, or by themselves if it is the player

  int64_t voiceUserId = 0;
  bool speaks = false;
  bool isFollowing = false;
};

}  // namespace Qel
