#pragma once

#include "battle/hud/match/MatchView.h"

namespace Qel {

class RectTransform;

// The panel that lies over the opening flights and the bus ride: the stage, the rules, the music, the viewed player's
// team and the battle's wanted player.
class UIBattleGreeting final : public MatchView {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  struct TeamSlot {
    void Fields(FieldVisitor& f);

    Ref<SceneObject> root;
    PictureSlot face;
    Ref<Text> name;
    Ref<PlayerShared> player;
  };

  void ShowStage();
  void ShowWantedPlayer();
  void ShowTeam();
  void ShowCounts();
  void ScrollRules() const;

  Ref<SceneObject> rootFlight;  // what makes way for the map when the buses leave
  Ref<Text> textStageName;
  Ref<Text> textStageSubTitle;
  Ref<Text> textSystem;
  Ref<Text> textMusicTelop;
  std::vector<Ref<RectTransform>> textRules;  // side by side, of one width
  float textRuleMarqueeSpeed = -160;
  std::vector<TeamSlot> teamSlots;
  Ref<SceneObject> rootWanted;
  Ref<Text> textUserName;
  PictureSlot imageWanted;
  PictureSlot imageRankIcon;

  bool isStageShown = false;
  std::pair<int32_t, int32_t> shownCounts{-1, -1};  // seconds and players
};

}  // namespace Qel
