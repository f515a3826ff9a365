#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/task/Task.h"

namespace Qel {

class PlayableDirector;
class Text;
namespace Battle {
struct UserContext;
}

// The comic frame around the victory scene: the title comes in when the cover has gone, then the decorations, and the
// MVP's name plate at a time of its own. The last two play by themselves while their objects are active.
class UIBattleResult final : public Component {
 public:
  static constexpr float DefaultMvpNameShowTiming = 5;

  void Fields(FieldVisitor& f) override;
  // Hides the parts, and starts the two clocks. The caller then activates the view.
  void Setup(const Battle::UserContext& mvp, float fadeInTime, float mvpNameShowTiming);

 private:
  Task<> PlayTitle(float fadeInTime);
  Task<> PlayMvpName(float seconds);

  Ref<PlayableDirector> playableResultAnimationIn;
  Ref<SceneObject> playableComicParts;
  Ref<PlayableDirector> playableMvpPlayerName;
  Ref<SceneObject> animationAnchorCenter;
  Ref<SceneObject> animationAnchorTop;
  Ref<SceneObject> animationAnchorBottom;
  Ref<Text> textMvpPlayerName;
};

}  // namespace Qel
