#pragma once

#include <optional>
#include <set>
#include <vector>

#include "battle/result/screens/UIBattleResultBase.h"
#include "battle/session/UserContext.h"

namespace Qel {

class ParticipantView;
class Toggle;

// One row of the ranking. The ParticipantView on its object shows the player.
class UIBattleResultTeamRankingItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> cursorPlate;
  Ref<SceneObject> rootToggles;
  Ref<Toggle> toggleFollow;
  Ref<Toggle> toggleGood;
  Ref<Toggle> toggleReport;
};

// The first result screen: the best three on a podium, all players in their order, and the viewer's own result. After a
// hosted battle the viewer may follow, praise or report the other users.
class UIBattleResultTeamRanking final : public UIBattleResultBase {
 public:
  void Fields(FieldVisitor& f) override;

  // Before the rows are made. The viewer follows these users already.
  void AllowJudgements(std::set<int64_t> followedIds) { followedIdSet = std::move(followedIds); }
  // Once, with the best first. It makes a few rows in each frame. `ownObjectId` is 0 for the audience.
  Task<> SetTeamRankingDatas(std::vector<Battle::UserContext> sortedUserContexts, int32_t ownObjectId);

  // User ids, in the order in which they were switched on.
  std::vector<int64_t> followIdList;
  std::vector<int64_t> goodIdList;
  std::vector<int64_t> badIdList;

 private:
  Task<> PlayContent() override;
  void OfferJudgements(UIBattleResultTeamRankingItem& row, int64_t userId, bool isOnPodium);
  void Collect(Toggle& toggle, std::vector<int64_t>& ids, int64_t userId);
  Task<> RefuseFollow(Ref<Toggle> toggle);

  std::vector<Ref<ParticipantView>> topPlayers;
  Ref<SceneObject> rootTopButtons;
  Ref<Button> buttonTopFollow;
  Ref<Button> buttonTopGood;
  Ref<SceneObject> rootContents;
  Ref<SceneObject> defaultItemOtherRank;
  Ref<ParticipantView> personalResult;

  std::optional<std::set<int64_t>> followedIdSet;
  bool isOwnPlaceOnPodium = false;
};

}  // namespace Qel
