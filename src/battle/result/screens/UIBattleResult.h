#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

class Text;
namespace Battle {
struct UserContext;
}

// The comic frame around the victory scene. Its title and its decorations play by themselves while it is active; the
// MVP's name plate comes in later.
class UIBattleResult final : public Component {
 public:
  static constexpr float DefaultMvpNameShowTiming = 5;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // Shows the view. A timing of 0 means the default.
  void Setup(const Battle::UserContext& mvp, float mvpNameShowTiming);

 private:
  Ref<SceneObject> mvpPlayerName;
  Ref<Text> textMvpPlayerName;
  Ref<Text> textMvpGold;

  float secondsUntilName = DefaultMvpNameShowTiming;
};

}  // namespace Qel
