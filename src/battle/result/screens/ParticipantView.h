#pragma once

#include <vector>

#include "battle/hud/HudParts.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class BulletIcon;
class Text;
namespace Battle {
struct UserContext;
struct UserData;
}  // namespace Battle

// Shows who a participant is and how they did: in a row of the ranking, on its podium, on the viewer's own panel and on
// the spectator's, and in a special skill's close-up. Its template names only the parts that it has.
class ParticipantView final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void ShowUser(const Battle::UserData& user);
  // The user too.
  void ShowResult(const Battle::UserContext& context);

  Ref<SceneObject> matePlate;  // the mark of the viewer's team, hidden at first

 private:
  Ref<Text> textPlayerName;
  PictureSlot imageFaceIcon;
  PictureSlot imagePortrait;
  PictureSlot imageBattleRank;
  std::vector<Ref<BulletIcon>> bulletIcons;

  Ref<Text> textRanking;
  Ref<Text> textFinalGetGold;
  Ref<Text> textMaxGetGold;
  Ref<Text> textTotalKillNum;
  Ref<SceneObject> imageFirstRankNumber;
  Ref<SceneObject> objectStatusGetGold;
  Ref<SceneObject> objectStatusDown;
};

}  // namespace Qel
