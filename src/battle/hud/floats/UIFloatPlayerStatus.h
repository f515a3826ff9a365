#pragma once

#include "battle/hud/floats/UIFloatWidgets.h"

namespace Qel {

class UIFloatChatBalloon;
class VoiceIconControl;

// A player's name, level, life and gold. Team mates always have theirs, and rivals for a while after the viewed player
// has hit them. The HUD embeds one more, which stands in for the viewed player's own while the reticle shows.
class UIFloatPlayerStatus final : public UIFloatWidget {
 public:
  void Fields(FieldVisitor& f) override;
  // For a float, which follows its player and decides by itself whether it shows.
  void Setup(PlayerShared& shown);
  void SetupEmbedded(PlayerShared& shown);
  void UpdateMethod(const Cockpit& viewer) override;

 private:
  // For the viewed player's own float.
  struct LocalPlayerOnly {
    void Fields(FieldVisitor& f);

    float worldPositionOffsetHeightRate = 0;  // it sits at this share of the player's height
    Vec2 uiPositionOffset;
    Ref<SceneObject> rootGoldRank;  // the top player's mark, which team mates get too
  };

  bool IsVisibleTo(const Cockpit& viewer) const;
  void ApplyLevel();
  void ApplyHp(float rate) const;
  void ApplyTeamColors(const Cockpit& viewer) const;
  void ApplyOffsets(const Cockpit& viewer) const;
  void ShowTeamMembers(const Cockpit& viewer) const;
  void ShowChat(const Cockpit& viewer);

  Ref<Text> textPlayerName;
  Color colorFriendName, colorEnemyName;
  Color colorFriendNameOutline, colorEnemyNameOutline;  // a clear colour switches the outline off
  float nameOutlineWidth = 5;
  NumberText textGold;
  NumberText textLevel;
  Ref<TweenSet> animLevelUp;
  Ref<FillableGraphic> imageHpGauge;  // up to the damage stop point
  Color colorFriendHpGauge, colorEnemyHpGauge;
  Ref<FillableGraphic> imageShieldGauge;  // all of the life, behind it
  Color colorFriendShieldGauge, colorEnemyShieldGauge;
  Ref<TweenSet> animShieldBreak;
  float hpAnimationDuration = 0.1f;
  float goldAnimationDuration = 0.5f;
  LocalPlayerOnly localPlayerOnly;
  Ref<VoiceIconControl> voiceIconControl;
  Ref<SceneObject> rootEnemyTeamMember;  // a mark for each team mate
  Color colorEnemyTeamMemberAlive, colorEnemyTeamMemberDead;

  Ref<PlayerShared> player;
  bool manageSelf = false;
  AnimationValue hpAnimation;
  AnimationValue goldAnimation;
  size_t messageLogNum = 0;
  Ref<UIFloatChatBalloon> prevBalloon;
};

}  // namespace Qel
