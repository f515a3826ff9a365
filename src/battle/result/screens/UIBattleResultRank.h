#pragma once

#include "battle/hud/HudParts.h"
#include "battle/result/screens/UIBattleResultBase.h"
#include "proto/Forward.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class FillableGraphic;
class PlayableDirector;
class Text;
namespace Packet {
struct PlayerResult;
}

// One row of the player's statistics.
class UIBattleResultRankItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void SetText(const std::string& title, const std::string& value) const;

 private:
  Ref<Text> textTitle;
  Ref<Text> textValue;
};

// The second result screen: a gauge runs from the player's old rank points to the new ones, above their statistics.
class UIBattleResultRank final : public UIBattleResultBase {
 public:
  enum class AnimState { Idle_BeforeShow, UI_In, Idle_BeforeRankGauge, RankGauge, Idle_WaitUserNext, UI_Out, Finish };
  enum class RankChangeMode { None, Up, Down };
  static constexpr float GAUGE_FILL_DURATION = 2;

  void Fields(FieldVisitor& f) override;

  void CreateReports(const Packet::PlayerResult& result);
  // Throws for a rank that the tables lack.
  void SetupBattleRankInfos(const ::common::BattleRank& before, const ::common::BattleRank& after);
  // For work on the template: the change that `offlineDebug` chooses. No battle shows it.
  void SetupBattleRankInfosOffline();

  void StartInAnimation() override;
  void StartOutAnimation() override;

 private:
  void SetupInternal() override;
  void UpdateAnimation() override;
  void ChangeAnimationState(AnimState next);
  // `share` of the way from the old points to the new ones. Returns whether the rank has changed.
  bool UpdateBattleRankGauge(float share);
  void PlayRankChange() const;

  Ref<PlayableDirector> directorRankAnimation;  // the entrance, after which the gauge runs
  Ref<FillableGraphic> imageRankGauge;
  PictureSlot imageRankIcon;
  Ref<Text> textRankName;
  Ref<Text> textBattleRankPointValue;
  Ref<Text> txtPoint;
  Ref<SceneObject> animUp;  // these two show while points are gained, or lost
  Ref<SceneObject> animDown;
  Ref<SceneObject> animatorRankUp;  // and these two at a rank's border
  Ref<SceneObject> animatorDown;
  Ref<SceneObject> animatorRankChange;  // with the words
  Ref<Text> textRankChange;
  Ref<SceneObject> reportItemTemplate;
  int32_t offlineDebug = 0;

  AnimState animState = AnimState::Idle_BeforeShow;
  RankChangeMode rankChangeMode = RankChangeMode::None;
  int32_t beforeRankPoint = 0;
  int32_t targetRankPoint = 0;
  int32_t prevRankId = 0;
};

}  // namespace Qel
