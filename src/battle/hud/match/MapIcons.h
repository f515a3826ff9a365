#pragma once

#include "battle/hud/HudParts.h"

// The markers of the minimap. The map makes and places them; each keeps its own look.
namespace Qel {

class PlayerClient;

// A team mate: its face, where it looks, and whether it is being hurt.
class UIBattleMapFriendIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void Setup(PlayerClient& player);
  // In degrees, anticlockwise on the screen.
  void SetDirection(float angle) const;

 private:
  Ref<SceneObject> rootAlive;
  Ref<SceneObject> rootDead;
  PictureSlot imageFace;
  Ref<SceneObject> rootDirection;
  Ref<SceneObject> rootDamage;
  float damageDuration = 1;

  Ref<PlayerClient> target;
  float damageTimer = 0;
};

// A rival. It shows only as a flash when it fires, as the top player, or while it is marked.
class UIBattleMapOtherTeamPlayerIcon final : public Component {
 public:
  struct Marks {
    bool isDying = false;
    bool isTopPlayer = false;
    bool isMarking = false;
    bool isAttackDetectable = false;
  };

  void Fields(FieldVisitor& f) override;
  void Setup(PlayerClient& player);
  void SetMarks(const Marks& marks);

 private:
  Ref<TweenSet> attackFlash;
  Ref<SceneObject> rootDyingIcon;
  Ref<SceneObject> rootTopPlayerIcon;
  Ref<SceneObject> rootMarkingIcon;

  bool isAttackDetectable = false;
};

}  // namespace Qel
