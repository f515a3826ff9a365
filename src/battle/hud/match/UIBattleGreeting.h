#pragma once

#include "battle/hud/match/MatchView.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class RectTransform;

// The panel that lies over the opening flights and the bus ride: the stage, the rules, the music, the viewed player's
// team, the battle's wanted player, and how many ride the buses.
class UIBattleGreeting final : public MatchView {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // The stage and the music. `battle` is set.
  void Setup() const;
  void SetupWantedPlayer();

 private:
  struct TeamSlot {
    void Fields(FieldVisitor& f);

    Ref<SceneObject> root;
    PictureSlot imageCharaFaceIcon;
    Ref<Text> textPlayerName;
    Ref<PlayerShared> player;
  };

  void OnCreate() override;
  void ShowTeam();
  // How much cash earns the viewed player a place.
  void ApplyTimeOfGreeting(float secondsLeft);
  void ShowRiders();
  void ScrollRules() const;
  void ScrollMusicTelop() const;

  Ref<SceneObject> rootFlight;  // what makes way for the map when the buses leave
  Ref<Text> textStageName;
  Ref<Text> textStageSubTitle;
  Ref<Text> textSystem;
  Ref<SceneObject> rootRideBus;
  NumberText textRideBusPlayerNum;
  NumberText textRideBusPlayerNumMax;
  std::vector<Ref<RectTransform>> textRules;  // side by side, of one width
  float textRuleMarqueeSpeed = -160;
  Ref<RectTransform> aniMusicTelop;  // it fills the window through which it runs
  Ref<Text> txtMusicTelop;
  float spdMusicTelop = -120;
  std::vector<TeamSlot> teamSlots;
  Ref<SceneObject> rootWanted;
  Ref<Text> textUserName;
  PictureSlot imageWanted;
  PictureSlot imageRankIcon;

  std::pair<int32_t, int32_t> shownCounts{-1, -1};  // seconds and players
};

}  // namespace Qel
