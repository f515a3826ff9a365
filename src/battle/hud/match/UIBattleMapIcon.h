#pragma once

#include "battle/hud/HudParts.h"
#include "ui/framework/widgets/PictureSlot.h"

// The markers of the minimap. The map makes and places them; each keeps its own look.
namespace Qel {

class DroneShared;
class PlayerShared;
class VoiceIconControl;

// A team mate: its face, where it looks, and whether it is being hurt.
class UIBattleMapFriendIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void ChangePlayer(PlayerShared& player);

  float mapAngle = 0;  // by which the map is turned; the icon itself is upright

 private:
  void OnDamage() { damageTimer = damageDuration; }

  Ref<SceneObject> imageIcon;  // for a dead one
  Ref<SceneObject> rootFace;
  PictureSlot imageFace;
  Ref<SceneObject> rootDirection;
  Ref<SceneObject> rootDying;
  Ref<SceneObject> rootDamage;
  float damageDuration = 1;
  Ref<VoiceIconControl> voiceIconControl;

  Ref<PlayerShared> target;
  float damageTimer = 0;
};

// A rival. It shows only as a flash when it fires, as the top player, or while it is marked.
class UIBattleMapOtherTeamPlayerIcon final : public Component {
 public:
  struct IconType {
    bool isDying = false;
    bool isTopPlayer = false;
    bool isMarking = false;
    bool isStealth = false;
  };

  void Fields(FieldVisitor& f) override;
  void Setup(PlayerShared& target);
  void SetIconType(const IconType& type) const;

  bool attackDetectable = false;

 private:
  void OnAttack() const;

  Ref<SceneObject> rootAttackIcon;  // it plays when it is shown
  Ref<SceneObject> imageAttackIcon;
  Ref<SceneObject> rootDyingIcon;
  Ref<SceneObject> rootTopPlayerIcon;
  Ref<SceneObject> rootMarkingIcon;
};

// An enemy or a drone, which flashes when it fires. The map has its templates, but does not give enemies away.
class UIBattleMapEnemyIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(PlayerShared& target);
  void Setup(DroneShared& targetDrone);

 private:
  void OnAttack() const;

  Ref<SceneObject> rootAttackIcon;
};

}  // namespace Qel
