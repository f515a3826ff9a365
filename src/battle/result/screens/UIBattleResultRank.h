#pragma once

#include "battle/hud/HudParts.h"
#include "battle/result/screens/UIBattleResultBase.h"

namespace Qel {

class FillableGraphic;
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
  void Fields(FieldVisitor& f) override;

  void CreateReports(const Packet::PlayerResult& result);
  // The points of all ranks together, before and after the battle.
  void SetupBattleRankInfos(int32_t pointsBefore, int32_t pointsAfter);

 private:
  Task<> PlayContent() override;
  // Returns whether the rank has changed.
  bool ShowPoints(int32_t points);

  float entranceSeconds = 0;
  Ref<FillableGraphic> imageRankGauge;
  PictureSlot imageRankIcon;
  Ref<Text> textRankName;
  Ref<Text> textBattleRankPointValue;
  Ref<Text> txtPoint;
  Ref<SceneObject> animUp;  // these two show while points are gained, or lost
  Ref<SceneObject> animDown;
  Ref<SceneObject> animRankUp;  // and these two at a rank's border
  Ref<SceneObject> animRankDown;
  Ref<SceneObject> reportItemTemplate;

  int32_t beforeRankPoint = 0;
  int32_t targetRankPoint = 0;
  int32_t prevRankId = 0;
};

}  // namespace Qel
